#include "game/play/player/player_guard.h"

#include "base/text.h"
#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/stance.h"
#include "game/play/session/admission.h"
#include "game/play/weapons/drone.h"
#include "math/scalar.h"
#include "net/network.h"
#include "scene/tree.h"

#include <algorithm>

// Metres and seconds.
constexpr double MAX_SPEED = PlayerMovement::SPRINT_SPEED * 1.35;
constexpr double LASTING_SPEED = PlayerMovement::SPRINT_SPEED * 1.05; // over more than a few metres
constexpr double RUNNING_SPEED = 7;                                   // nobody walks so fast
constexpr double MAX_CLIMB_SPEED = 8;
constexpr double SLACK = 1.5;
constexpr double MAX_GAP = 1.5;
constexpr double RHYTHM = 0.1;       // a longer silence is a stall
constexpr double LONGEST_STALL = 10; // whose whole way is believed
constexpr double HANGS = 0.6;        // who only rests is heard of twice a second
constexpr float WALL_RAY_HEIGHT = 1.55f;
constexpr float LOW_WALL_RAY_HEIGHT = 0.9f; // a crouched head fits under what stops a standing one
constexpr double MAX_AIR_TIME = 3;
constexpr float HIGHEST_LEAP = 1.5f; // a little more than a jump; nothing else lifts anybody
constexpr float GROUND_RAY = 3;
constexpr double CORRECTION_GRACE = 0.6, ARRIVAL_GRACE = 1;
constexpr double LAG_JUMP = 3;
constexpr double PUSH_GRACE = 0.8;
constexpr double HEARS_WITHIN = 1.5; // that he is down, or that his drone needn't come home
constexpr float CRAWLS = 2;
constexpr int BLOCKING_MASK = WORLD | WALK_ONLY;             // people; drones fly over fences and benches
constexpr int CARRYING_MASK = BLOCKING_MASK | SOCKS_BARRIER; // one may land on that from above

constexpr double DRONE_MAX_SPEED = 70;
constexpr double DRONE_WINDOW = 0.5;
constexpr double DRONE_SLACK = 6;
constexpr double DRONE_MAX_GAP = 3;
constexpr double DRONE_LAUNCH_DISTANCE = 5;
constexpr double DRONE_RETURN_SPEED = Drone::RETURN_SPEED - PlayerMovement::SPRINT_SPEED; // its owner may run away
constexpr double DRONE_RETURN_SLACK = 4;

constexpr double FIRE_BURST = 4;
constexpr double MOST_HAND_TIME = 1.5;
constexpr double RELOAD_TOLERANCE = 0.35;
constexpr double STRIKE_DECAY_TIME = 10;
constexpr double KICK_STRIKES = 12;
constexpr double LOG_INTERVAL = 1;

PlayerGuard::PlayerGuard(PlayerCharacter& player)
    : PlayerPart(player, "Guard")
    , _valid_position(player.position)
    , _last_seen(player.position)
    , _updated(player.tree().seconds())
    , _heard(_updated)
    , _earned(_updated)
    , _air_start(player.position.y)
    , _reach_left(MAX_SPEED * MAX_GAP + SLACK)
    , _hand_time(MOST_HAND_TIME)
    , _lies_at(player.position)
    , _rifle{RIFLE.interval, RIFLE.reload_time, player.state.magazine_size, player.state.magazine_size, FIRE_BURST}
    , _pistol{PISTOL.interval, PISTOL.reload_time, PISTOL.magazine, PISTOL.magazine, FIRE_BURST}
    , _last_ground(player.position)
{
}

void PlayerGuard::update()
{
    // Not the sum of steps: a server that can't keep up leaves some out, and players walk on meanwhile.
    const double now = tree().seconds(), seconds = now - std::exchange(_updated, now);
    _strikes = std::max(0.0, _strikes - seconds / STRIKE_DECAY_TIME);
    _log_pause = std::max(0.0, _log_pause - seconds);
    const double rate = player.items().factor(BonusStat::FIRE_RATE);
    _rifle.update(seconds, rate);
    _pistol.update(seconds, rate);
    _since_valid = std::min(_since_valid + seconds, MAX_GAP);
    _arrears = std::max(0.0, _arrears - seconds);
    if (!_hangs())
        _grace = std::max(0.0, _grace - Tree::STEP);
    _hand_time = std::min(_hand_time + seconds, MOST_HAND_TIME);
    _earn_way();
    _check_movement();
    _watch_pace(seconds);
    _check_drone(seconds);
}

// Then he doesn't know yet that he was moved, or that his drone is to come home.
bool PlayerGuard::_hangs() const { return tree().seconds() - _heard > HANGS; }

// During a stall it grows on, and lasts until all that was held back has come.
void PlayerGuard::_earn_way()
{
    const double now = tree().seconds(), seconds = now - std::exchange(_earned, now);
    const double pace = player.items().factor(BonusStat::SPEED) * player.forces.served_slow_scale();
    const double most = MAX_SPEED * pace * std::max({MAX_GAP, _arrears, now - _heard}) + SLACK;
    _reach_left = _is_pushed() ? most : std::min(_reach_left + LASTING_SPEED * pace * seconds, most);
}

// --- Shots -------------------------------------------------------------------------------------

void PlayerGuard::Gun::update(double seconds, double rate)
{
    tokens = std::min(FIRE_BURST, tokens + seconds * rate / interval);
    if (reload_left <= 0)
        return;
    reload_left -= seconds;
    if (reload_left <= 0)
        rounds = size;
}

bool PlayerGuard::allow_shot(bool pistol)
{
    Gun& gun = _gun(pistol);
    if (gun.reload_left > RELOAD_TOLERANCE)
        return false;
    if (gun.reload_left > 0) {
        gun.reload_left = 0;
        gun.rounds = gun.size;
    }
    if (gun.tokens < 1 || gun.rounds <= 0
        || !has_free_hands(gun.interval / player.items().factor(BonusStat::FIRE_RATE)))
        return false;
    gun.tokens -= 1;
    --gun.rounds;
    return true;
}

bool PlayerGuard::has_free_hands(double seconds)
{
    if (_hand_time < seconds)
        return false;
    _hand_time -= seconds;
    return true;
}

void PlayerGuard::start_reload(bool pistol)
{
    Gun& gun = _gun(pistol);
    if (gun.reload_left <= 0 && gun.rounds < gun.size)
        gun.reload_left = gun.reload_time / player.items().factor(BonusStat::RELOADING);
}

void PlayerGuard::refill()
{
    _rifle.size = player.state.magazine_size;
    for (Gun* gun : {&_rifle, &_pistol}) {
        gun->rounds = gun->size;
        gun->reload_left = 0;
    }
}

void PlayerGuard::add_ammo(int amount) { _rifle.rounds = std::min(_rifle.rounds + amount, _rifle.size); }

// --- Movement ----------------------------------------------------------------------------------

bool PlayerGuard::trusts_position()
{
    _check_movement();
    return _grace <= 0 && player.motion.position.distance(_valid_position) <= 0.05f;
}

// Else whoever has rested could leap as far as a runner gets in that time.
void PlayerGuard::heard_from_owner()
{
    const double now = tree().seconds(), silence = now - std::exchange(_heard, now);
    _arrears = std::max(_arrears, std::min(silence, LONGEST_STALL));
    _earn_way();
    if (_air_time > 0)
        _air_time += std::min(silence, RHYTHM);
    if (player.motion.position == _valid_position)
        _since_valid = 0;
    _check_movement(); // each place by itself: what a stall held back leads round corners
}

void PlayerGuard::teleported(Vector3 place)
{
    _accept(place);
    _pace = {};
    _breath.refill();
    _lies_at = place;
    _reach_left = MAX_SPEED * MAX_GAP + SLACK;
    _last_seen = place;
    _grace = ARRIVAL_GRACE + 2 * network().round_trip(player.peer_id); // the message may get lost, twice too
    _arrears = MAX_GAP; // he may have stood close by, and leaps when he hears of it
    _air_time = 0;
    _air_start = place.y;
    _last_ground = place;
    refill();
}

void PlayerGuard::_accept(Vector3 place)
{
    const double way = place.flat_distance(_valid_position);
    _reach_left -= std::min(_reach_left, way);
    _pace.walked += way;
    _valid_position = player.position = place;
    if (player.is_alive() || player.state.down_time < HEARS_WITHIN || _is_pushed())
        _lies_at = place;
    player.place();
    _since_valid = 0;
}

void PlayerGuard::_check_movement()
{
    if (_hangs())
        return;
    const Vector3 place = player.motion.position;
    if (player.admin_level > 0) {
        _accept(place);
        _last_seen = place;
        _grace = 0;
        return;
    }
    if (_grace > 0) {
        if (place.distance(_valid_position) <= 1 && _can_walk(_valid_position, place, 1)) {
            _grace = 0;
            _accept(place);
            _last_seen = place;
            _recall_left = -1; // the drone has another way home
        }
        return;
    }
    if (place == _last_seen && _air_time <= MAX_AIR_TIME)
        return;
    _last_seen = place;

    const bool is_pushed = _is_pushed();
    const double speed = MAX_SPEED * player.items().factor(BonusStat::SPEED) * player.forces.served_slow_scale()
        + (is_pushed ? PlayerForces::PUSH_SPEED : 0);
    const double flat = place.flat_distance(_valid_position), rise = place.y - _valid_position.y;
    const double time = std::min(_since_valid + _arrears, MAX_GAP), reach = speed * time + SLACK;
    // The slack counts for every message, so many small steps would add up to any speed: hence the second limit.
    if (flat > reach || rise > MAX_CLIMB_SPEED * time + SLACK || (flat > _reach_left && !is_pushed)) {
        // After a silence nobody knows how long the way really took.
        _reject(format("zu schnell (%.1f m in %.2f s)", flat, time), time < MAX_GAP);
        return;
    }
    if (!player.is_alive() && !is_pushed && place.flat_distance(_lies_at) > CRAWLS) {
        _reject("kriecht am Boden", false);
        return;
    }
    if (!_can_walk(_valid_position, place, reach)) {
        _reject("durch eine Wand", flat < LAG_JUMP);
        return;
    }
    if (_has_ground(place)) {
        _air_time = 0;
        _air_start = place.y;
        _last_ground = place;
    } else {
        _air_time = std::max(_air_time, 0.001); // from here on it runs with each message
        const bool is_too_high = place.y > _air_start + HIGHEST_LEAP && !is_pushed;
        if (is_too_high || (_air_time > MAX_AIR_TIME && place.y > _air_start - 1)) {
            _accept(_last_ground);
            _reject("fliegt", time < MAX_GAP); // during a silence he may have run up stairs
            return;
        }
    }
    _accept(place);
}

bool PlayerGuard::_is_pushed() const { return tree().seconds() < player.forces.pushed_until() + PUSH_GRACE; }

// Also beside the middle of the body: people stand on edges.
bool PlayerGuard::_has_ground(Vector3 place) const
{
    PhysicsWorld& bodies = physics(player);
    return bodies.ray(place + UP * 0.2f, place - UP * GROUND_RAY, CARRYING_MASK)
        || bodies.sweep({place + UP * 0.2f, player.radius, 1}, -UP * GROUND_RAY, CARRYING_MASK);
}

// Whoever runs on without breath, or stays cloaked while he runs, has a machine that doesn't obey. Two seconds in a
// row, since after a stall one brings the way of two.
void PlayerGuard::_watch_pace(double seconds)
{
    if ((_pace.left -= seconds) > 0)
        return;
    const bool is_fast = _pace.walked > RUNNING_SPEED * player.items().factor(BonusStat::SPEED) && !_is_pushed();
    _pace = {.was_fast = is_fast, .runs = is_fast && _pace.was_fast};
    constexpr double RUNS_LONGER = 0.75, RESTS_FASTER = 1.5; // than anybody can, so that nobody honest is stopped
    _breath.update(
        _pace.runs ? RUNS_LONGER : RESTS_FASTER, _pace.runs, player.items().bonus(BonusStat::STAMINA).percent / 100);
    if (!_pace.runs || player.admin_level > 0)
        return;
    player.powers.server_cloak_end("Du bist gerannt: die Tarnung ist weg.");
    if (_breath.is_exhausted)
        _reject("rennt ohne Atem", true);
}

// Is there a way of at most `reach`? Between two messages people walk round corners, so a wall in the straight line
// alone proves nothing.
bool PlayerGuard::_can_walk(Vector3 from, Vector3 to, double reach) const
{
    const float height
        = player.motion.crouching || player.stance.is_crouching() ? LOW_WALL_RAY_HEIGHT : WALL_RAY_HEIGHT;
    from += UP * height;
    to += UP * height;
    const auto leads_over = [&](Vector3 corner) {
        return !_is_blocked(from, corner, BLOCKING_MASK) && !_is_blocked(corner, to, BLOCKING_MASK);
    };
    return _is_free(from, to, reach, BLOCKING_MASK, normalized(cross(to - from, UP)))
        || leads_over({from.x, to.y, from.z}) || leads_over({to.x, from.y, to.z}); // down, then through a low door
}

// Straight on, or round something that lies beside the way.
bool PlayerGuard::_is_free(Vector3 from, Vector3 to, double reach, int mask, Vector3 beside) const
{
    if (!_is_blocked(from, to, mask))
        return true;
    for (float by : {0.3f, -0.3f, 0.7f, -0.7f, 1.2f, -1.2f, 2.f, -2.f, 3.f, -3.f}) {
        const Vector3 corner = (from + to) * 0.5f + beside * by;
        if (from.distance(corner) + corner.distance(to) <= reach && !_is_blocked(from, corner, mask)
            && !_is_blocked(corner, to, mask))
            return true;
    }
    return false;
}

bool PlayerGuard::_is_blocked(Vector3 from, Vector3 to, int mask) const
{
    PhysicsWorld::Ignored ignored = player.ignored();
    for (;;) {
        const RayHit hit = physics(player).ray(from, to, mask, ignored);
        if (!hit || !hit.body->is_in_doubt())
            return static_cast<bool>(hit);
        ignored.push_back(hit.body); // a door that is shut here may stand open there
    }
}

void PlayerGuard::_reject(const std::string& reason, bool strike)
{
    if (strike)
        _strikes += 1;
    _grace = CORRECTION_GRACE;
    _reach_left = std::max(_reach_left, SLACK); // else the next step is refused, too, and so on
    _air_time = 0;
    _last_seen = _valid_position; // looked at again when the grace is over
    player.forces.server_correct_position(_valid_position);
    _log("Bewegung verworfen: " + reason);
    _check_kick();
}

// --- Drone -------------------------------------------------------------------------------------

void PlayerGuard::_check_drone(double seconds)
{
    const PlayerMotionRecord& motion = player.motion;
    if (!motion.drone_deployed) {
        _was_drone_out = _is_drone_blocked = false;
        _recall_left = -1;
        _passes_walls = 0;
        return;
    }
    const Vector3 place = motion.drone_position;
    const double distance_home = place.distance(motion.position);
    if (!_was_drone_out) {
        _was_drone_out = true;
        _drone_valid = _drone_last_seen = place;
        _drone_since_valid = 0;
        if (!player.state.has_drone || player.state.drone_cooldown > 0)
            _block_drone("Drohne ohne eingesammeltes Pack oder im Akkutausch gestartet");
        else if (_grace <= 0 && distance_home > DRONE_LAUNCH_DISTANCE + Drone::SPRINT_SPEED * (_arrears + seconds))
            _block_drone("Drohne weit weg vom Spieler gestartet");
        return;
    }
    if (_is_drone_blocked)
        return;
    // Until it has landed: the word that it has may overtake the last places of its flight. Before that a new one ends
    // the recall.
    const bool has_landed = player.state.drone_cooldown > 0;
    const bool flies_home = player.state.drone_recall || (_recall_left >= 0 && has_landed);
    if (!flies_home) {
        _recall_left = -1;
        _passes_walls = std::max(0.0, _passes_walls - seconds);
    } else {
        _passes_walls = HEARS_WITHIN;
        if (_recall_left < 0)
            _recall_left = distance_home / DRONE_RETURN_SPEED + DRONE_RETURN_SLACK;
        _recall_left = std::max(0.0, _recall_left - (_hangs() ? 0 : seconds));
        if (_recall_left == 0) {
            _block_drone("Drohne ignoriert den Rueckruf");
            return;
        }
    }
    _drone_since_valid = std::min(_drone_since_valid + seconds, DRONE_MAX_GAP);
    if (place == _drone_last_seen)
        return;
    const Vector3 before = std::exchange(_drone_last_seen, place);
    if (_passes_walls == 0 && before.distance(place) < LAG_JUMP && !_can_fly(before, place)) {
        _block_drone("Drohne durch eine Wand");
        return;
    }
    if (_drone_since_valid < DRONE_WINDOW)
        return;
    const double distance = place.distance(_drone_valid), time = std::max(_drone_since_valid, _arrears);
    if (distance > DRONE_MAX_SPEED * time + DRONE_SLACK) {
        _block_drone(format("Drohne zu schnell (%d m in %.1f s = %d m/s)", static_cast<int>(nearest(distance)), time,
            static_cast<int>(nearest(distance / time))));
        return;
    }
    _drone_valid = place;
    _drone_since_valid = 0;
}

bool PlayerGuard::_can_fly(Vector3 from, Vector3 to) const
{
    const Vector3 middle = player.drone->centre() - player.drone->position; // its lowest point scrapes along kerbs
    from += middle;
    to += middle;
    const double reach = from.distance(to) + SLACK;
    const Vector3 aside = normalized(cross(to - from, UP)), upwards = normalized(cross(aside, to - from));
    const float radius = player.drone->radius;
    for (const Vector3 edge : {aside * radius, aside * -radius, upwards * radius, upwards * -radius})
        if (!_is_blocked(from + edge, to + edge, WORLD)) // it only grazes something
            return true;
    return _is_free(from, to, reach, WORLD, aside) || _is_free(from, to, reach, WORLD, upwards);
}

void PlayerGuard::_block_drone(const std::string& reason)
{
    _is_drone_blocked = true;
    _strikes += 1;
    player.recall_drone();
    _log(reason);
    _check_kick();
}

// --- What follows ------------------------------------------------------------------------------

void PlayerGuard::_log(const std::string& reason)
{
    if (_log_pause > 0)
        return;
    _log_pause = LOG_INTERVAL;
    print("Cheat-Verdacht: %s (ID %d): %s  [Strafpunkte %.1f/%d]", player.player_name, player.peer_id, reason, _strikes,
        static_cast<int>(KICK_STRIKES));
    tell({.name = "cheat", .player = player, .text = reason, .number = _strikes});
}

void PlayerGuard::_check_kick()
{
    if (_is_kicked || _strikes < KICK_STRIKES)
        return;
    _is_kicked = true;
    print("Cheat-Verdacht: %s (ID %d) wird getrennt.", player.player_name, player.peer_id);
    world_of(player).part<Admission>()->kick_peer(
        player.peer_id, "Vom Server getrennt: zu viele unerlaubte Aktionen (Cheat-Verdacht).");
}
