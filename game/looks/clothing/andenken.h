#pragma once

#include "base/value.h"
#include "game/looks/clothing/badge_model.h"

#include <string>
#include <vector>

class Node;

// Souvenir badges: what there are, who owns which, and which are worn where on the uniform.
//
// A character's record is {"besitz": [ids], "slots": {slot: [ids]}, "effekte": {id: {"bis", "kuehl"}}}.
// The worn ones travel to everybody as text: "arm_l=stein_fuhrwerk arm_r= brust= schulter_l= schulter_r=".
class Andenken {
public:
    struct Slot {
        const char* key;
        int capacity;
        const char* label;
    };
    static constexpr Slot SLOTS[] = {
        {"arm_l", 4, "Linker Oberarm"},
        {"arm_r", 4, "Rechter Oberarm"},
        {"brust", 8, "Brust"},
        {"schulter_l", 1, "Linke Schulter"},
        {"schulter_r", 1, "Rechte Schulter"},
    };
    static const Slot* find_slot(std::string_view key);

    struct Badge {
        std::string id;
        std::string name, text;
        std::vector<std::string> slots; // where it may be worn
        std::string first_slot;         // where a new one goes; empty: nowhere
        std::string model;              // in "objects/andenken"
        std::string effect;             // "sternbilder" or none
        double effect_seconds = 600, effect_pause = 3600;
        BadgeShape shape;
        std::string image_source; // of an own picture on it
    };

    Andenken();                           // reads the packaged catalogue
    explicit Andenken(const Record& ini); // its sections
    static const Andenken& of(const Node& node);

    const std::vector<Badge>& badges() const { return _badges; } // in the order of the file
    const Badge* find(std::string_view id) const;
    std::string display_name(std::string_view id) const; // of an unknown one its id
    static std::string icon(std::string_view id);        // the picture's name in the content; empty when missing

    Record normalize(const Value& stored) const;
    bool grant(Record record, std::string_view id) const; // false: unknown, or owned already
    bool set_slot(Record record, std::string_view slot, const std::vector<std::string>& ids) const; // all or nothing
    static std::string encode(const Record& record);
    Record decode(std::string_view text) const; // slot to list of ids; other words in the text are skipped

    static std::vector<std::string> parse_places(std::string_view marker); // "koerper, schulter" as slots

private:
    void _read(const Record& ini);

    std::vector<Badge> _badges;
    bool _is_complete = true; // false: the file is missing, so nobody's badge counts as unknown
};
