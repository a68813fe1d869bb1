#pragma once

#include "base/color.h"

#include <string>
#include <vector>

class Andenken;
class CommandLine;
class ItemCatalog;
class Node;
class Random;
class Record;

// What the dungeon's end boss leaves behind, and how it looks: "boss/endboss.cfg" of the map "Dungeon". Kept by the
// tree; servers read it at their start.
class BossLoot {
public:
    struct Option {
        std::string item; // or "andenken:" and a badge
        double chance = 100;
        int least = 1, most = 1;
    };
    struct Entry {
        bool is_choice = false; // at most one of the options drops
        std::vector<Option> options{};
    };
    struct Drop {
        std::string item;
        int count;
        bool is_badge() const { return !badge().empty(); }
        std::string badge() const; // its id, or nothing
    };

    bool once_for_all = false; // else each rewarded player gets a roll of his own
    bool on_the_floor = false; // else it goes into the bags; badges always do
    std::vector<Entry> entries;

    // The figure
    Color body = hex(0x380a0a), visor = hex(0xff2b0d);
    double size = 2.4, width = 1;

    static BossLoot& of(const Node& node);
    void load(const CommandLine& line);
    static BossLoot read(const Record& ini);

    // Kinds that nobody knows drop nothing.
    std::vector<Drop> roll(const ItemCatalog& items, const Andenken& badges, Random& random) const;
    static std::string describe(const std::vector<Drop>& drops, const ItemCatalog& items, const Andenken& badges);
    static Color visor_glow(const Color& visor);
};
