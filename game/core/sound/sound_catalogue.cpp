#include "game/core/sound/sound_catalogue.h"

#include <algorithm>
#include <iterator>

// By alphabet.
static const CatalogueSound SOUNDS[] = {
    {.id = "cat_penalty", .fallback = "damage"},
    {.id = "door_close", .fallback = "ui_click"},
    {.id = "door_open", .fallback = "ui_click"},
    {.id = "drone_docked", .fallback = "ui_click"},
    {.id = "drone_hit", .fallback = "empty_click"},
    {.id = "drone_launch", .fallback = "ui_click"},
    {.id = "duzide_hit_meow", .file = "cat_hit_meow"},
    {.id = "duzide_penalty", .fallback = "damage", .file = "cat_penalty"},
    {.id = "flashlight_click", .fallback = "ui_click"},
    {.id = "footstep_sand", .fallback = "footstep"},
    {.id = "friendly_hit", .fallback = "damage"},
    {.id = "heartbeat_loop", .file = "heartbeat_fast"},
    {.id = "light_switch", .fallback = "ui_click"},
    {.id = "mine_armed", .fallback = "ui_click"},
    {.id = "mine_destroyed", .fallback = "empty_click"},
    {.id = "mine_explosion", .fallback = "grenade_explosion"},
    {.id = "mine_place", .fallback = "ui_click"},
    {.id = "mine_trigger", .fallback = "empty_click"},
    {.id = "pickup_ammo", .fallback = "collect"},
    {.id = "pickup_drone", .fallback = "collect"},
    {.id = "pickup_grenade", .fallback = "collect"},
    {.id = "pickup_health", .fallback = "collect"},
    {.id = "pickup_mines", .fallback = "collect"},
    {.id = "pickup_smoke", .fallback = "collect"},
    {.id = "pistol_empty", .fallback = "empty_click"},
    {.id = "pistol_reload", .fallback = "reload"},
    {.id = "pistol_reload_done", .fallback = "reload_done"},
    {.id = "pistol_shot", .fallback = "shoot"},
    {.id = "radio_message", .fallback = "radio_static"},
    {.id = "revive_done", .fallback = "heal"},
    {.id = "revived", .fallback = "respawn"},
    {.id = "round_end", .fallback = "player_joined"},
    {.id = "round_start", .fallback = "respawn"},
    {.id = "security_death", .fallback = "enemy_death"},
    {.id = "shoot", .file = "hpa_shot"},
    {.id = "weapon_switch", .fallback = "ui_click"},
    {.id = "yellow_enemy_attack", .fallback = "enemy_attack"},
    {.id = "yellow_enemy_death", .fallback = "enemy_death"},
    {.id = "yellow_enemy_near", .fallback = "enemy_near"},
    {.id = "yellow_enemy_spawn", .fallback = "enemy_near"},
};

const CatalogueSound* find_sound(std::string_view id)
{
    const CatalogueSound* found = std::lower_bound(std::begin(SOUNDS), std::end(SOUNDS), id,
        [](const CatalogueSound& sound, std::string_view wanted) { return sound.id < wanted; });
    return found != std::end(SOUNDS) && found->id == id ? found : nullptr;
}

std::span<const CatalogueSound> all_sounds() { return SOUNDS; }
