#pragma once

class Tree;

// Without a display: sixty rounds a second until somebody ends the program.
class MainLoop {
public:
    static int run(Tree& tree);                 // answers the exit code
    static void quit(Tree& tree, int code = 0); // at the end of this frame, with an orderly end of the scene
    static bool is_ending(Tree& tree);
    static int exit_code(Tree& tree);
    static double pace(Tree& tree); // --pace: how many seconds of the game a real one has
    static void hear_signals();     // interrupted and asked to end by the system: as quit()
};
