#pragma once

#include "game/play/items/item_type.h"

#include <map>
#include <optional>

class CommandLine;
class Node;
class Tree;

// All item types of the realm. The server reads them at its start and sends the table at each login, so server and
// client answer alike: ItemCatalog::of(*this).type("granate").max_stack
class ItemCatalog {
public:
    using Types = std::map<std::string, ItemType, std::less<>>; // by id, capitals first

    static ItemCatalog& of(const Node& node);

    const ItemType& type(std::string_view id) const;
    bool has_type(std::string_view id) const { return type(id).is_known(); }
    std::string item_name(std::string_view id) const; // of an unknown one its id
    const Types& types() const { return _types; }
    int size() const { return static_cast<int>(_types.size()); }

    // What holds for a whole kind stands in its first item.
    const ItemType& first_of_art(std::string_view art) const;
    double tuned(std::string_view art, double ItemType::*field, double otherwise) const;
    static const char* art_label(std::string_view art);

    // Worn gear: a Record from gear slot to {"i": id}. Only what works here counts, up to the caps.
    GearBonus gear_bonus(const Record& gear, BonusStat stat) const;
    double regeneration(const Record& gear, double seconds_since_damage) const; // health per second
    bool works_here(const ItemType& type) const;
    std::string context; // from gear_context(), set when a realm's map starts

    // Server
    void load(const CommandLine& line);
    Record to_record() const;
    // Client: the server's table in place of the own
    void take(const Record& table);

private:
    void _derive();

    struct Class {
        std::string name, color;
    };
    Types _types;
    std::map<std::string, Class, std::less<>> _classes;
    double _caps[BONUS_STATS];

public:
    ItemCatalog();
};

// Nothing when it can't be read: whoever runs the server has been told.
std::optional<Record> read_item_file(const std::string& path, const char* section);
void warn_of_item_file(const std::string& path, const std::string& problem);
