#include "game/play/combat/thrown_things.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/items/item_type.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/jam_grenade.h"
#include "physics/physics_world.h"

#include <algorithm>

namespace {

int team_of(GameWorld& world, int thrower)
{
    const PlayerCharacter* player = thrower == ThrownThings::BY_ENEMY ? nullptr : world.find_player(thrower);
    return player ? player->team : -1;
}

void spawn(GameWorld& world, const Record& record) { world.spawn(world.projectiles, record); }

// Straight ahead to the end of the throw or just before a wall or a ceiling, then down: from higher up one would find
// the storey above. Not ground_at: in the bunker that wants room for people, and in the dungeon it sees no crates.
Vector3 landing_point(GameWorld& world, Vector3 origin, Vector3 direction, float range, float before_wall)
{
    const RayHit wall = physics(world).ray(origin, origin + direction * range, WORLD | WALK_ONLY);
    const Vector3 end = wall ? wall.point - direction * before_wall : origin + direction * range;
    const RayHit floor = physics(world).ray(end, end - UP * 200, WORLD);
    return floor ? floor.point + UP * GROUND_LIFT : end;
}

constexpr float THROW_SPEED = 25, GRENADE_RADIUS = 10;
constexpr double SOCKS_PAUSE = 600;

bool throw_grenade(const Throwable::Throw& t)
{
    ThrownThings::server_spawn_grenade(t.world, t.origin, t.direction * THROW_SPEED, GRENADE_RADIUS, t.thrower);
    return true;
}

bool throw_smoke(const Throwable::Throw& t)
{
    ThrownThings::server_spawn_smoke(t.world, t.origin, t.direction * THROW_SPEED, t.thrower);
    return true;
}

bool throw_socks(const Throwable::Throw& t)
{
    ThrownThings::server_spawn_socks(t.world, t.origin, t.direction, t.thrower);
    return true;
}

bool throw_jammer(const Throwable::Throw& t)
{
    if (!JamGrenade::is_kind(t.type.jams))
        return false;
    ThrownThings::server_spawn_jammer(t.world, t.origin, t.direction * THROW_SPEED, t.thrower, t.type.jams,
        t.type.duration > 0 ? t.type.duration : JamGrenade::DURATION);
    return true;
}

constexpr Throwable THROWABLES[] = {
    {ItemKind::GRENADE, "grenade", throw_grenade},
    {ItemKind::JAMMER, "", throw_jammer},
    {ItemKind::SMOKE, "smoke", throw_smoke},
    {ItemKind::SOCKS, "socks", throw_socks, SOCKS_PAUSE},
};

} // namespace

const Throwable* Throwable::find(ItemKind kind)
{
    const Throwable* found = std::ranges::find(THROWABLES, kind, &Throwable::kind);
    return found == std::end(THROWABLES) ? nullptr : found;
}

void ThrownThings::server_spawn_grenade(GameWorld& world, Vector3 origin, Vector3 velocity, float radius, int thrower)
{
    spawn(world,
        {{"t", "grenade"}, {"p", origin}, {"v", velocity}, {"r", radius}, {"by", thrower},
            {"tm", team_of(world, thrower)}});
}

void ThrownThings::server_spawn_smoke(GameWorld& world, Vector3 origin, Vector3 velocity, int thrower)
{
    spawn(world, {{"t", "smoke"}, {"p", origin}, {"v", velocity}, {"by", thrower}, {"tm", team_of(world, thrower)}});
}

void ThrownThings::server_spawn_jammer(
    GameWorld& world, Vector3 origin, Vector3 velocity, int thrower, const std::string& jams, double seconds)
{
    spawn(world, {{"t", "jammer"}, {"p", origin}, {"v", velocity}, {"by", thrower}, {"k", jams}, {"s", seconds}});
}

void ThrownThings::server_spawn_socks(GameWorld& world, Vector3 origin, Vector3 direction, int thrower)
{
    const Vector3 place = landing_point(world, origin, direction, SOCKS_RANGE, 0.3f);
    spawn(world, {{"t", "socks"}, {"p", place}, {"o", origin}, {"by", thrower}});
}

void ThrownThings::server_spawn_glowstick(GameWorld& world, Vector3 origin, Vector3 direction, int thrower,
    double seconds_left, double seconds_used, int team)
{
    const Vector3 place = landing_point(world, origin, direction, GLOWSTICK_RANGE, 0.2f);
    spawn(world,
        {{"t", "glowstick"}, {"p", place}, {"o", origin}, {"by", thrower}, {"tm", team}, {"left", seconds_left},
            {"st", seconds_used}});
}

void ThrownThings::server_place_mine(GameWorld& world, const PlayerCharacter& owner, Vector3 point, float yaw)
{
    world.spawn(world.mines, {{"t", "mine"}, {"p", point}, {"by", owner.peer_id}, {"team", owner.team}, {"yaw", yaw}});
}

void ThrownThings::server_launch_antidrone(GameWorld& world, const PlayerCharacter& owner, int target)
{
    const Vector3 seat = owner.head.to_world({0.22f, 0, -0.9f}) - UP * 0.22f;
    spawn(world, {{"t", "antidrone"}, {"p", seat}, {"by", owner.peer_id}, {"tg", target}, {"tm", owner.team}});
}

void ThrownThings::server_spawn_heal_circle(
    GameWorld& world, Vector3 centre, int owner, double radius, double healing_per_second, double seconds)
{
    spawn(world,
        {{"t", "heal_circle"}, {"p", centre}, {"by", owner}, {"r", radius}, {"rt", healing_per_second},
            {"left", seconds}});
}
