#pragma once

class Node;

// Numbers of the shock guns; client and server count by the same.
struct ShockGun {
    static constexpr double BEAM_INTERVAL = 1 / 3.0, BALL_CHARGE_TIME = 2.5;
    static constexpr float BEAM_RANGE = 250, BALL_SPEED = 12, BALL_RANGE = 100;
    static constexpr float BALL_HIT_RADIUS = 0.35f; // a beam that passes so close sets it off

    // They, the slower and the pusher work at home and in the dungeon alone, and in no battleground.
    static bool allowed_here(const Node& node);

    enum Blast {
        IMPACT, // its ball met something
        SHOT,   // a beam hit the ball
        RANGE,  // the ball has flown its whole way
        BLASTS
    };
    struct BlastNumbers {
        float radius;
        int damage; // to enemies and people of the world
        const char* sound;
    };
    static constexpr BlastNumbers NUMBERS[BLASTS]
        = {{10, 40, "shock_ball_pop"}, {15, 60, "shock_combo"}, {25, 40, "shock_far_boom"}};
};
