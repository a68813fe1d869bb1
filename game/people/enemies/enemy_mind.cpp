#include "game/people/enemies/enemy_mind.h"

#include "game/core/fear_zones.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/core/map_profile.h"
#include "game/core/sound/sfx.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_zones.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double STOP_DISTANCE = 2, ATTACK_INTERVAL = 1.1;
constexpr float SQUAD_RADIUS = 15, LOCK_DISTANCE = 40, BUNKER_SIGHT = 45;
constexpr float HOP_VELOCITY = 5.4f;
constexpr float FLIGHT_SPEED = 16;
constexpr double PATIENCE = 300;
constexpr float PROGRESS = 12;
constexpr double HANGS = 10, DETOUR_TIME = 40;
constexpr double FEAR_INTERVAL = 0.25, FLIGHT_TIME = 10, FLIGHT_STUCK_TIME = 0.5, FLIGHT_SPREAD = radians(80);

} // namespace

EnemyMind::EnemyMind(StreetEnemy& enemy)
    : _enemy(enemy)
    , _steering(enemy, _random)
    , _attack_sound(SFX::of(enemy).pick_variant(std::string(enemy.kind.sounds) + "_attack"))
    , _counter(_random.whole(0, 11)) // so that those who step seldom don't all do it at once
    , _sprint_pause(enemy.kind.sprint.pause)
{
}

bool EnemyMind::is_ignored(const PlayerCharacter& player)
{
    return player.state.cloaked || player.zones.is_safe() || (player.brain && player.brain->is_protected());
}

bool EnemyMind::may_hunt(const PlayerCharacter& player)
{
    return player.is_alive() && !is_ignored(player) && !player.powers.is_under_halo();
}

bool EnemyMind::_hunts(const PlayerCharacter& player) const
{
    const Vector3 way = player.position - _enemy.position;
    return may_hunt(player)
        && (!map_profile(_enemy).is_bunker() // no way leads straight through its floors
            || (std::abs(way.y) < 0.6f * STOREY && way.flat().length() < BUNKER_SIGHT));
}

double EnemyMind::_speed() const { return _enemy.kind.speed; }
bool EnemyMind::_avoids_obstacles() const { return !_enemy.kind.is_guard; }

int EnemyMind::_step_count() const
{
    const PlayerCharacter* target = _target.get();
    const float distance = target ? target->position.distance(_enemy.position) : 1e9f;
    return distance > 150 ? 12 : distance > 60 && _detour_left <= 0 ? 4 : 1;
}

void EnemyMind::step(double seconds)
{
    _counter = (_counter + 1) % 12;
    const int steps = _step_count();
    if (_counter % steps)
        return;
    seconds *= steps;
    if (!_enemy.is_on_floor())
        _enemy.velocity.y -= static_cast<float>(GRAVITY * seconds);
    if (_enemy.pushed.left > 0)
        _enemy.be_pushed(seconds);
    if (_enemy.slow_left > 0) {
        _enemy.slow_left -= seconds;
        seconds *= StreetEnemy::SLOW_FACTOR;
    }
    _keep_target(seconds);
    if (_enemy.kind.is_guard && _guard_leaves(seconds, steps))
        return;
    if (!_enemy.kind.is_guard && _flees(seconds, steps))
        return;

    const auto& find = _enemy.tree().keep<EnemyLures>().find;
    const std::optional<EnemyLure> lure = find && !_enemy.kind.is_guard ? find(_enemy.position) : std::nullopt;
    _haste = lure && !lure->holds ? lure->factor : 1;
    const std::optional<Vector3> waypoint = lure ? _way_to(*lure) : _waypoint();
    if (!waypoint && !_target) {
        _enemy.velocity.x = _enemy.velocity.z = 0;
        return _move(steps);
    }
    const bool is_on_its_way = !waypoint || (lure && !lure->holds);
    _detour_left -= seconds;
    if (is_on_its_way && _gives_up(seconds * _haste))
        return;
    const Vector3 offset = ((waypoint ? *waypoint : _target->position) - _enemy.position).flat();
    if (offset.length() > 0.1f)
        _face(offset);
    if (!waypoint && _sprints(seconds, offset, offset.length()))
        return _move(steps);
    _walk(seconds, steps, offset, waypoint);
}

// Houses hold up who comes from afar, and most of them for good. Within 150 metres of whom he hunts he then looks for a
// way round, as those nearby do. Where nobody near sees him he makes room for the next wave: else all hung there after
// half an hour, round somebody in the garage, say, and nobody came any more.
bool EnemyMind::_gives_up(double seconds)
{
    if (_enemy.position.flat_distance(_last_place) > PROGRESS) {
        _last_place = _enemy.position;
        _held_up = 0;
    }
    if (_held_up > HANGS && _detour_left <= 0)
        _detour_left = DETOUR_TIME;
    if ((_held_up += seconds) < PATIENCE)
        return false;
    const EnemyWaves* waves = world_of(_enemy).part<EnemyWaves>();
    if (waves && waves->has_room())
        return false;
    const Vector3 chest = _enemy.position + UP * (_enemy.height / 2);
    for (const PlayerCharacter& player : _enemy.all(ALL_PLAYERS))
        if (player.position.distance(_enemy.position) <= StreetEnemy::NEAR_DISTANCE
            && !physics(_enemy).ray(chest, player.eye(), WORLD, _enemy.ignored()))
            return false;
    _enemy.remove();
    return true;
}

// To a waypoint, else to whom it hunts, and strikes him.
void EnemyMind::_walk(double seconds, int steps, Vector3 offset, const std::optional<Vector3>& waypoint)
{
    const double distance = offset.length();
    const bool chases = !waypoint;
    const double speed = _speed() * _haste;
    const bool walks = !chases || distance > STOP_DISTANCE;
    const bool steers = steps == 1 && _avoids_obstacles(); // those far away save the effort
    const std::optional<Vector3> goal = chases ? std::optional(_target->position) : std::nullopt;
    Vector3 direction = distance > 0.01 ? offset / static_cast<float>(distance) : Vector3{};
    if (steers && walks && distance > 0.01) {
        direction = _steering.steered(direction, goal, seconds);
        if (_steering.has_own_way())
            _face(direction);
    }
    Vector3 wanted = _steering.separation(seconds, steps > 1);
    if (walks)
        wanted += direction;
    else
        _attack();
    wanted *= static_cast<float>(speed);
    if (wanted.length() > speed)
        wanted = normalized(wanted) * static_cast<float>(speed);

    Vector3& velocity = _enemy.velocity;
    const float before = velocity.flat().length(), share = before > speed ? static_cast<float>(speed) / before : 1;
    const double change = 20 * speed * seconds;
    for (int axis : {0, 2})
        velocity[axis] = static_cast<float>(move_toward(velocity[axis] * share, wanted[axis], change));
    _move(steps);
    if (steers)
        _steering.after_move(seconds, walks && distance > 2.5, goal);
    if (walks && distance > 0.01 && _enemy.is_on_floor() && _enemy.is_on_wall() && _can_hop(direction))
        velocity.y = HOP_VELOCITY;
}

// Who hunts somebody into a place it fears turns and runs.
bool EnemyMind::_flees(double seconds, int steps)
{
    if (_flight_left <= 0) {
        _until_fear -= seconds;
        if (_until_fear > 0 || !_target)
            return false;
        _until_fear = FEAR_INTERVAL;
        const MapArea* feared = _enemy.tree().keep<FearZones>().reached(_enemy.position);
        if (!feared)
            return false;
        _feared = *feared;
        _flight_left = FLIGHT_TIME;
        _flight_stuck = _sprint_left = 0;
        _choose_flight();
    }
    _flight_left -= seconds;
    _face(_flight);
    Vector3& velocity = _enemy.velocity;
    velocity = {_flight.x * FLIGHT_SPEED, velocity.y, _flight.z * FLIGHT_SPEED};
    _move(steps);
    _flight_stuck = velocity.flat().length() < 0.4f * FLIGHT_SPEED ? _flight_stuck + seconds : 0;
    if (_flight_stuck >= FLIGHT_STUCK_TIME) {
        _flight_stuck = 0;
        _choose_flight();
    } else if (_enemy.is_on_floor() && _enemy.is_on_wall() && _can_hop(_flight)) {
        velocity.y = HOP_VELOCITY;
    }
    return true;
}

void EnemyMind::_choose_flight()
{
    const Vector3 out = _feared.way_out(_enemy.position);
    _flight = direction_of(out == Vector3{}
            ? static_cast<float>(_random.real(-PI, PI))
            : yaw_of(out) + static_cast<float>(_random.real(-FLIGHT_SPREAD, FLIGHT_SPREAD)));
}

// Fireworks draw the whole town. Who has arrived stays there, and attacks people who watch.
std::optional<Vector3> EnemyMind::_way_to(const EnemyLure& lure)
{
    if (!lure.holds)
        return lure.place;
    PlayerCharacter* nearest = nullptr;
    for (PlayerCharacter& player : _enemy.all(ALL_PLAYERS))
        if (may_hunt(player) && player.position.flat_distance(lure.place) <= lure.attack
            && (!nearest || player.position.distance(_enemy.position) < nearest->position.distance(_enemy.position)))
            nearest = &player;
    if (nearest) {
        _target = nearest;
        return {};
    }
    return _enemy.position.flat_distance(lure.place) > EnemyLure::HOLD_RADIUS ? lure.place : _enemy.position;
}

void EnemyMind::_face(Vector3 direction) { _enemy.rotation.y = yaw_of(direction); }

// One step covers all that it stands for, and its velocity stays what it was but for what it ran into.
void EnemyMind::_move(int steps)
{
    Vector3& velocity = _enemy.velocity;
    const float factor = _enemy.slow_left > 0 ? static_cast<float>(StreetEnemy::SLOW_FACTOR) : 1;
    velocity = {velocity.x * factor, velocity.y, velocity.z * factor};
    _enemy.move(steps / 60.0);
    velocity = {velocity.x / factor, velocity.y, velocity.z / factor};
}

// --- Whom it is after ---------------------------------------------------------------------------

void EnemyMind::_keep_target(double seconds)
{
    const PlayerCharacter* target = _target.get();
    const bool is_lost = !target || (_enemy.kind.is_guard ? !target->is_alive() : !_hunts(*target));
    if (is_lost)
        _is_locked = false;
    _retarget_left -= seconds;
    if (is_lost || (!_is_locked && _retarget_left <= 0)) {
        _retarget_left = 2;
        _target = _pick_target();
    }
    if (!_is_locked && _target && _target->position.distance(_enemy.position) <= LOCK_DISTANCE)
        _is_locked = true;
}

PlayerCharacter* EnemyMind::_pick_target()
{
    std::vector<PlayerCharacter*> candidates;
    for (PlayerCharacter& player : _enemy.all(ALL_PLAYERS)) {
        if (_enemy.kind.is_guard && player.peer_id == _enemy.target_peer)
            return player.is_alive() ? &player : nullptr;
        if (!_enemy.kind.is_guard && _hunts(player))
            candidates.push_back(&player);
    }
    if (candidates.empty())
        return nullptr;
    auto nearer = [this](const PlayerCharacter* a, const PlayerCharacter* b) {
        return a->position.distance(_enemy.position) < b->position.distance(_enemy.position);
    };
    const PlayerCharacter* nearest = *std::min_element(candidates.begin(), candidates.end(), nearer);
    std::erase_if(candidates, [nearest](const PlayerCharacter* player) {
        return player->position.distance(nearest->position) > SQUAD_RADIUS;
    });
    if (std::find(candidates.begin(), candidates.end(), _target.get()) != candidates.end())
        return _target.get();
    return _random.one_of(candidates);
}

void EnemyMind::forget_target()
{
    _target = nullptr;
    _is_locked = false;
}

// Its victim is down or gone: it walks away and vanishes, and in any case after two minutes.
bool EnemyMind::_guard_leaves(double seconds, int steps)
{
    if ((_life -= seconds) <= 0) {
        _enemy.remove();
        return true;
    }
    if (_target && _target->is_alive())
        return false;
    if (_leave_left <= 0) {
        _leave_left = 8;
        const PlayerCharacter* victim = world_of(_enemy).find_player(_enemy.target_peer);
        const Vector3 away = victim
            ? (_enemy.position - victim->position).flat()
            : Vector3{static_cast<float>(_random.real(-1, 1)), 0, static_cast<float>(_random.real(-1, 1))};
        _leave_direction = away.length() < 0.1f ? Vector3{1, 0, 0} : normalized(away);
    }
    if ((_leave_left -= seconds) <= 0) {
        _enemy.remove();
        return true;
    }
    _face(_leave_direction);
    _enemy.velocity.x = _leave_direction.x * 6;
    _enemy.velocity.z = _leave_direction.z * 6;
    _move(steps);
    return true;
}

// --- Sprint and strike --------------------------------------------------------------------------

bool EnemyMind::_sprints(double seconds, Vector3 offset, double distance)
{
    const EnemyKind::Sprint& sprint = _enemy.kind.sprint;
    if (sprint.speed <= 0)
        return false;
    if (_sprint_left <= 0) {
        if ((_sprint_pause -= seconds) > 0 || distance <= STOP_DISTANCE)
            return false;
        _sprint_left = sprint.seconds;
        _sprint_pause = sprint.pause;
        _enemy.server_sound("blue_enemy_sprint", 150);
    }
    _sprint_left -= seconds;
    if (distance <= STOP_DISTANCE) {
        _sprint_left = 0;
        return false;
    }
    const double speed = std::min(sprint.speed, (distance - STOP_DISTANCE) / seconds); // it ends just there
    _enemy.velocity.x = static_cast<float>(offset.x / distance * speed);
    _enemy.velocity.z = static_cast<float>(offset.z / distance * speed);
    return true;
}

void EnemyMind::_attack()
{
    _attack_left = std::max(_attack_left - 1.0 / 60, 0.0);
    PlayerCharacter& target = *_target;
    if (_attack_left > 0 || is_ignored(target) || (!_enemy.kind.is_guard && target.powers.is_under_halo()))
        return;
    const Vector3 from = _enemy.position + UP * (1.3f * _enemy.kind.size);
    const RayHit seen = physics(_enemy).ray(from, target.position + UP * 1.2f, WORLD | PLAYERS, _enemy.ignored());
    if (seen.body != &target)
        return;
    _attack_left = ATTACK_INTERVAL;
    _enemy.server_sound(_attack_sound);
    damage_player(target, {.amount = _enemy.kind.damage, .forced = true, .foe = &_enemy});
}
