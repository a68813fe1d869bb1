#pragma once

#include <string>
#include <string_view>

// A controller's button or axis, as the player's file writes it: "b:0" is a button, "a:5:1" an axis, "" nothing. Both
// count as on the standard controller.
struct PadBinding {
    enum Kind { NOTHING, BUTTON, AXIS } kind = NOTHING;
    int number = 0, sign = 1;

    PadBinding() = default;
    explicit PadBinding(std::string_view written);

    std::string label() const; // "R1", "nicht belegt"
    static std::string button_name(int button);
    static const char* axis_name(int axis);
};
