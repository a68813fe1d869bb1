/*
 * Moves the local figure by feeding input actions and reports on the console how the game looks
 * from this client. Each step finds the figure, reports if it is time, lets go of all actions and
 * then feeds anew those that it wants held. Walking, turning, resting, jumping and shooting run on
 * timers that count down in seconds and get random new values. Apart from that, frame() collects
 * how far others move from picture to picture if measuring was asked for; it does nothing until
 * step() has found the figure.
 */
#include "game/app/start/test_bot.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "input/input.h"
#include "math/scalar.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double STATS_INTERVAL = 10, STUCK_CHECK = 2, MEASURED_TIME = 25;
// A figure that gets less than 0.6 m away within the 2 s of STUCK_CHECK counts as stuck.
constexpr float STUCK_DISTANCE = 0.6f, LEASH = 25, NEAR = 150;
// What _release() lets go. An action that the bot feeds has to stand here too, or it would stay
// pressed.
const Action* const ACTIONS[] = {&MOVE_FORWARD, &SPRINT, &JUMP, &SHOOT};

std::string place_text(Vector3 place) { return format("(%.1f, %.1f, %.1f)", place.x, place.y, place.z); }

const char* yes(bool is_so) { return is_so ? "true" : "false"; }

} // namespace

TestBot::TestBot(const std::string& mode, std::string name)
    : Node("TestBot")
    , _runs_far(mode == "weit")
    , _bot(std::move(name))
{
}

void TestBot::ready()
{
    const CommandLine& line = tree().keep<CommandLine>();
    _measures = line.has("measure");
    if (line.has("nosmooth"))
        tree().keep<RemoteSmoothing::Switch>().is_on = false;
    print("BOT %s: Modus %s", _bot, _runs_far ? "weit" : "dicht");
}

// Tried again in each step until there is a figure. The place where it is found becomes the centre
// of the leash and the zero for the furthest distance.
bool TestBot::_find_player()
{
    if (_player)
        return true;
    _player = first(LOCAL_PLAYER);
    if (!_player)
        return false;
    _start = _stuck_place = _player->position;
    print("BOT %s: Figur da bei %s", _bot, place_text(_start));
    return true;
}

void TestBot::step(double seconds)
{
    if (!_find_player())
        return;
    _until_tell -= seconds;
    if (_until_tell <= 0) {
        _until_tell = STATS_INTERVAL;
        _tell();
    }
    // Stands before the check for death, so that a dead figure holds nothing from its last living
    // step.
    _release();
    if (!_player->is_alive()) {
        // At 0.02 a step the press comes after about 50 steps on average.
        if (_random.chance(0.02))
            tree().keep<Input>().feed(JUMP, *this, 1);
        return;
    }
    _furthest = std::max(_furthest, _start.distance(_player->position));
    _walk(seconds);
    _act(seconds);
}

void TestBot::_release()
{
    for (const Action* action : ACTIONS)
        tree().keep<Input>().feed(*action, *this, 0);
}

// Walking

void TestBot::_turn_by(double angle)
{
    // The angle becomes a time: 1 radian at 2.5 a second sets _turn to 0.4 s, which _walk() uses
    // up. A turn still under way is replaced.
    constexpr double SPEED = 2.5;
    _turn_speed = _random.chance(0.5) ? -SPEED : SPEED;
    _turn = angle / SPEED;
}

// Far runners get long stretches with slight turns, the others short stretches with wide ones.
// Only the latter rest, after about every fifth stretch.
void TestBot::_choose_way()
{
    _walk_left = _runs_far ? _random.real(6, 15) : _random.real(1, 3);
    _turn_by(_runs_far ? _random.real(0.2, 1) : _random.real(0.5, 3));
    if (!_runs_far && _random.chance(0.2))
        _pause = _random.real(0.5, 2);
}

// Turns the figure back to its start once it is beyond the leash. A turn under way is finished
// first; otherwise each step would begin the turn anew.
void TestBot::_stay_near()
{
    constexpr double SPEED = 3;
    Vector3 home = _start - _player->position;
    if (home.length() <= LEASH || _turn > 0)
        return;
    // Yaw 0 looks along -z, hence the minus signs. With home at (-30, 0, 0) and yaw 0 the angle is
    // about 1.57, so it turns to the positive side for 0.52 s.
    double angle = wrapped_angle(std::atan2(-home.x, -home.z) - _player->rotation.y);
    _turn_speed = angle < 0 ? -SPEED : SPEED;
    _turn = std::abs(angle) / SPEED;
}

// Compares places that lie 2 s of walking apart and turns away if they are too close. _walk()
// doesn't come here during a rest, so standing still on purpose isn't taken for a wall.
void TestBot::_notice_walls(double seconds)
{
    _stuck -= seconds;
    if (_stuck > 0)
        return;
    _stuck = STUCK_CHECK;
    if (_stuck_place.distance(_player->position) < STUCK_DISTANCE)
        _turn_by(_random.real(1.5, 3.2));
    _stuck_place = _player->position;
}

void TestBot::_walk(double seconds)
{
    // Stands before the pause, so a turn goes on while the figure rests.
    if (_turn > 0) {
        _turn -= seconds;
        _player->turn(static_cast<float>(_turn_speed * seconds), 0);
    }
    if (_pause > 0) {
        _pause -= seconds;
        return;
    }
    _walk_left -= seconds;
    if (_walk_left <= 0)
        _choose_way();
    if (!_runs_far)
        _stay_near();
    Input& input = tree().keep<Input>();
    input.feed(MOVE_FORWARD, *this, 1);
    if (_runs_far)
        input.feed(SPRINT, *this, 1);
    _notice_walls(seconds);
}

// Goes on while the walk rests. The time to the next shot stands still during a burst, so 5 to 15
// s lie between the end of one and the start of the next.
void TestBot::_act(double seconds)
{
    Input& input = tree().keep<Input>();
    _next_jump -= seconds;
    if (_next_jump <= 0) {
        _next_jump = _random.real(4, 12);
        input.feed(JUMP, *this, 1);
    }
    if (_shoot > 0) {
        _shoot -= seconds;
        input.feed(SHOOT, *this, 1);
        return;
    }
    _next_shot -= seconds;
    if (_next_shot <= 0) {
        _next_shot = _random.real(5, 15);
        _shoot = _random.real(0.5, 2);
    }
}

// Telling

void TestBot::_tell()
{
    GameWorld& world = world_of(*this);
    const bool is_online = network().is_online();
    int enemies = 0, seen = 0, near = 0;
    for (Node& node : world.enemies.children()) {
        auto* enemy = dynamic_cast<Node3D*>(&node);
        ++enemies;
        if (!enemy || !enemy->is_shown)
            continue;
        ++seen;
        near += enemy->position.distance(_player->position) < NEAR;
    }
    int others = 0, moved_near = 0, moved_far = 0, still = 0;
    std::string figures;
    std::unordered_map<int, Vector3> places;
    for (PlayerCharacter& other : all(ALL_PLAYERS)) {
        if (other.is_local())
            continue;
        ++others;
        auto before = _told_places.find(other.peer_id);
        // Moved means more than 0.5 m since the last report. Whoever wasn't in that report counts
        // as still, so the first one shows nobody moving.
        const bool has_moved = before != _told_places.end() && before->second.distance(other.position) > 0.5f;
        int& count = !has_moved ? still : other.position.distance(_player->position) < NEAR ? moved_near : moved_far;
        ++count;
        places[other.peer_id] = other.position;
        if (other.look) // how it is seen here
            figures += format(" [%s team=%d uniform=%d hold=%d tempo=%.1f luft=%s zielt=%s]", other.name(), other.team,
                other.uniform, other.look->motion().hold, other.look->motion().speed, yes(other.motion.airborne),
                yes(other.motion.aiming));
    }
    // Replaced and not added to, which drops those who have left.
    _told_places = std::move(places);
    print(
        "BOT %s: rtt=%.0f ms, verlust=%.1f %%, pos=%s, weiteste Entfernung %.0f m, fps=%d, Gegner sichtbar %d (nah %d) "
        "von %d, Mitspieler %d (bewegt nah %d, fern %d, still %d)%s",
        _bot, is_online ? network().round_trip(1) * 1000 : -1, is_online ? network().loss(1) * 100 : -1,
        place_text(_player->position), _furthest, static_cast<int>(tree().keep<Display>().frames_per_second), seen,
        near, enemies, others, moved_near, moved_far, still, figures);
}

void TestBot::frame(double seconds)
{
    if (!_measures || !_player)
        return;
    for (PlayerCharacter& other : all(ALL_PLAYERS)) {
        if (other.is_local())
            continue;
        // At first sight there is no step yet, only a place from which the next one is measured.
        auto [last, is_new] = _last_places.try_emplace(other.peer_id, other.position);
        if (!is_new)
            _steps.push_back(last->second.distance(other.position));
        last->second = other.position;
    }
    _until_measured -= seconds;
    if (_until_measured <= 0) {
        _until_measured = MEASURED_TIME;
        _tell_smoothness();
    }
}

// How evenly others move: only stretches in which they got somewhere count.
void TestBot::_tell_smoothness()
{
    constexpr std::size_t WINDOW = 30;
    int pictures = 0, still = 0;
    double way = 0, largest = 0;
    // Only full windows count; a rest below 30 is dropped with the list. All others share the
    // list, so with two of them a window holds 15 pictures of each.
    for (std::size_t start = 0; start + WINDOW <= _steps.size(); start += WINDOW) {
        double sum = 0;
        int without = 0;
        for (std::size_t i = start; i < start + WINDOW; ++i) {
            sum += _steps[i];
            without += _steps[i] < 0.0001;
            largest = std::max(largest, _steps[i]);
        }
        // The 30 steps have to add up to more than 1 m, about 0.033 m each. Figures that merely
        // stand would otherwise raise the count of pictures without a step.
        if (sum <= 1)
            continue;
        pictures += WINDOW;
        still += without;
        way += sum;
    }
    _steps.clear();
    // At least 1, so that without any moving window the shares are 0 and nothing is divided by
    // zero. With 600 pictures, 30 of them still, the line says 5.0 %.
    const double all = std::max(pictures, 1);
    print("MESS smooth=%s bewegte Bilder=%d ohne Schritt=%d (%.1f %%) mittlerer Schritt=%.4f groesster Schritt=%.4f",
        tree().keep<RemoteSmoothing::Switch>().is_on ? "true" : "false", pictures, still, still * 100 / all, way / all,
        largest);
}
