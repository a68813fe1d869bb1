#pragma once

#include "base/value.h"
#include "scene/group.h"

class Tree;
class Visual;

// Plants, hedges and lawns, which the player may see near or far: marked by GraphicsSettings::mark_vegetation().
inline const Group<Visual> VEGETATION_VIEW{"vegetation_view"};

// What the player chose for picture and comfort, and what that means on this device: tree().keep<GraphicsSettings>(),
// read from "graphics.cfg".
class GraphicsSettings {
public:
    explicit GraphicsSettings(Tree& tree);

    enum Quality { AUTO, LOW, MEDIUM, HIGH };
    enum DisplayMode { WINDOWED, FULLSCREEN, EXCLUSIVE };
    enum TestState { UNDECIDED = 0, DECIDED = 2, NEVER_ASK = 3 }; // of the performance test

    Quality quality = AUTO;
    bool show_fps = false;
    bool auto_scale = false; // the resolution governor may act
    TestState test_state = UNDECIDED;
    double render_scale = -1; // of the 3D picture; 0 or less: by device
    int fps_limit = -1;       // below 0: by device; 0: none
    double vegetation_distance = 100;
    bool detailed_vegetation = false;
    DisplayMode display_mode = FULLSCREEN;
    double cloud_amount = 0.5;
    double head_bob = -1; // below 0: by device
    bool move_inertia = true;

    static constexpr int FPS_LIMITS[] = {30, 60, 0};
    static constexpr double VEGETATION_MIN = 30, VEGETATION_MAX = 500;

    void save_settings() const;

    bool is_pi() const; // a small board
    bool is_weak_device() const;
    Quality effective_quality() const; // never AUTO
    double effective_render_scale() const;
    int effective_fps_limit() const;
    double effective_head_bob() const;

    void apply(); // quality, render scale, frame cap
    void apply_vegetation();
    static void mark_vegetation(Visual& visual, double factor = 1); // sees it `factor` times as far as others

    // The steps that the performance test measures, from the lightest on.
    struct Step {
        const char* name;
        Quality quality;
        int height; // lines of the 3D picture; 0: those of the window
        double vegetation, clouds;
    };
    static const Step STEPS[7];
    void apply_step(int index);
    Record snapshot() const; // what a step changes
    void restore(const Record& values);

    void apply_display();
    void toggle_display(); // window or full screen, and remembers it

private:
    Tree& _tree;
};
