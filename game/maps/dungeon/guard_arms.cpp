#include "game/maps/dungeon/guard_arms.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/maps/dungeon/dungeon_effects.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

constexpr float FIRE_RANGE = 30, SHOCK_RANGE = 24, THROW_LEAST = 7, THROW_MOST = 26;
constexpr int FIRE_DAMAGE = 7, SHOCK_DAMAGE = 15;
constexpr float SHOCK_RADIUS = 4, GRENADE_RADIUS = 4.5f;
constexpr double BLAST_DELAY = 1.8;

GuardArms::GuardArms(DungeonGuard& guard, DungeonWorld& dungeon, Random& random)
    : _guard(guard)
    , _dungeon(dungeon)
    , _random(random)
{
}

void GuardArms::shoot(PlayerCharacter& player)
{
    fire_left = 1.4 * _random.real(0.8, 1.3);
    Vector3 muzzle = _guard.position + UP * (_guard.state.crouched ? 1.0f : 1.3f), aim = player.position + UP * 1.1f;
    double distance = muzzle.distance(aim);
    if (distance > FIRE_RANGE)
        return;
    bool is_hit = _random.chance(clamp(0.8 - 0.022 * distance, 0.22, 0.75));
    if (!is_hit)
        aim += {static_cast<float>(_random.real(-1, 1)), static_cast<float>(_random.real(-0.6, 0.8)),
            static_cast<float>(_random.real(-1, 1))};
    _dungeon.effects->show_enemy_shot(muzzle, aim, is_hit, 0);
    if (is_hit)
        player.health.take_damage(FIRE_DAMAGE, nullptr, &_guard);
}

void GuardArms::throw_things(const PlayerCharacter* target, double seconds)
{
    _shock_left -= seconds;
    _grenade_left -= seconds;
    _smoke_left -= seconds;
    if (!target)
        return;
    const Vector3 at = target->position;
    const float distance = at.distance(_guard.position);
    if (_guard.has_shock_rifle && _shock_left <= 0 && distance <= SHOCK_RANGE) {
        _shock_left = 9 * _random.real(0.9, 1.3);
        print("WERFERTEST Shock von %s", _guard.display_name);
        lay_blast(at, SHOCK_RADIUS, SHOCK_DAMAGE);
    }
    if (!_guard.is_thrower || _guard.state.crouched || distance < THROW_LEAST || distance > THROW_MOST)
        return;
    const Vector3 hand = _guard.position + UP * (1.7f * _guard.kind.size);
    if (_smoke_left <= 0) {
        _smoke_left = 28 * _random.real(0.9, 1.3);
        print("WERFERTEST Rauch von %s auf %.0f m", _guard.display_name, distance);
        ThrownThings::server_spawn_smoke(world_of(_guard), hand, _lob(hand, mix(_guard.position, at, 0.45f)), -1);
    } else if (_grenade_left <= 0) {
        _grenade_left = 12 * _random.real(0.9, 1.3);
        print("WERFERTEST Granate von %s auf %.0f m", _guard.display_name, distance);
        throw_grenade(hand, at, GRENADE_RADIUS);
    }
}

void GuardArms::throw_grenade(Vector3 hand, Vector3 at, float radius)
{
    ThrownThings::server_spawn_grenade(world_of(_guard), hand, _lob(hand, at), radius, -1);
}

Vector3 GuardArms::_lob(Vector3 from, Vector3 to)
{
    Vector3 flat = (to - from).flat();
    float speed = std::sqrt(9.8f * std::max(flat.length(), 1.0f)) * 0.7071f;
    return normalized(flat) * speed + UP * speed;
}

void GuardArms::lay_blast(Vector3 at, float radius, int damage)
{
    // Its warning lies on the floor there: at the guard's height the corridor's slope would hide it.
    _dungeon.effects->show_blast(ground_at(world_of(_guard), at, 1).value_or(at), radius, BLAST_DELAY);
    at.y = _guard.position.y;
    _guard.call_after(BLAST_DELAY, [this, at, radius, damage] {
        if (!_guard.is_alive())
            return;
        for (PlayerCharacter* player : _dungeon.run->real_players())
            if (player->is_alive() && player->position.flat_distance(at) <= radius
                && std::abs(player->position.y - at.y) < 4)
                player->health.take_damage(damage, nullptr, &_guard);
    });
}
