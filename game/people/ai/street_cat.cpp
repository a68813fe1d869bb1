#include "game/people/ai/street_cat.h"

#include "base/random.h"
#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/ai/cat_figure.h"
#include "game/play/combat/team_match.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "net/synchronizer.h"

#include <cmath>

static constexpr double WALK_SPEED = 1.3, RUN_SPEED = 7;
static constexpr double MEOW_MIN_TIME = 3, MEOW_MAX_TIME = 7, MEOW_HEAR_DISTANCE = 40;
static constexpr double STUCK_TIMEOUT = 3;
static constexpr double FOLLOW_DISTANCE = 2, FOLLOW_RUN_DISTANCE = 4.5;
static constexpr float FLEE_DISTANCE = 60, ARRIVED = 0.5f;
static constexpr double SEEN_TO = 150;

const Fields<StreetCat::Motion> StreetCat::Motion::FIELDS{COMPARED,
    {{":position", &Motion::position}, {":rotation", &Motion::yaw}, {":running", &Motion::runs},
        {":moment", &Motion::moment}}};

StreetCat::StreetCat(const Record& record)
    : CapsuleBody(record.text("n"), 0, WORLD | WALK_ONLY | ENEMY_ONLY)
    , is_duzide(record.whole("v") == 1)
    , _hide(add<StaticBody>(Shape::box({0.24f, 0.32f, 0.55f}, {0, 0.2f, 0}), CATS, "Fell"))
    , _destination(record.vector("to"))
    , _stuck_left(STUCK_TIMEOUT)
    , _meow_left(Random().real(0.5, 2))
{
    join(STREET_CATS);
    radius = 0.16f;
    height = 0.4f;
    snap = 0.3f;
    rotation.y = yaw_of(_destination - record.vector("p"));
    const auto is_near = [this](int peer) {
        const PlayerCharacter* player = world_of(*this).find_player(peer);
        return player && player->position.distance(position) < SEEN_TO;
    };
    sync(_motion, Motion::FIELDS, {.mode = ALWAYS, .every = 0.05, .to = is_near}, [this](const Motion&) {
        if (!is_server())
            _smoothing.add(tree().seconds(), _motion.moment, {_motion.position, _motion.yaw});
    });
}

Record StreetCat::spawn_record(Vector3 from, Vector3 to, bool is_duzide)
{
    return {{"t", "cat"}, {"p", from}, {"to", to}, {"v", is_duzide}};
}

void StreetCat::ready()
{
    _last_place = position;
    _motion.position = position;
    _motion.yaw = rotation.y;
    if (has_display())
        _figure = &add<CatFigure>(is_duzide ? CatFigure::DUZIDE : CatFigure::BLACK);
}

void StreetCat::frame(double seconds)
{
    if (!is_server() && !_smoothing.is_empty()) {
        const RemoteSmoothing::View view = _smoothing.at(tree().seconds());
        position = view.position;
        rotation.y = view.yaw;
        _hide.place();
    }
    if (_figure && seconds > 0)
        _figure->update(seconds, position.flat_distance(std::exchange(_last_place, position)) / seconds);
}

// --- Server -------------------------------------------------------------------------------------

void StreetCat::step(double seconds)
{
    if (!is_server())
        return;
    if (_follow_left > 0)
        _circle(seconds);
    velocity.y = is_on_floor() ? 0 : velocity.y - GRAVITY * static_cast<float>(seconds);
    const Vector3 way = (_destination - position).flat();
    if (way.length() >= ARRIVED) {
        _go(way, seconds);
    } else if (_follow_left > 0) {
        velocity = {0, velocity.y, 0};
        move(seconds);
    } else {
        return remove();
    }
    if (_motion.position == position && _motion.yaw == rotation.y)
        return;
    _hide.place();
    _motion = {position, rotation.y, _motion.runs, RemoteSmoothing::moment(tree())};
}

void StreetCat::_go(Vector3 way, double seconds)
{
    const auto speed = static_cast<float>(_motion.runs ? RUN_SPEED : WALK_SPEED);
    const Vector3 ahead = normalized(way), before = position;
    rotation.y = yaw_of(ahead);
    velocity = {ahead.x * speed, velocity.y, ahead.z * speed};
    move(seconds);
    const bool is_stuck = position.flat_distance(before) < 0.3 * speed * seconds;
    _stuck_left = is_stuck ? _stuck_left - seconds : STUCK_TIMEOUT;
    if (_stuck_left <= 0) {
        if (_follow_left <= 0)
            return remove();
        _angle += PI; // perhaps there is a way on the other side
        _stuck_left = STUCK_TIMEOUT;
    }
    if ((_meow_left -= seconds) <= 0)
        _meow("meow", MEOW_HEAR_DISTANCE);
}

void StreetCat::_meow(const char* kind, double hearing_distance)
{
    _meow_left = Random().real(MEOW_MIN_TIME, MEOW_MAX_TIME);
    if (WorldEffects* effects = world_of(*this).part<WorldEffects>())
        effects->server_sound((is_duzide ? "duzide_" : "cat_") + std::string(kind), position, hearing_distance);
}

void StreetCat::follow(PlayerCharacter& player, double seconds)
{
    const Vector3 from_player = position - player.position;
    _was_called = true;
    _friend = player;
    _follow_left = seconds;
    _motion.runs = false;
    _stuck_left = STUCK_TIMEOUT;
    _angle = std::atan2(from_player.z, from_player.x);
}

void StreetCat::_circle(double seconds)
{
    _follow_left -= seconds;
    if (!_friend || !_friend->is_alive() || _follow_left <= 0)
        return _flee();
    _angle += WALK_SPEED / FOLLOW_DISTANCE * 0.8 * seconds;
    const double distance = FOLLOW_DISTANCE + 0.4 * std::sin(1.7 * _angle);
    const Vector3 aside{static_cast<float>(std::cos(_angle)), 0, static_cast<float>(std::sin(_angle))};
    _destination = _friend->position + aside * static_cast<float>(distance);
    _motion.runs = position.flat_distance(_friend->position) > FOLLOW_RUN_DISTANCE;
}

void StreetCat::_flee()
{
    _follow_left = 0;
    Vector3 away = _friend ? (position - _friend->position).flat() : Vector3{};
    if (away.length() < 0.1f)
        away = direction_of(static_cast<float>(Random().real(0, TAU)));
    _destination = position + normalized(away) * FLEE_DISTANCE;
    _motion.runs = true;
}

void StreetCat::take_shot(const Shot& shot)
{
    if (shot.is_shock)
        return;
    _motion.runs = true;
    _meow("hit_meow", 1.5 * MEOW_HEAR_DISTANCE);
    if (_follow_left > 0)
        _flee();
    if (TeamMatch* match = world_of(*this).part<TeamMatch>())
        match->record_penalty(shot.shooter.team);
    shot.shooter.play_sound(is_duzide ? "duzide_penalty" : "cat_penalty");
}
