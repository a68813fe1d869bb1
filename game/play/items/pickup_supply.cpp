#include "game/play/items/pickup_supply.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/core/open_ground.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_hooks.h"
#include "game/play/items/loot_placement.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "game/play/session/play_time.h"
#include "game/play/weapons/cluster_mine.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "physics/physics_world.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>

constexpr int HEALTH_AMOUNT = 25, AMMO_AMOUNT = 15;
constexpr int MINE_PACKS_PER_TEAM = 5, MINES_PER_PACK = 5;
constexpr double RETRY = 5;

PickupSupply::PickupSupply() : Node("PickupSupply"), _loot(add<LootManager>()) {}

void PickupSupply::ready()
{
    run_frames(is_server());
    GameWorld& world = world_of(*this);
    tree().keep<ItemHooks>().drop
        = [](PlayerCharacter& player, const std::string& item, int count) { return drop_item(player, item, count); };
    world.part<PlayTime>()->began.connect(*this, &PickupSupply::_begin);
    world.part<Admission>()->player_left.connect(*this, &PickupSupply::_player_left);
}

static Vector3 on_circle(double angle, double radius)
{
    return {static_cast<float>(std::cos(angle) * radius), 0, static_cast<float>(std::sin(angle) * radius)};
}

const std::vector<LootPoint>& PickupSupply::points()
{
    if (!_points)
        _points = load_loot(tree().keep<CommandLine>(), ItemCatalog::of(*this), map_profile(*this).current);
    return *_points;
}

void PickupSupply::server_start()
{
    _has_started = true;
    GameWorld& world = world_of(*this);
    _loot.setup(points(), [&world](const LootPoint& point) { return spawn_loot(world, point); });
    print("Loot: %d Punkt(e) auf der Karte", points().size());
}

void PickupSupply::_begin()
{
    GameWorld& world = world_of(*this);
    if (!is_server())
        return;
    if (!_has_started)
        server_start();
    _health_left = health_pickup_check_interval;
    _grenade_left = grenade_pickup_spawn_interval;
    _drone_left = _mine_left = _smoke_left = {};
    if (session(*this).realm)
        return;
    for (int team = 0; team < Teams::COUNT; ++team) {
        const Vector3 centre = team_spawn(world, team);
        for (int i = 0; i < initial_health_pickups; ++i)
            _lay(PickupKind::HEALTH, HEALTH_AMOUNT, centre + Vector3{5.0f + 2 * i, 0, 4});
        for (int i = 0; i < initial_ammo_pickups; ++i)
            _lay(PickupKind::AMMO, AMMO_AMOUNT, centre + Vector3{-5.0f - 2 * i, 0, 4});
        for (int i = 0; i < initial_grenade_pickups; ++i)
            _lay(PickupKind::GRENADE, 1, centre + Vector3{-4.0f + 3 * i, 0, -5});
    }
}

void PickupSupply::frame(double seconds)
{
    if (!world_of(*this).part<PlayTime>()->is_running() || !first(ALL_PLAYERS))
        return;
    _loot.update(seconds);
    if (session(*this).realm)
        return;
    _supply_players(seconds);
    _supply_teams(seconds);
}

void PickupSupply::collected(const StreetPickup& pickup)
{
    if (!pickup.loot.empty())
        _loot.collected(pickup.loot);
    if (pickup.kind == PickupKind::DRONE && pickup.team >= 0 && pickup.team < Teams::COUNT)
        _drone_left[pickup.team] = drone_pack_respawn;
}

// --- Near the players --------------------------------------------------------------------------------

int PickupSupply::_near(PickupKind kind, Vector3 place, double radius) const
{
    int count = 0;
    for (const StreetPickup& pickup : all(PICKUPS))
        count += pickup.kind == kind && pickup.position.distance(place) <= radius;
    return count;
}

void PickupSupply::_lay(PickupKind kind, int amount, Vector3 place)
{
    GameWorld& world = world_of(*this);
    // Nobody gets into a closed house.
    if (is_enclosed_area(world, place) || physics(*this).ray(place + UP * 60, place + UP * 4, WORLD))
        return;
    const std::optional<Vector3> ground = ground_at(world, place, 4);
    if (!ground)
        return warn("Spawn fehlgeschlagen, kein Boden bei (%.1f, %.1f, %.1f)", place.x, place.y, place.z);
    world.spawn(world.pickups, {{"t", "pickup"}, {"kind", kind}, {"amount", amount}, {"p", *ground}});
}

// Where everybody has left, packs go as well: else a long evening covers the map with them.
static void clear_far(const Node& node)
{
    constexpr double FAR = 120, CAMP = 30; // metres
    std::vector<StreetPickup*> left_behind;
    for (StreetPickup& pickup : node.all(PICKUPS)) {
        const bool is_laid = pickup.kind == PickupKind::HEALTH || pickup.kind == PickupKind::GRENADE;
        bool is_near = !is_laid || pickup.team >= 0 || !pickup.loot.empty();
        for (const PlayerCharacter& player : node.all(ALL_PLAYERS))
            is_near = is_near || player.position.distance(pickup.position) < FAR;
        for (int team = 0; team < Teams::COUNT; ++team) // whoever starts there later finds them
            is_near = is_near || team_spawn(world_of(node), team).distance(pickup.position) < CAMP;
        if (!is_near)
            left_behind.push_back(&pickup);
    }
    for (StreetPickup* pickup : left_behind)
        pickup->remove();
}

void PickupSupply::_supply_players(double seconds)
{
    auto random_player = [this] {
        std::vector<Vector3> standing, all_places;
        for (const PlayerCharacter& player : all(ALL_PLAYERS)) {
            all_places.push_back(player.position);
            if (player.is_alive())
                standing.push_back(player.position);
        }
        return Random().one_of(standing.empty() ? all_places : standing);
    };
    if (minimum_health_pickups_nearby > 0 && (_health_left -= seconds) <= 0) {
        _health_left = health_pickup_check_interval;
        clear_far(*this);
        const Vector3 centre = random_player();
        for (int missing = minimum_health_pickups_nearby - _near(PickupKind::HEALTH, centre, health_pickup_radius);
             missing > 0; --missing) {
            const int k = _next_health++;
            _lay(PickupKind::HEALTH, HEALTH_AMOUNT, centre + on_circle(k * TAU / 10, 8 + k % 4 * 4));
        }
    }
    if (grenade_pickup_spawn_interval > 0 && maximum_grenade_pickups_nearby > 0 && (_grenade_left -= seconds) <= 0) {
        _grenade_left = grenade_pickup_spawn_interval;
        const Vector3 centre = random_player();
        if (_near(PickupKind::GRENADE, centre, grenade_pickup_radius) < maximum_grenade_pickups_nearby)
            _lay(PickupKind::GRENADE, 1, centre + on_circle(_next_grenade++ * TAU / 8, 14));
    }
}

// --- Teams -------------------------------------------------------------------------------------------

void PickupSupply::_lay_pack(PickupKind kind, int amount, int team)
{
    GameWorld& world = world_of(*this);
    const double radius = kind == PickupKind::DRONE ? drone_pack_radius
        : kind == PickupKind::MINES                 ? mine_pack_radius
                                                    : smoke_pack_radius;
    Random random;
    for (int attempt = 0; attempt < 30; ++attempt) {
        const Vector3 way = on_circle(random.real(0, TAU), radius * std::sqrt(random.share()));
        const std::optional<Vector3> place = open_place(world, team_spawn(world, team) + way);
        if (!place)
            continue;
        world.spawn(
            world.pickups, {{"t", "pickup"}, {"kind", kind}, {"amount", amount}, {"team", team}, {"p", *place}});
        return;
    }
}

void PickupSupply::_supply_teams(double seconds)
{
    for (int team = 0; team < Teams::COUNT; ++team) {
        int drones = 0, mines = 0, smoke = 0;
        for (const StreetPickup& pack : all(PICKUPS))
            if (pack.team == team) {
                drones += pack.kind == PickupKind::DRONE;
                mines += pack.kind == PickupKind::MINES ? pack.amount() : 0;
                smoke += pack.kind == PickupKind::SMOKE;
            }
        for (const PlayerCharacter& player : all(ALL_PLAYERS))
            if (player.team == team) {
                mines += player.state.mines;
                smoke += player.state.smoke_grenades;
            }
        for (const ClusterMine& mine : all(MINES_LAID))
            mines += mine.team == team && mine.is_live();
        for (const SmokeGrenade& cloud : all(SMOKE_GRENADES))
            smoke += cloud.team == team;
        if (drones == 0 && (_drone_left[team] -= seconds) <= 0) {
            _drone_left[team] = RETRY;
            _lay_pack(PickupKind::DRONE, 1, team);
        }
        if (mines > 0)
            _mine_left[team] = mine_resupply_time;
        else if ((_mine_left[team] -= seconds) <= 0) {
            _mine_left[team] = mine_resupply_time;
            for (int i = 0; i < MINE_PACKS_PER_TEAM; ++i)
                _lay_pack(PickupKind::MINES, MINES_PER_PACK, team);
        }
        if (smoke > 0)
            _smoke_left[team] = smoke_respawn;
        else if ((_smoke_left[team] -= seconds) <= 0) {
            _smoke_left[team] = RETRY;
            _lay_pack(PickupKind::SMOKE, 1, team);
        }
    }
}

void PickupSupply::new_round()
{
    std::vector<StreetPickup*> packs;
    for (StreetPickup& pickup : all(PICKUPS))
        if (pickup.team >= 0 && (pickup.kind == PickupKind::MINES || pickup.kind == PickupKind::SMOKE))
            packs.push_back(&pickup);
    for (StreetPickup* pack : packs)
        pack->remove();
    _mine_left = _smoke_left = {};
}

// Its team keeps what a player carried.
void PickupSupply::_player_left(int peer)
{
    GameWorld& world = world_of(*this);
    const PlayerCharacter* player = world.find_player(peer);
    if (!player || player->realm)
        return;
    struct Drop {
        PickupKind kind;
        int amount;
    };
    std::vector<Drop> drops = {{PickupKind::DRONE, player->state.has_drone}, {PickupKind::MINES, player->state.mines},
        {PickupKind::SMOKE, player->state.smoke_grenades}};
    std::erase_if(drops, [](const Drop& drop) { return drop.amount <= 0; });
    const Vector3 base = ground_at(world, player->position, 0.5f).value_or(player->position);
    for (std::size_t i = 0; i < drops.size(); ++i) {
        const auto& [kind, amount] = drops[i];
        if (!session(*this).drop_items) {
            _lay_pack(kind, amount, player->team);
            continue;
        }
        const Vector3 aside = drops.size() > 1 ? on_circle(-TAU * double(i) / double(drops.size()), 0.8) : Vector3{};
        world.spawn(world.pickups,
            {{"t", "pickup"}, {"kind", kind}, {"amount", amount}, {"team", player->team}, {"p", base + aside}});
    }
}
