#include "game/maps/dungeon/dungeon_mind.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "physics/physics_world.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SIGHT_RANGE = 30, NEAR_SENSE = 14, ALERT_RADIUS = 30;
constexpr double GLOW_SIGHT_FACTOR = 1.8, FOV_COS = -0.25;
constexpr double ALERT_TIME = 12, PURSUIT_DELAY = 1, ACTIVE_RANGE = 90;
constexpr double WALK_SPEED = 3, RUN_SPEED = 6.5, SPRINT_SPEED = 7.875, SPRINT_DISTANCE = 25, PEEK_SPEED = 2.2;
constexpr double STAND_TIME = 1.6, PEEK_STAND = 3.2, SCAN_STAND = 1.1;
constexpr float ADVANCE_DISTANCE = 14, HEAL_RANGE = 14;
constexpr int HEAL_AMOUNT = 10;

} // namespace

DungeonMind::DungeonMind(DungeonGuard& guard, DungeonWorld& dungeon)
    : _guard(guard)
    , _dungeon(dungeon)
    , _role(guard.role)
    , _from(guard.patrol_from)
    , _to(guard.patrol_to)
    , _home_yaw(guard.home_yaw)
    , _active_left(_random.real(0, 0.5))
{
}

int DungeonMind::steps_between() const { return !_is_active ? 12 : _alert_left > 0 ? 1 : 3; }

void DungeonMind::step(double seconds)
{
    _active_left -= seconds;
    if (_active_left <= 0) {
        _active_left = 0.5 + _random.real(0, 0.1);
        _legs.find_arc();
        _is_active = false;
        for (const PlayerCharacter* player : _dungeon.run->real_players()) {
            double arc = _dungeon.path.nearest_arc(player->position, player->position.y);
            _is_active |= player->is_alive() && arc >= 0 && std::abs(arc - _legs.arc) <= ACTIVE_RANGE;
        }
    }
    if (!_is_active)
        return _legs.stop();
    _arms.fire_left = std::max(_arms.fire_left - seconds, 0.0);
    _alert_left = std::max(_alert_left - seconds, 0.0);
    _pursue(seconds);
    _arms.throw_things(_alert_left > 0 ? _target.get() : nullptr, seconds);
    _perceive_left -= seconds;
    if (_perceive_left <= 0) {
        _perceive_left = 0.2;
        _look_for_players();
    }
    _role == "streife" ? _patrol(seconds) : _role == "sanitaeter" ? _medic(seconds) : _post(seconds);
}

// Noticing

// A halo keeps nobody off down here.
bool DungeonMind::_is_prey(const PlayerCharacter& player)
{
    return player.is_alive() && !EnemyMind::is_ignored(player);
}

std::vector<PlayerCharacter*> DungeonMind::_hostile_players() const
{
    std::vector<PlayerCharacter*> players = _dungeon.run->real_players();
    std::erase_if(players, [](const PlayerCharacter* player) { return !_is_prey(*player); });
    return players;
}

bool DungeonMind::_can_see(const PlayerCharacter& player) const
{
    double reach = SIGHT_RANGE * _sight_scale * (player.state.glow_left > 0 ? GLOW_SIGHT_FACTOR : 1);
    Vector3 way = player.position - _guard.position, flat = way.flat();
    if (way.length() > reach)
        return false;
    Vector3 facing{-std::sin(_guard.rotation.y), 0, -std::cos(_guard.rotation.y)};
    if (_alert_left <= 0 && way.length() > NEAR_SENSE && dot(facing, normalized(flat)) < FOV_COS)
        return false;
    Vector3 eye = _guard.position + UP * ((_guard.state.crouched ? 0.85f : 1.4f) * _guard.kind.size);
    const Vector3 chest = player.position + UP * 1.2f;
    return !physics(_guard).ray(eye, chest, WORLD, {&_guard}) && !SmokeGrenade::blocks_sight(_guard, eye, chest);
}

void DungeonMind::raise_alarm(Vector3 at)
{
    _alert_left = ALERT_TIME;
    _last_seen = at;
}

void DungeonMind::_look_for_players()
{
    _target = nullptr;
    float nearest = 1e9f;
    for (PlayerCharacter* player : _hostile_players()) {
        float distance = player->position.distance(_guard.position);
        if (distance < nearest && _can_see(*player)) {
            nearest = distance;
            _target = player;
        }
    }
    if (!_target)
        return;
    for (StreetEnemy& enemy : _guard.all(STREET_ENEMIES)) {
        auto* comrade = dynamic_cast<DungeonGuard*>(&enemy);
        if (comrade && comrade->dungeon_mind() && comrade->is_alive()
            && comrade->position.distance(_guard.position) <= ALERT_RADIUS)
            comrade->dungeon_mind()->raise_alarm(_target->position);
    }
}

void DungeonMind::was_hit(PlayerCharacter* attacker)
{
    _alert_left = ALERT_TIME;
    if (attacker) // it goes there, however far the shot came
        _last_seen = attacker->position;
    if (_role != "streife") { // takes cover
        _hide_left = _random.real(1.5, 3);
        _stand_left = 0;
    }
}

// Who fights for long enough goes after them and stays a patrol.
void DungeonMind::_pursue(double seconds)
{
    if (_alert_left <= 0)
        _engaged = 0;
    else if (_target)
        _engaged += seconds;
    if (_engaged >= PURSUIT_DELAY && !_pursued && _role != "sanitaeter") {
        _pursued = _target;
        if (_role == "posten") {
            _role = "streife";
            _from = std::max(_legs.arc - 8, 0.0);
            _to = _legs.arc + 8;
            Vector3 off = _guard.position - _dungeon.path.arc_point(_legs.arc);
            _legs.lane = clamp(static_cast<double>(dot(off, _dungeon.path.side_at(_legs.arc))), -3.0, 3.0);
            _guard.state.crouched = false;
        }
    }
    if (!_pursued)
        return;
    if (_is_prey(*_pursued))
        raise_alarm(_pursued->position);
    else
        _pursued = nullptr;
}

// Posts

void DungeonMind::_find_cover()
{
    _home = _guard.position;
    for (const DungeonCoverPoint& cover : _dungeon.layout().cover_points) {
        if (cover.pos.distance(*_home) > 3)
            continue;
        Vector3 side = _dungeon.path.side_at(cover.arc);
        float off = dot(cover.pos - _dungeon.path.arc_point(cover.arc), side);
        float way = std::abs(off) > 0.5f ? (off > 0 ? -1.0f : 1.0f) : _random.chance(0.5) ? 1.0f : -1.0f;
        _peek = side * (way * std::min(cover.length * 0.5f + 0.9f, 3.5f));
        _is_cover_tall = cover.height >= 1.6f;
        return;
    }
}

void DungeonMind::_post(double seconds)
{
    _legs.stop();
    if (!_home)
        _find_cover();
    if (_alert_left > 0) { // stands and fires, then hides, in turn
        _is_peeking = _was_scanning = false;
        if (_hide_left > 0) {
            _hide_left -= seconds;
            _guard.state.crouched = true;
            return;
        }
        if (_stand_left <= 0)
            _stand_left = STAND_TIME;
        _stand_left -= seconds;
        _guard.state.crouched = false;
        if (_target)
            _legs.face(_target->position, seconds);
        else if (_last_seen)
            _legs.face(*_last_seen, seconds);
        if (_target && _arms.fire_left <= 0)
            _arms.shoot(*_target);
        if (_stand_left <= 0)
            _hide_left = _random.real(1.5, 3);
        return;
    }
    _scan_left -= seconds;
    if (_scan_left <= (_is_peeking ? -PEEK_STAND : -SCAN_STAND))
        _scan_left = _random.real(1, 2.2);
    const bool is_scanning = _scan_left <= 0;
    if (is_scanning && !_was_scanning) {
        _is_peeking = _peek.length() > 0 && (_is_cover_tall || _random.chance(0.6));
        if (_is_peeking && developer_mode(_guard)) // else they would fill the log
            print("PEEKTEST Posten schaut um die Deckung, Versatz (%.1f, %.1f, %.1f)", _peek.x, _peek.y, _peek.z);
    }
    _was_scanning = is_scanning;
    _guard.state.crouched = !is_scanning;
    Vector3 wanted = *_home + (is_scanning && _is_peeking ? _peek : Vector3{}), way = (wanted - _guard.position).flat();
    if (way.length() > 0.12f) {
        _guard.velocity = normalized(way) * static_cast<float>(PEEK_SPEED);
        _legs.move(seconds);
    }
    if (is_scanning) {
        _perceive_left = std::min(_perceive_left, 0.1);
        _look_around(seconds);
    } else {
        _legs.turn_to(_home_yaw, seconds * 3);
    }
}

// Patrols

void DungeonMind::_patrol(double seconds)
{
    _guard.state.crouched = false;
    if (_alert_left > 0) {
        double goal = _legs.arc;
        if (_target) {
            goal = _dungeon.path.nearest_arc(_target->position, _target->position.y);
            _legs.face(_target->position, seconds);
            if (_target->position.distance(_guard.position) <= ADVANCE_DISTANCE) {
                _legs.strafe(seconds);
                if (_arms.fire_left <= 0)
                    _arms.shoot(*_target);
                return;
            }
        } else if (_last_seen) {
            goal = _dungeon.path.nearest_arc(*_last_seen, _last_seen->y);
            if (_pursued && goal >= 0)
                goal = _round(goal);
        }
        double gap = std::abs(goal - _legs.arc);
        if (goal < 0 || gap <= 2)
            return _legs.stop();
        return _legs.walk_along(goal, gap > SPRINT_DISTANCE ? SPRINT_SPEED : RUN_SPEED, seconds,
            _target || _pursued ? &*_last_seen : nullptr);
    }
    if (_pause > 0) {
        _pause -= seconds;
        _legs.stop();
        return _look_around(seconds);
    }
    const double end = _way > 0 ? _to : _from;
    if (std::abs(end - _legs.arc) <= 2) {
        _way = -_way;
        _pause = 4.5;
    } else if ((_walk_left -= seconds) <= 0) {
        _walk_left = _random.real(6, 10);
        _pause = 3.5;
    } else {
        return _legs.walk_along(end, WALK_SPEED, seconds);
    }
    _home_yaw = _guard.rotation.y;
}

// Whom it pursues hides right there: it walks past, and back, until it sees him.
double DungeonMind::_round(double arc)
{
    constexpr double BEYOND = 4;
    auto end = [&] { return clamp(arc + BEYOND * _way, 0.0, _dungeon.path.length()); };
    if (std::abs(end() - _legs.arc) <= 2)
        _way = -_way;
    return end();
}

// Medics

bool DungeonMind::_can_heal(const StreetEnemy& comrade) const
{
    return &comrade != &_guard && comrade.is_alive() && comrade.position.distance(_guard.position) <= HEAL_RANGE
        && !physics(_guard).ray(_guard.position + UP, comrade.position + UP, WORLD, {&_guard, &comrade});
}

void DungeonMind::_medic(double seconds)
{
    _legs.stop();
    if (_hide_left > 0) {
        _hide_left -= seconds;
        _guard.state.crouched = true;
        return;
    }
    _heal_left = std::max(_heal_left - seconds, 0.0);
    StreetEnemy* patient = nullptr;
    int most_missing = 0;
    for (StreetEnemy& other : _guard.all(STREET_ENEMIES)) {
        int missing = other.state.max_health - other.state.health;
        if (missing > most_missing && _can_heal(other)) {
            most_missing = missing;
            patient = &other;
        }
    }
    if (patient) {
        _guard.state.crouched = false;
        _legs.face(patient->position, seconds);
        if (_heal_left <= 0) {
            _heal_left = 1.5;
            patient->heal(HEAL_AMOUNT);
            _guard.server_sound("revive_done", 40);
        }
        return;
    }
    _guard.state.crouched = _alert_left > 0 && !_target;
    if (_alert_left <= 0)
        _look_around(seconds);
}

void DungeonMind::_look_around(double seconds)
{
    _look_left -= seconds;
    if (_look_left <= 0) {
        _look_left = _random.real(1.5, 3.5);
        _look_yaw = _home_yaw + (_random.chance(0.2) ? PI : _random.real(-2.2, 2.2));
    }
    _legs.turn_to(_look_yaw, seconds * 2.5);
}
