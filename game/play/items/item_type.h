#pragma once

#include "game/core/item_kinds.h"
#include "game/play/items/worn_gear.h"

#include <string>
#include <vector>

// What the content says about an item: one file in "items/typen", read once, so that the rest speaks plain fields.
// Of an unknown item every field has the value that does nothing.
struct ItemType {
    std::string id;
    std::string name;
    std::string art; // the kind as content writes it; several may be one ItemKind
    ItemKind kind = ItemKind::NONE;

    int max_stack = 1;
    int max_owned = 0; // bag and worn gear together; 0: any number
    int min_level = 0;
    bool is_unique = false;
    bool binds_on_use = false;
    int heal_amount = 0;
    std::string unlocks;          // quest or flag of an access pass
    std::string wardrobe_unlocks; // "pants:2, cap:1"
    int player_damage = 0;        // 0: the weapon's own

    // How it looks
    std::string color;
    std::string category; // "Kleidung/Hosen"
    std::string class_id;
    std::string text, hint;
    std::string model;
    bool is_hidden = false; // left out of lists
    bool glows = true, spins = true;
    bool has_plaque = false, is_tinted = false;

    // Worn
    std::string place;
    std::string bonus_text, context_text;
    double regeneration_pause = 0; // seconds since the last damage
    std::string sight;             // modes of a sight device: "nacht,waerme"
    bool has_sight_rim = false;
    bool is_cap = false;
    std::string hologram;

    // Dungeons
    std::string dungeon_mode; // "", "ueberall", "nur", "verfaellt" or "wird_zu"
    std::string dungeons;     // maps where it may be used
    std::string turns_into;   // on leaving, for "wird_zu"

    // For the components that use it; 0: their own default
    std::string jams;               // what a jammer disturbs: "nacht", "waerme" or "enemy"
    std::string worlds = "Dungeon"; // maps where a medkit works
    double heal_radius = 10, heal_per_second = 5;
    double duration = 0, cooldown = 0;
    double light_range = 0, light_energy = 0;
    double protection_radius = 0;
    double fuse = 0, burn_out = 0;
    double lure_radius = 0, lure_factor = 0, attack_radius = 0;
    double lock_time = 0, range = 0, damage_per_second = 0, speed_kmh = 0;
    double trigger_radius = 0, damage_radius = 0, damage = 0, arming_time = 0;
    double smoke_radius = 0, spread_time = 0, thin_out_time = 0;

    // Made from the above when the catalogue is read
    GearBonuses bonuses{};
    std::vector<std::string> contexts{}; // where the worn item works
    std::string class_name, class_color;

    bool is_known() const { return !id.empty(); }
    bool can_drop() const { return art != "quest" && !is_unique; }
    bool belongs_on_bar() const { return kind != ItemKind::NONE && kind != ItemKind::QUEST; }
    bool is_used_in_bag() const;                 // it does something there, besides going onto the bar
    std::vector<std::string> gear_slots() const; // in order of preference; empty: can't be worn
    bool works_on_map(std::string_view map) const;
    bool allowed_in_dungeon(std::string_view map) const;
};
