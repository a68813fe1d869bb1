#pragma once

// Places on the keyboard, whatever is printed there. The numbers are those of USB keyboards.
// clang-format off
struct Keys {
    enum Place : int {
        NONE = 0,
        A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
        DIGIT_1 = 30, DIGIT_2, DIGIT_3, DIGIT_4, DIGIT_5, DIGIT_6, DIGIT_7, DIGIT_8, DIGIT_9, DIGIT_0,
        ENTER = 40, ESCAPE, BACKSPACE, TAB, SPACE,
        LEFT_BRACKET = 47, RIGHT_BRACKET,
        F1 = 58, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
        INSERT = 73, HOME, PAGE_UP, DELETE, END, PAGE_DOWN,
        RIGHT = 79, LEFT, DOWN, UP,
        PAD_MINUS = 86, PAD_PLUS, PAD_ENTER,
        CONTROL = 224, SHIFT, ALT,
        BACK = 270 // of phones
    };
};
// clang-format on
