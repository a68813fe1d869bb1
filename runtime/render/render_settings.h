#pragma once

#include <vector>

// How much the picture may cost: tree().keep<RenderSettings>(). Takes effect with the next picture.
struct RenderSettings {
    enum Quality { LOW, MEDIUM, HIGH }; // LOW: no sun shadow, no glow; MEDIUM: one map to 50 m; HIGH: three
    Quality quality = HIGH;
    float scale = 1;          // of the 3D picture; the interface always has the window's pixels
    float farthest = 0;       // no camera sees further; 0 is without limit
    float light_distance = 0; // point lights are gone 10 m beyond it; 0 is without limit
    float fog_factor = 1;
    // Fewer and longer programs, so that none is made when a lamp comes on or rain begins. Always so but on software
    // renderers, which run through both sides of every "if".
    bool has_whole_programs = false;

    // Radians: in the next picture the window's camera looks to that side. Behind a cover, so that all is ready there.
    // Not on software renderers: they take the program's own memory for it, and soon forget programs.
    float aside = 0;

    // For pictures that are saved: nothing is made bit by bit or beside the main loop, whatever that takes.
    bool lacks_nothing = false;

    bool draws_hidden = false; // for measurements: also what stands behind houses
    bool times_stages = false; // for measurements: waits after each stage and fills RenderFigures::stages
};

// What the last picture cost: tree().keep<RenderFigures>().
struct RenderFigures {
    int draws = 0;
    int triangles = 0; // of all passes
    int programs = 0;  // made since the start
    float milliseconds = 0;
    struct Stage {
        const char* name;
        double milliseconds; // of processor time, all threads together
    };
    std::vector<Stage> stages;
};
