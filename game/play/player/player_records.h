#pragma once

#include "net/wire_types.h"

template<class T>
class Fields;

// Simulated by the owner; the server checks it and passes it on.
struct PlayerMotionRecord {
    Place position; // feet
    Angle yaw;
    Angle look_pitch;
    bool crouching = false;
    bool interact_held = false;
    Whole<0, 9> active_slot;
    bool tool_on = false;
    Whole<0, 31> flashlight_level; // two bits of level, then HELMET_LAMP_ON and HELMET_LAMP_THERE
    bool drone_deployed = false;
    Place drone_position;
    Angle drone_yaw;
    bool airborne = false;
    bool aiming = false;
    Whole<0, 255> moment; // step of the owner at which it last moved, counted round

    static constexpr int HELMET_LAMP_ON = 8, HELMET_LAMP_THERE = 16;
    static const Fields<PlayerMotionRecord> NEAR, FAR;
};

enum class LifeState { ALIVE, DOWN, LAST = DOWN };

// Decided by the server, seen by everybody. Times run by themselves on all machines.
struct PlayerStateRecord {
    int health = 100;
    LifeState state = LifeState::ALIVE;
    int grenades = 0;
    int hit_count = 0; // enemies defeated
    RunningTime revive_progress;
    RunningTime down_time;
    RunningTime protection_left;
    bool has_drone = false;
    RunningTime drone_cooldown;
    RunningTime socks_cooldown;
    RunningTime glow_left;
    RunningTime glow_cooldown;
    int glow_team = -1;
    RunningTime halo_left;
    RunningTime halo_cooldown;
    int antidrone_wait = 0;
    bool antidrone_out = false;
    int border_fill = 100; // percent
    RunningTime drone_flight_left = 600;
    bool drone_recall = false;
    int mines = 0;
    int smoke_grenades = 0;
    int magazine_size = 30;
    std::vector<int> slot_items; // empty, or ten item kinds
    int level = 1;
    int xp = 0;
    int xp_next = 0;
    bool pve_zone = false;
    bool pvp_mode = false;
    int shot_serial = 0; // counts, so that no shot is missed
    int throw_serial = 0;
    int note_wait = 0;
    bool cloaked = false;
    int cloak_bush = -1;
    bool cloak_shot = false;
    Vector3 cloak_mark;
    int cloak_wait = 0;
    int cloak_left = 0;
    bool fest_hat = false;
    RunningTime medkit_wait;

    static const Fields<PlayerStateRecord> ALL, OWN; // OWN: for its player alone
};

// What others see a player wear, as text. The server decides.
struct PlayerDress {
    std::string look_text;  // CharLook; empty: the classic figure
    std::string patch_text; // Andenken, and a hologram generator

    static const Fields<PlayerDress> ALL;
};
