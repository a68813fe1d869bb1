#include "game/play/items/street_pickup.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/pickup_shapes.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/quest_loot.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_supplies.h"
#include "game/play/realm/realm_session.h"
#include "physics/touch_area.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double RECHECK_INTERVAL = 0.25, DROP_GRACE = 5;
constexpr double TURNS = 1.7; // radians a second

static PickupKind pickup_kind(int number)
{
    return static_cast<PickupKind>(std::clamp(number, 0, static_cast<int>(PickupKind::LAST)));
}

StreetPickup::StreetPickup(const Record& record)
    : Node3D(record.text("n"))
    , kind(pickup_kind(record.whole("kind")))
    , team(record.whole("team", -1))
    , item(record.text("item"))
    , loot(record.text("loot"))
    , quest(record.text("quest"))
    , dropped_by(record.whole("by"))
    , is_always_visible(record.flag("vi"))
    , is_for_team(record.flag("sh"))
    , _amount(record.whole("amount"))
    , _lifetime(record.number("life"))
    , _look(record)
{
    join(PICKUPS);
}

Record StreetPickup::item_record(const ItemCatalog& items, const std::string& item, int amount)
{
    const ItemType& type = items.type(item);
    return {{"t", "pickup"}, {"kind", PickupKind::ITEM}, {"amount", amount}, {"item", item}, {"art", type.art},
        {"col", type.color}};
}

double StreetPickup::seconds_left() const { return _lies_since + _lifetime - tree().seconds(); }

void StreetPickup::ready()
{
    _lies_since = tree().seconds();
    if (has_display())
        add_pickup_shape(*this, kind, _look);
    else
        run_frames(false);
    if (!is_server())
        return;
    auto& area = add<TouchArea>(Shape::box({0.9f, 1.2f, 0.9f}, {0, 0.5f, 0}), PLAYERS);
    area.entered.connect(*this, &StreetPickup::_touched);
    // Who stands on it gets it as soon as he can use it.
    call_every(RECHECK_INTERVAL, [this] { _touch_all(); });
    if (dropped_by != 0)
        _dropper_waits_until = tree().seconds() + DROP_GRACE;
    if (_lifetime > 0)
        call_after(_lifetime, [this] { remove(); });
}

void StreetPickup::frame(double seconds)
{
    if (_look.flag("sp", true))
        rotation.y += static_cast<float>(TURNS * seconds);
    if (is_quest_loot())
        is_shown = wanted_by_local_player();
}

bool StreetPickup::wanted_by_quest() const
{
    const QuestLoot& quests = tree().keep<QuestLoot>();
    return is_quest_loot() && quests.wants && quests.wants(quest, loot);
}

// --- Server ------------------------------------------------------------------------------------------

void StreetPickup::_touch_all()
{
    for (CapsuleBody* body : child<TouchArea>("Area")->inside())
        _touched(*body);
}

void StreetPickup::_touched(CapsuleBody& body)
{
    auto* player = dynamic_cast<PlayerCharacter*>(&body);
    if (is_removed() || !player || !player->is_alive() || !player->server_trusts_position())
        return;
    if (dropped_by != 0 && player->peer_id == dropped_by && tree().seconds() < _dropper_waits_until) {
        _dropper_waits_until = tree().seconds() + DROP_GRACE;
        return;
    }
    if (kind == PickupKind::ITEM)
        _give_item(*player);
    else
        _give(*player);
}

void StreetPickup::_take(PlayerCharacter& player, int count, const char* sound)
{
    if (dropped_by != 0)
        RealmSession::of(*this).traded(dropped_by, player.peer_id);
    player.play_sound(sound);
    _amount -= count;
    if (_amount <= 0)
        _collected();
}

void StreetPickup::_collected()
{
    if (auto* supply = world_of(*this).part<PickupSupply>())
        supply->collected(*this);
    remove();
}

void StreetPickup::_give(PlayerCharacter& player)
{
    struct Supply {
        PickupKind kind;
        const char* art;
        const char* sound;
        bool is_taken_in_parts = false;
    };
    static constexpr Supply SUPPLIES[] = {
        {PickupKind::GRENADE, "granate", "pickup_grenade"},
        {PickupKind::DRONE, "drohne", "pickup_drone"},
        {PickupKind::MINES, "mine", "pickup_mines", true},
        {PickupKind::SMOKE, "rauch", "pickup_smoke"},
    };
    if (kind == PickupKind::HEALTH) {
        player.health.heal(_amount);
        return _take(player, _amount, "pickup_health");
    }
    if (kind == PickupKind::AMMO) {
        player.supplies.give_ammo(_amount);
        return _take(player, _amount, "pickup_ammo");
    }
    if (kind != PickupKind::GRENADE && player.team != team)
        return;
    for (const Supply& supply : SUPPLIES)
        if (supply.kind == kind)
            if (int taken = give_supplies(player, supply.art, _amount); taken > 0)
                return _take(player, supply.is_taken_in_parts ? taken : _amount, supply.sound);
}

static const char* sound_of(std::string_view art)
{
    struct ItemSound {
        std::string_view art;
        const char* sound;
    };
    static constexpr ItemSound SOUNDS[] = {{"drohne", "pickup_drone"}, {"mine", "pickup_mines"},
        {"rauch", "pickup_smoke"}, {"verband", "pickup_health"}, {"gewehr", "pickup_ammo"}, {"laser", "pickup_ammo"},
        {"lampe", "pickup_ammo"}};
    for (const ItemSound& row : SOUNDS)
        if (row.art == art)
            return row.sound;
    return "pickup_grenade";
}

void StreetPickup::_give_item(PlayerCharacter& player)
{
    const ItemType& type = ItemCatalog::of(*this).type(item);
    const QuestLoot& quests = tree().keep<QuestLoot>();
    PlayerInventory* bag = bag_of(player);
    const int offered = _amount;
    auto report = [&](int count) {
        if (quests.picked && count > 0)
            quests.picked(player.peer_id, item, count);
    };
    auto heal = [&] {
        if (player.state.health >= player.health.max_health())
            return;
        player.health.heal(type.heal_amount * offered);
        report(offered);
        _take(player, offered, "pickup_health");
    };

    if (type.art == "medipack")
        return heal();
    if (is_quest_loot() && is_for_team) {
        if (!quests.found_by_team || !quests.found_by_team(player.peer_id, quest, item))
            return;
        report(offered);
        return _take(player, offered, "pickup_grenade");
    }
    if (is_quest_loot() && !is_always_visible) { // everybody finds his own: it stays for the others
        if (bag && bag->bag().space_for(type) < offered)
            return;
        if (!quests.found || !quests.found(player.peer_id, quest, loot, item))
            return;
        if (bag)
            bag->server_add(item, offered);
        player.play_sound("pickup_grenade");
        return report(offered);
    }
    if (type.art == "verband" && !bag)
        return heal();
    const int taken = give_item(player, item, offered);
    if (taken <= 0)
        return;
    if (bag || taken == offered) // what is left of a pack counts when it is gone
        report(taken);
    _take(player, taken, sound_of(type.art));
}
