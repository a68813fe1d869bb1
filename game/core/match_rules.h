#pragma once

enum class DeathMode {
    RESPAWN, // by oneself, after a while
    REVIVE,  // only by a team mate
    BOTH,
    LAST = BOTH
};

// What is allowed on this server: its switches, told to every client at login. Kept by the tree.
struct MatchRules {
    bool friendly_fire = false;
    int friendly_fire_penalty = 1; // points a team loses for hitting one of its own
    DeathMode death_mode = DeathMode::BOTH;
};
