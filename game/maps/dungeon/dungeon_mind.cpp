#include "game/maps/dungeon/dungeon_mind.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_effects.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/ai/steering.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "physics/physics_world.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SIGHT_RANGE = 30, NEAR_SENSE = 14, ALERT_RADIUS = 30, FIRE_RANGE = 30;
constexpr double GLOW_SIGHT_FACTOR = 1.8, FOV_COS = -0.25;
constexpr double ALERT_TIME = 12, PURSUIT_DELAY = 1, ACTIVE_RANGE = 90;
constexpr double WALK_SPEED = 3, RUN_SPEED = 6.5, SPRINT_SPEED = 7.875, SPRINT_DISTANCE = 25, STRAFE_SPEED = 2,
                 PEEK_SPEED = 2.2;
constexpr double ACCEL = 9, DECEL = 12;
constexpr double STAND_TIME = 1.6, PEEK_STAND = 3.2, SCAN_STAND = 1.1;
constexpr float ADVANCE_DISTANCE = 14, HEAL_RANGE = 14, SHOCK_RANGE = 24, THROW_LEAST = 7, THROW_MOST = 26;
constexpr int FIRE_DAMAGE = 7, HEAL_AMOUNT = 10, SHOCK_DAMAGE = 15;
constexpr float SHOCK_RADIUS = 4, GRENADE_RADIUS = 4.5f;
constexpr double BLAST_DELAY = 1.8;

void turn_to(DungeonGuard& guard, double yaw, double share)
{
    double way = wrapped_angle(yaw - guard.rotation.y);
    guard.rotation.y += static_cast<float>(way * clamp(share, 0.0, 1.0));
}

} // namespace

DungeonMind::DungeonMind(DungeonGuard& guard, DungeonWorld& dungeon)
    : _guard(guard)
    , _dungeon(dungeon)
    , _world(world_of(guard))
    , _role(guard.role)
    , _from(guard.patrol_from)
    , _to(guard.patrol_to)
    , _lateral(guard.lateral)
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
        if (double arc = _dungeon.path.nearest_arc(_guard.position, _guard.position.y); arc >= 0)
            _arc = arc;
        _is_active = false;
        for (const PlayerCharacter* player : _dungeon.run->real_players()) {
            double arc = _dungeon.path.nearest_arc(player->position, player->position.y);
            _is_active |= player->is_alive() && arc >= 0 && std::abs(arc - _arc) <= ACTIVE_RANGE;
        }
    }
    if (!_is_active)
        return _stop();
    _fire_left = std::max(_fire_left - seconds, 0.0);
    _alert_left = std::max(_alert_left - seconds, 0.0);
    _pursue(seconds);
    _throw_things(seconds);
    _perceive_left -= seconds;
    if (_perceive_left <= 0) {
        _perceive_left = 0.2;
        _look_for_players();
    }
    _role == "streife" ? _patrol(seconds) : _role == "sanitaeter" ? _medic(seconds) : _post(seconds);
}

// Noticing

std::vector<PlayerCharacter*> DungeonMind::_hostile_players() const
{
    std::vector<PlayerCharacter*> players = _dungeon.run->real_players();
    std::erase_if(players, [](const PlayerCharacter* player) { return !EnemyMind::may_hunt(*player); });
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
    Vector3 eye = _guard.position + UP * ((_guard.state.crouched ? 0.85f : 1.4f) * _guard.figure_size);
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
            _from = std::max(_arc - 8, 0.0);
            _to = _arc + 8;
            Vector3 off = _guard.position - _dungeon.path.arc_point(_arc);
            _lateral = clamp(static_cast<double>(dot(off, _dungeon.path.side_at(_arc))), -3.0, 3.0);
            _guard.state.crouched = false;
        }
    }
    if (!_pursued)
        return;
    if (EnemyMind::may_hunt(*_pursued))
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
    _stop();
    if (!_home)
        _find_cover();
    if (_alert_left > 0) { // stands and fires, then hides, in turn
        _is_peeking = false;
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
            _face(_target->position, seconds);
        else if (_last_seen)
            _face(*_last_seen, seconds);
        if (_target && _fire_left <= 0)
            _shoot(*_target);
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
        _move(seconds);
    }
    if (is_scanning)
        _look_around(seconds);
    else
        turn_to(_guard, _home_yaw, seconds * 3);
}

// Patrols

void DungeonMind::_patrol(double seconds)
{
    _guard.state.crouched = false;
    if (_alert_left > 0) {
        double goal = _arc;
        if (_target) {
            goal = _dungeon.path.nearest_arc(_target->position, _target->position.y);
            _face(_target->position, seconds);
            if (_target->position.distance(_guard.position) <= ADVANCE_DISTANCE) {
                _strafe(seconds);
                if (_fire_left <= 0)
                    _shoot(*_target);
                return;
            }
        } else if (_last_seen) {
            goal = _dungeon.path.nearest_arc(*_last_seen, _last_seen->y);
        }
        double gap = std::abs(goal - _arc);
        if (goal < 0 || gap <= 2)
            return _stop();
        Vector3 toward = _target ? _target->position : Vector3{};
        return _walk_along(
            goal, gap > SPRINT_DISTANCE ? SPRINT_SPEED : RUN_SPEED, seconds, _target ? &toward : nullptr);
    }
    if (_pause > 0) {
        _pause -= seconds;
        _stop();
        return _look_around(seconds);
    }
    const double end = _way > 0 ? _to : _from;
    _walk_left -= seconds;
    const bool is_there = std::abs(end - _arc) <= 2;
    if (is_there || _walk_left <= 0) {
        if (is_there)
            _way = -_way;
        _walk_left = _random.real(6, 10);
        _pause = is_there ? 4.5 : 3.5;
        _home_yaw = _guard.rotation.y;
        return;
    }
    _walk_along(end, WALK_SPEED, seconds);
}

// Medics

bool DungeonMind::can_heal(const StreetEnemy& comrade) const
{
    return &comrade != &_guard && comrade.is_alive() && comrade.position.distance(_guard.position) <= HEAL_RANGE
        && !physics(_guard).ray(_guard.position + UP, comrade.position + UP, WORLD, {&_guard, &comrade});
}

void DungeonMind::_medic(double seconds)
{
    _stop();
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
        if (missing > most_missing && can_heal(other)) {
            most_missing = missing;
            patient = &other;
        }
    }
    if (patient) {
        _guard.state.crouched = false;
        _face(patient->position, seconds);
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

// Attacks

void DungeonMind::_shoot(PlayerCharacter& player)
{
    _fire_left = 1.4 * _random.real(0.8, 1.3);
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
        player.health.take_damage(FIRE_DAMAGE, nullptr);
}

void DungeonMind::_throw_things(double seconds)
{
    _shock_left -= seconds;
    _grenade_left -= seconds;
    _smoke_left -= seconds;
    if (!_target || _alert_left <= 0)
        return;
    const Vector3 at = _target->position;
    const float distance = at.distance(_guard.position);
    if (_guard.has_shock_rifle && _shock_left <= 0 && distance <= SHOCK_RANGE) {
        _shock_left = 9 * _random.real(0.9, 1.3);
        print("WERFERTEST Shock von %s", _guard.display_name);
        _lay_blast(at, SHOCK_RADIUS, SHOCK_DAMAGE);
    }
    if (!_guard.is_thrower || _guard.state.crouched || distance < THROW_LEAST || distance > THROW_MOST)
        return;
    const Vector3 hand = _guard.position + UP * (1.7f * _guard.figure_size);
    if (_smoke_left <= 0) {
        _smoke_left = 28 * _random.real(0.9, 1.3);
        print("WERFERTEST Rauch von %s auf %.0f m", _guard.display_name, distance);
        ThrownThings::server_spawn_smoke(_world, hand, _lob(hand, mix(_guard.position, at, 0.45f)), -1);
    } else if (_grenade_left <= 0) {
        _grenade_left = 12 * _random.real(0.9, 1.3);
        print("WERFERTEST Granate von %s auf %.0f m", _guard.display_name, distance);
        _throw_grenade(hand, at, GRENADE_RADIUS);
    }
}

void DungeonMind::_throw_grenade(Vector3 hand, Vector3 at, float radius)
{
    const Vector3 way = _lob(hand, at);
    ThrownThings::server_spawn_grenade(_world, hand, way, radius, -1);
    _guard.server_sound("grenade_throw", 70);
    const float floor = _dungeon.floor_y_at(at, at.y);
    _dungeon.effects->show_warning({at.x, std::isfinite(floor) ? floor : at.y, at.z}, radius, 2 * way.y / 9.8 + 0.2);
}

Vector3 DungeonMind::_lob(Vector3 from, Vector3 to)
{
    Vector3 flat = (to - from).flat();
    float speed = std::sqrt(9.8f * std::max(flat.length(), 1.0f)) * 0.7071f;
    return normalized(flat) * speed + UP * speed;
}

void DungeonMind::_lay_blast(Vector3 at, float radius, int damage)
{
    at.y = _guard.position.y;
    _dungeon.effects->show_blast(at, radius, BLAST_DELAY);
    _guard.call_after(BLAST_DELAY, [this, at, radius, damage] {
        if (!_guard.is_alive())
            return;
        for (PlayerCharacter* player : _dungeon.run->real_players())
            if (player->is_alive() && player->position.flat_distance(at) <= radius
                && std::abs(player->position.y - at.y) < 4)
                player->health.take_damage(damage, nullptr);
    });
}

// Moving

void DungeonMind::_stop()
{
    _guard.velocity.x = _guard.velocity.z = 0;
    _speed = 0;
}

void DungeonMind::_move(double seconds)
{
    Vector3& velocity = _guard.velocity;
    velocity.y = _guard.is_on_floor() ? 0 : velocity.y - static_cast<float>(9.8 * seconds);
    _guard.move(seconds);
}

void DungeonMind::_face(Vector3 point, double seconds)
{
    Vector3 way = (point - _guard.position).flat();
    if (way.length() > 0.2f)
        turn_to(_guard, std::atan2(-way.x, -way.z), seconds * 8);
}

void DungeonMind::_look_around(double seconds)
{
    _look_left -= seconds;
    if (_look_left <= 0) {
        _look_left = _random.real(1.5, 3.5);
        _look_yaw = _home_yaw + (_random.chance(0.2) ? PI : _random.real(-2.2, 2.2));
    }
    turn_to(_guard, _look_yaw, seconds * 2.5);
}

void DungeonMind::_run(Vector3 direction, double speed, double seconds)
{
    _speed = move_toward(_speed, speed, (_speed < speed ? ACCEL : DECEL) * seconds);
    _guard.velocity.x = direction.x * static_cast<float>(_speed);
    _guard.velocity.z = direction.z * static_cast<float>(_speed);
    _move(seconds);
}

void DungeonMind::_walk_along(double goal_arc, double speed, double seconds, const Vector3* toward)
{
    const int way_along = goal_arc > _arc ? 1 : -1;
    const double next = _arc + 2.5 * way_along;
    const Vector3 middle = _dungeon.path.arc_point(next), side = _dungeon.path.side_at(next);
    const float lane = toward ? clamp(dot(*toward - middle, side), -3.5f, 3.5f) : static_cast<float>(_lateral);
    _plan_left -= seconds;
    if (_plan_left <= 0 || _next_place.flat_distance(_guard.position) < 0.5f) {
        _plan_left = 0.4;
        const bool is_on_gallery = _guard.position.y > _dungeon.path.arc_point(_arc).y + 0.8f;
        _next_place = is_on_gallery ? _dungeon.path.beside(next, _lane_of(_guard.position))
                                    : _dungeon.lanes.next(_guard.position, _arc, way_along, lane);
    }
    const Vector3 way = (_next_place - _guard.position).flat();
    if (way.length() <= 0.05f)
        return _stop();
    const Vector3 direction = normalized(way);
    turn_to(_guard, std::atan2(-direction.x, -direction.z), seconds * 8);
    _run(direction, speed, seconds);
    if (double arc = _dungeon.path.nearest_arc(_guard.position, _guard.position.y); arc >= 0)
        _arc = arc;
}

float DungeonMind::_lane_of(Vector3 place) const
{
    return clamp(dot(place - _dungeon.path.arc_point(_arc), _dungeon.path.side_at(_arc)), -4.0f, 4.0f);
}

void DungeonMind::_strafe(double seconds)
{
    _strafe_left -= seconds;
    if (_strafe_left <= 0) {
        _strafe_left = _random.real(0.8, 2.2);
        _strafe_way = _random.chance(0.5) ? 0 : _random.chance(0.5) ? 1 : -1;
    }
    Vector3 right{std::cos(_guard.rotation.y), 0, -std::sin(_guard.rotation.y)};
    std::optional<Vector3> direction;
    if (_strafe_way != 0)
        direction = _steered(right * static_cast<float>(_strafe_way), seconds);
    if (!direction) {
        _strafe_way = 0;
        return _stop();
    }
    _run(*direction, STRAFE_SPEED, seconds);
}

bool DungeonMind::_is_blocked(Vector3 direction, float length) const
{
    for (float height : {0.4f, 1.0f}) {
        Vector3 from = _guard.position + UP * (height * _guard.figure_size);
        const RayHit hit = physics(_guard).ray(from, from + direction * length, WORLD, {&_guard});
        if (hit && hit.normal.y < 0.7f) // else it is the floor, which rises
            return true;
    }
    return false;
}

std::optional<Vector3> DungeonMind::_steered(Vector3 direction, double seconds)
{
    bool is_stuck = false; // on a corner that no ray meets, say; it then tries the other side
    _stuck_check_left -= seconds;
    if (_stuck_check_left <= 0) {
        _stuck_check_left = 1.2;
        is_stuck = std::exchange(_last_place, _guard.position).distance(_guard.position) < 0.3f;
    }
    if (is_stuck) {
        _avoid_side = -_avoid_side;
        _avoid_left = 0;
    }
    _avoid_left -= seconds;
    if (_avoid_left > 0)
        return _avoid_direction;
    const float ahead = 1.8f * _guard.figure_size;
    if (!is_stuck && !_is_blocked(direction, ahead))
        return direction;
    for (double degrees : {40.0, 80.0, 120.0})
        for (double side : {_avoid_side, -_avoid_side}) {
            const Vector3 turned = Steering::turned(direction, radians(degrees) * side);
            if (_is_blocked(turned, ahead))
                continue;
            _avoid_side = side;
            _avoid_direction = turned;
            _avoid_left = 0.5;
            return turned;
        }
    return {};
}
