#include "game/maps/dungeon/boss_mind.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/maps/dungeon/dungeon_effects.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr const char* WEAPON_NAMES[] = {"Gewehr", "Pistole", "Shock", "Strahl", "Kugeln", "Granate"};
constexpr double WEAPON_TIME = 9, TARGET_TIME = 4, RUN_SPEED = 6, FLEE_TIME = 2.5;
constexpr float FLEE_DISTANCE = 15;
constexpr float BLAST_RADIUS = 9, BALL_SPLASH = 2.2f, GRENADE_RADIUS = 5;
constexpr int BLAST_DAMAGE = 20, BALL_DAMAGE = 4, BEAM_DAMAGE = 2, PULSES = 3;
constexpr double BALL_SPEED = 13, PULSE_GAP = 0.22;

// The value at 8, 20 and 35 metres, and straight between.
double by_distance(double distance, double near, double middle, double far)
{
    return distance <= 20 ? mix(near, middle, clamp((distance - 8) / 12, 0.0, 1.0))
                          : mix(middle, far, clamp((distance - 20) / 15, 0.0, 1.0));
}

} // namespace

double BossMind::hit_chance(double distance) { return by_distance(distance, 0.15, 0.55, 1); }

int BossMind::damage(int base, double distance)
{
    return std::max(static_cast<int>(nearest(base * by_distance(distance, 0.5, 1, 1.5))), 1);
}

BossMind::BossMind(DungeonGuard& guard, DungeonWorld& dungeon) : DungeonMind(guard, dungeon)
{
    const char* wanted = developer_mode(guard) ? std::getenv("QOV_BOSS_WEAPON") : nullptr;
    _is_weapon_forced = wanted && *wanted;
    if (_is_weapon_forced)
        _weapon = std::atoi(wanted);
}

int BossMind::steps_between() const { return _dungeon.run->is_fighting() ? 1 : 12; }

void BossMind::step(double seconds)
{
    _sight_scale = 1.5;
    if (!_dungeon.run->is_fighting() || !_dungeon.run->is_arena_occupied()) {
        _target = nullptr;
        return _legs.stop();
    }
    _announce_health();
    _alert_left = 12;
    _guard.pistol_slow_left = std::max(_guard.pistol_slow_left - seconds, 0.0);
    _arms.fire_left = std::max(_arms.fire_left - seconds, 0.0);
    _blast_left -= seconds;
    _choose_weapon(seconds);
    _choose_target(seconds);
    if (!_target || !_target->is_alive())
        return _legs.stop();
    _legs.face(_target->position, seconds);
    _is_target_seen ? _keep_away(seconds) : _hunt(seconds);
    _attack(seconds);
}

void BossMind::reset()
{
    if (!_is_weapon_forced)
        _weapon = RIFLE;
    _weapon_left = WEAPON_TIME;
    _focus = _pulses = 0;
    _flee_left = 0;
    _hiding_spot = {};
    _grenade_left = 1.5;
    _has_told_half = _has_told_critical = _is_target_seen = false;
    _target = nullptr;
    _legs.stop();
}

void BossMind::_announce_health()
{
    double share = static_cast<double>(_guard.state.health) / std::max(_guard.state.max_health, 1);
    if (share <= 0.5 && !std::exchange(_has_told_half, true))
        _dungeon.run->announce("ansage_halb");
    if (share <= 0.1 && !std::exchange(_has_told_critical, true))
        _dungeon.run->announce("ansage_kritisch");
}

void BossMind::_choose_weapon(double seconds)
{
    _weapon_left -= seconds;
    if (_weapon_left > 0 || _is_weapon_forced)
        return;
    _weapon = (_weapon + 1) % WEAPONS;
    _weapon_left = WEAPON_TIME * _random.real(0.8, 1.25);
    _guard.server_sound("empty_click", 60);
    print("Endboss wechselt auf %s.", WEAPON_NAMES[_weapon]);
}

void BossMind::_choose_target(double seconds)
{
    _target_left -= seconds;
    _look_left -= seconds;
    if (_look_left > 0)
        return;
    _look_left = 0.25;
    std::vector<PlayerCharacter*> candidates = _hostile_players();
    bool is_there = std::find(candidates.begin(), candidates.end(), _target.get()) != candidates.end();
    if (candidates.empty()) {
        _target = nullptr;
    } else if (!is_there || _target_left <= 0) {
        _focus = (_focus + 1) % static_cast<int>(candidates.size());
        _target = candidates[static_cast<std::size_t>(_focus)];
        _target_left = TARGET_TIME;
    }
    _is_target_seen = _target && _can_see(*_target);
}

// Moving

Vector3 BossMind::_best_hiding_spot()
{
    Vector3 best = _guard.position;
    float best_score = -1e9f;
    for (int k = 0; k < 16; ++k) {
        auto angle = static_cast<float>(TAU * k / 16 + _random.real(0, 0.3));
        for (float radius : {8.0f, 15.0f, 20.5f}) {
            Vector3 point = _dungeon.boss_center + Vector3{std::sin(angle), 0, std::cos(angle)} * radius;
            float nearest = 1e6f;
            for (const PlayerCharacter* player : _dungeon.run->real_players())
                if (player->is_alive())
                    nearest = std::min(nearest, player->position.flat_distance(point));
            float score = nearest - 0.25f * _guard.position.distance(point);
            if (score > best_score) {
                best_score = score;
                best = point;
            }
        }
    }
    best.y = _guard.position.y;
    return best;
}

void BossMind::_keep_away(double seconds)
{
    float nearest = 1e9f;
    for (const PlayerCharacter* player : _dungeon.run->real_players())
        if (player->is_alive())
            nearest = std::min(nearest, player->position.distance(_guard.position));
    _flee_left -= seconds;
    if (nearest < FLEE_DISTANCE && (_flee_left <= 0 || !_hiding_spot)) {
        _flee_left = FLEE_TIME;
        _hiding_spot = _best_hiding_spot();
    }
    if (!_hiding_spot || _flee_left <= 0) {
        _hiding_spot = {};
        return _legs.strafe(seconds);
    }
    Vector3 way = (*_hiding_spot - _guard.position).flat();
    std::optional<Vector3> direction;
    if (way.length() >= 1.2f)
        direction = _legs.steered(normalized(way), seconds);
    if (direction)
        return _legs.run(*direction, RUN_SPEED, seconds); // its face stays with the target
    _flee_left = 0;
    _legs.stop();
}

void BossMind::_hunt(double seconds)
{
    Vector3 way = (_target->position - _guard.position).flat();
    if (way.length() < 3)
        return _legs.stop();
    std::optional<Vector3> direction = _legs.steered(normalized(way), seconds);
    direction ? _legs.run(*direction, RUN_SPEED, seconds) : _legs.strafe(seconds);
}

// Attacking

void BossMind::_attack(double seconds)
{
    const double slow = _guard.pistol_slow_left > 0 ? 2 : 1;
    const bool may_fire = _arms.fire_left <= 0 && _is_target_seen;
    switch (_weapon) {
    case RIFLE:
    case PISTOL:
        if (may_fire) {
            _arms.fire_left = (_weapon == RIFLE ? 0.6 : 1.1) * slow;
            _fire(_weapon == RIFLE ? 3 : 5, _weapon == RIFLE ? 1 : 2);
        }
        break;
    case SHOCK:
        if (_blast_left <= 0) {
            _blast_left = 5 * slow;
            _dungeon.run->announce("ansage_detonation");
            _arms.lay_blast(_target->position, BLAST_RADIUS, BLAST_DAMAGE);
        }
        break;
    case BEAM:
        if (may_fire && _pulses == 0) {
            _arms.fire_left = 2.6 * slow;
            _pulses = PULSES;
            _pulse_left = 0;
        }
        break;
    default: // balls
        if (may_fire) {
            _arms.fire_left = 1.7 * slow;
            _throw_ball();
        }
        break;
    case GRENADE:
        _grenade_left -= seconds;
        if (_grenade_left <= 0) {
            _grenade_left = 3.2 * slow;
            _guard.server_sound("grenade_throw", 70);
            _arms.throw_grenade(_guard.position + UP * 2.8f, _target->position, GRENADE_RADIUS);
        }
    }
    if (!_is_target_seen)
        _pulses = 0;
    _pulse_left -= seconds;
    if (_pulses > 0 && _pulse_left <= 0) {
        _pulse_left = PULSE_GAP;
        --_pulses;
        _fire(BEAM_DAMAGE, DungeonEffects::BEAM);
    }
}

void BossMind::_fire(int base_damage, int kind)
{
    Vector3 muzzle = _guard.position + UP * 2.6f, aim = _target->position + UP * 1.1f;
    double distance = muzzle.distance(aim);
    bool is_hit = _random.chance(hit_chance(distance));
    if (!is_hit) {
        const double wide = kind == DungeonEffects::BEAM ? 1 : 1.2, high = kind == DungeonEffects::BEAM ? 0.7 : 0.8;
        aim += {static_cast<float>(_random.real(-wide, wide)), static_cast<float>(_random.real(0.2 - high, high)),
            static_cast<float>(_random.real(-wide, wide))};
    }
    _dungeon.effects->show_enemy_shot(muzzle, aim, is_hit, kind);
    if (is_hit)
        _target->health.take_damage(damage(base_damage, distance), nullptr, &_guard);
}

void BossMind::_throw_ball()
{
    Vector3 start = _guard.position + UP * 2.4f, aim = _target->position + UP * 0.9f;
    double time = std::max(static_cast<double>(start.distance(_target->position)) / BALL_SPEED, 0.3);
    _dungeon.effects->show_ball(start, aim, time);
    _guard.call_after(time, [this, aim] {
        Vector3 landing = aim - UP * 0.9f;
        for (PlayerCharacter* player : _dungeon.run->real_players())
            if (player->is_alive() && player->position.distance(landing) <= BALL_SPLASH)
                player->health.take_damage(
                    damage(BALL_DAMAGE, _guard.position.distance(player->position)), nullptr, &_guard);
    });
}
