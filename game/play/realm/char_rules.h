#pragma once

#include "base/value.h"

#include <vector>

// What players may wear. The server's own instance decides (tree().keep<CharRules>()); clients read no rules: their
// wardrobe arrives in its effective form and says all.
//
// A wardrobe names the earned items of each slot: {"pants": [2]}. Its effective form holds the items everybody starts
// with too, "_start": true, and "_frei" with the traits that may be chosen.
class CharRules {
public:
    static constexpr bool SEX_CHANGE_ALLOWED = false;
    static constexpr const char* FILE_NAME = "figuren/spieler.cfg";
    // All that a player can change, in the order of the character sheet.
    static constexpr const char* PLAYER_SLOTS[]
        = {"cap", "helm", "halter", "mask", "goggles", "armband", "carrier", "shirt", "gloves", "pants", "boots"};

    static bool is_player_slot(std::string_view slot);
    static bool is_mandatory(std::string_view slot); // may not be taken off
    static bool valid_sex(std::string_view sex);
    static Record start_look(std::string_view sex);

    CharRules();
    // One rules file, its sections as Records. Several may follow: the last one wins, key by key.
    void read(const Record& file);

    Record decorate(const Record& wardrobe) const; // the effective form; the argument stays as it is
    std::vector<int> unlocked(const Record& wardrobe, std::string_view slot) const;
    bool slot_allowed(const Record& wardrobe, std::string_view slot, int item) const;
    // `key` as in the look; an empty value asks for the default.
    bool trait_allowed(const Record& wardrobe, std::string_view key, std::string_view value) const;

private:
    Record _start; // slot to items
    Record _free;  // flags
};
