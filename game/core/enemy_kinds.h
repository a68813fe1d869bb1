#pragma once

#include "base/color.h"

#include <span>
#include <string_view>

// What tells one kind of street enemy from another.
struct EnemyKind {
    const char* kind;             // in spawn records, and for experience
    const char* sounds = "enemy"; // first part of its sound ids
    float size = 1;
    float girth = 1;
    float height = 1.7f; // metres, times its size
    double speed = 3;    // m/s
    int damage = 0;
    int experience = 0; // for whoever downs it; a server's own file may say otherwise
    Color body, visor;
    struct Sprint {
        double speed = 0; // 0: it never does
        double seconds = 1, pause = 300;
    } sprint{};
    bool comes_when_called = false; // by quests and the police's own rules; others send plain ones
    bool is_left_alone = false;     // by bots and companions: it has no quarrel with anybody
    bool is_guard = false;          // police: can't be hurt, after one player alone, and gone after two minutes
    float spacing = 1;              // kept from others, times its size
};

std::span<const EnemyKind> enemy_kinds();           // the plain one first
const EnemyKind& enemy_kind(std::string_view kind); // an unknown one is the plain enemy
