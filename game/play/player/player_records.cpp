#include "game/play/player/player_records.h"

#include "net/synchronizer.h"

const Fields<PlayerMotionRecord> PlayerMotionRecord::NEAR{COMPARED,
    {
        {":position", &PlayerMotionRecord::position},
        {":rotation", &PlayerMotionRecord::yaw},
        {"Head:rotation", &PlayerMotionRecord::look_pitch},
        {":crouching", &PlayerMotionRecord::crouching},
        {":interact_held", &PlayerMotionRecord::interact_held},
        {":active_slot", &PlayerMotionRecord::active_slot},
        {":tool_on", &PlayerMotionRecord::tool_on},
        {":flashlight_level", &PlayerMotionRecord::flashlight_level},
        {":drone_deployed", &PlayerMotionRecord::drone_deployed},
        {":drone_position", &PlayerMotionRecord::drone_position},
        {":drone_yaw", &PlayerMotionRecord::drone_yaw},
        {":airborne", &PlayerMotionRecord::airborne},
        {":aiming", &PlayerMotionRecord::aiming},
        {":moment", &PlayerMotionRecord::moment},
    }};

const Fields<PlayerMotionRecord> PlayerMotionRecord::FAR{COMPARED,
    {
        {":position", &PlayerMotionRecord::position},
        {":rotation", &PlayerMotionRecord::yaw},
        {":drone_deployed", &PlayerMotionRecord::drone_deployed},
        {":drone_position", &PlayerMotionRecord::drone_position},
        {":drone_yaw", &PlayerMotionRecord::drone_yaw},
    }};

const Fields<PlayerStateRecord> PlayerStateRecord::ALL{COMPARED,
    {
        {":health", &PlayerStateRecord::health},
        {":state", &PlayerStateRecord::state},
        {":grenades", &PlayerStateRecord::grenades},
        {":hit_count", &PlayerStateRecord::hit_count},
        {":revive_progress", &PlayerStateRecord::revive_progress},
        {":down_time", &PlayerStateRecord::down_time},
        {":protection_left", &PlayerStateRecord::protection_left},
        {":has_drone", &PlayerStateRecord::has_drone},
        {":drone_cooldown", &PlayerStateRecord::drone_cooldown},
        {":socks_cooldown", &PlayerStateRecord::socks_cooldown},
        {":glow_left", &PlayerStateRecord::glow_left},
        {":glow_cooldown", &PlayerStateRecord::glow_cooldown},
        {":glow_team", &PlayerStateRecord::glow_team},
        {":halo_left", &PlayerStateRecord::halo_left},
        {":halo_cooldown", &PlayerStateRecord::halo_cooldown},
        {":antidrone_wait", &PlayerStateRecord::antidrone_wait},
        {":antidrone_out", &PlayerStateRecord::antidrone_out},
        {":border_fill", &PlayerStateRecord::border_fill},
        {":drone_flight_left", &PlayerStateRecord::drone_flight_left},
        {":drone_recall", &PlayerStateRecord::drone_recall},
        {":mines", &PlayerStateRecord::mines},
        {":smoke_grenades", &PlayerStateRecord::smoke_grenades},
        {":magazine_size", &PlayerStateRecord::magazine_size},
        {":slot_items", &PlayerStateRecord::slot_items},
        {":level", &PlayerStateRecord::level},
        {":xp", &PlayerStateRecord::xp},
        {":xp_next", &PlayerStateRecord::xp_next},
        {":pve_zone", &PlayerStateRecord::pve_zone},
        {":pvp_mode", &PlayerStateRecord::pvp_mode},
        {":shot_serial", &PlayerStateRecord::shot_serial},
        {":throw_serial", &PlayerStateRecord::throw_serial},
        {":note_wait", &PlayerStateRecord::note_wait},
        {":cloaked", &PlayerStateRecord::cloaked},
        {":cloak_bush", &PlayerStateRecord::cloak_bush},
        {":cloak_shot", &PlayerStateRecord::cloak_shot},
        {":cloak_mark", &PlayerStateRecord::cloak_mark},
        {":cloak_wait", &PlayerStateRecord::cloak_wait},
        {":cloak_left", &PlayerStateRecord::cloak_left},
        {":fest_hat", &PlayerStateRecord::fest_hat},
    }};

const Fields<PlayerStateRecord> PlayerStateRecord::OWN{{":medkit_wait", &PlayerStateRecord::medkit_wait}};

const Fields<PlayerDress> PlayerDress::ALL{COMPARED,
    {
        {":look_text", &PlayerDress::look_text},
        {":patch_text", &PlayerDress::patch_text},
    }};
