#pragma once

#include "base/value.h"
#include "scene/group.h"
#include "scene/node3d.h"

#include <string>

class CapsuleBody;
class ItemCatalog;
class PlayerCharacter;
class PlayerInventory;
struct ItemType;

// The numbers travel between machines: never change them.
enum class PickupKind { HEALTH, AMMO, GRENADE, DRONE, MINES, SMOKE, ITEM, LAST = ITEM };

// Lies in the world until somebody who can use it walks over it. The server decides who gets it.
class StreetPickup : public Node3D {
public:
    explicit StreetPickup(const Record& record);

    const PickupKind kind;
    const int team; // whose pack it is, or -1
    const std::string item, loot, quest;
    const int dropped_by;                      // by whom, or 0; -1: before this server ran
    const bool is_always_visible, is_for_team; // quest loot

    int amount() const { return _amount; }
    double seconds_left() const; // of what goes by itself
    bool is_quest_loot() const { return !quest.empty(); }
    bool wanted_by_quest() const; // of this machine's player
    bool wanted_by_local_player() const { return is_always_visible || wanted_by_quest(); }

    // What holds an item of the catalogue, before "p" and what its place adds.
    static Record item_record(const ItemCatalog& items, const std::string& item, int amount);

private:
    void ready() override;
    void frame(double seconds) override;

    // Server
    void _touch_all();
    void _touched(CapsuleBody& body);
    void _give(PlayerCharacter& player);
    void _give_item(PlayerCharacter& player);
    void _take(PlayerCharacter& player, int count, const char* sound); // away from what lies here
    void _collected();

    int _amount;
    const double _lifetime;
    double _lies_since = 0;
    double _dropper_waits_until = 0; // who throws something away doesn't want it back at once
    Record _look;
};

inline const Group<StreetPickup> PICKUPS{"pickups"};
