#include "game/play/items/loot_placement.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/core/open_ground.h"
#include "game/core/teams.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/loot_point.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <cmath>

constexpr double DROPPED_ITEM_LIFETIME = 600;
constexpr int ATTEMPTS = 60;
constexpr float SEARCH_HEIGHT = 80;

static Vector3 anchor_place(const GameWorld& world, const std::string& anchor)
{
    for (int team = 0; team < Teams::COUNT; ++team)
        if (anchor == std::string("spawn_") + Teams::ARG_NAMES[team])
            return team_spawn(world, team);
    return {};
}

// Somewhere on the point's ring or disc, everywhere equally likely.
static Vector3 scattered(const LootPoint& point, Random& random)
{
    const double from = point.ring_to > 0 ? point.ring_from : 0, to = point.ring_to > 0 ? point.ring_to : point.spread;
    const double radius = std::sqrt(random.real(from * from, to * to)), angle = random.real(0, TAU);
    return {static_cast<float>(std::cos(angle) * radius), 0, static_cast<float>(std::sin(angle) * radius)};
}

// A yard behind walls looks free too, but nobody would ever get there.
static bool is_reachable(const GameWorld& world, Vector3 place)
{
    constexpr int DIRECTIONS = 12, FREE = 4;
    constexpr float LENGTH = 30;
    int free = 0;
    const Vector3 from = place + UP * 0.8f;
    for (int i = 0; i < DIRECTIONS; ++i) {
        const auto angle = static_cast<float>(i * TAU / DIRECTIONS);
        const Vector3 way{std::sin(angle) * LENGTH, 0, -std::cos(angle) * LENGTH};
        free += !physics(world).ray(from, from + way, WORLD | WALK_ONLY);
    }
    return free >= FREE;
}

static std::optional<Vector3> free_place(GameWorld& world, const LootPoint& point)
{
    const Vector3 centre = anchor_place(world, point.anchor)
        + Vector3{static_cast<float>(point.east), 0, static_cast<float>(-point.north)};
    const bool is_scattered = point.spread > 0 || point.ring_to > 0;
    const auto floor = static_cast<float>(point.height.value_or(0));
    const bool has_rooms = static_cast<bool>(world.ground.find_floor);
    if (map_profile(world).is_bunker() ? !is_scattered : point.height.has_value())
        return floor_at(world, centre, floor);
    if (!is_scattered)
        return ground_at(world, centre, SEARCH_HEIGHT);
    Random random;
    for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
        const Vector3 place = centre + scattered(point, random);
        if (has_rooms) {
            if (std::optional<Vector3> found = world.ground.find_floor({place.x, floor, place.z}))
                return found;
            continue;
        }
        const std::optional<Vector3> ground = open_place(world, place);
        if (!ground)
            continue;
        if (point.building_distance > 0
            && (!is_clear_of_buildings(world, *ground, point.building_distance) || !is_reachable(world, *ground)))
            continue;
        return ground;
    }
    return {};
}

static Record with_look(Record record, const Record& look)
{
    for (auto [key, value] : look)
        record.set(key, value);
    return record;
}

Node* spawn_loot(GameWorld& world, const LootPoint& point)
{
    const std::optional<Vector3> place = free_place(world, point);
    if (!place) {
        warn("Loot %s: kein freier Boden bei Anker %s (%.0f/%.0f).", point.id, point.anchor, point.east, point.north);
        return nullptr;
    }
    const ItemCatalog& items = ItemCatalog::of(world);
    Record record
        = with_look(StreetPickup::item_record(items, point.item, point.count), pickup_look(items, point.item, &point));
    record.set("loot", point.id);
    record.set("quest", point.quest);
    record.set("p", *place);
    return &world.spawn(world.pickups, record);
}

static Record lying_item(const GameWorld& world, const std::string& item, int amount, Vector3 place)
{
    const ItemCatalog& items = ItemCatalog::of(world);
    Record record = with_look(StreetPickup::item_record(items, item, amount), pickup_look(items, item));
    record.set("life", DROPPED_ITEM_LIFETIME);
    record.set("p", place);
    return record;
}

bool drop_item(PlayerCharacter& player, const std::string& item, int amount)
{
    GameWorld& world = world_of(player);
    const Vector3 ahead = player.hands.place_ahead(1.5f);
    Record record = lying_item(world, item, amount, ground_at(world, ahead, 1).value_or(player.position));
    record.set("by", player.peer_id);
    world.spawn(world.pickups, record);
    player.play_sound("grenade_throw");
    return true;
}

void put_back_item(GameWorld& world, const std::string& item, int amount, Vector3 place, double seconds)
{
    Record record = lying_item(world, item, amount, place);
    record.set("life", std::min(seconds, DROPPED_ITEM_LIFETIME));
    record.set("by", -1);
    world.spawn(world.pickups, record);
}

void spawn_item(GameWorld& world, const std::string& item, int amount, Vector3 near)
{
    if (!ItemCatalog::of(world).has_type(item))
        return warn("Quest-Schritt: unbekanntes Item %s.", item);
    // From above the roof it would find the roof, and a quest in a house couldn't end.
    world.spawn(world.pickups, lying_item(world, item, amount, ground_at(world, near, 1).value_or(near)));
}
