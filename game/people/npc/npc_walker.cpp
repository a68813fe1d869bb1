#include "game/people/npc/npc_walker.h"

#include "base/hash.h"
#include "game/core/developer_mode.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

static constexpr double WALK_SPEED = 1.1, RUN_SPEED = 4.2, TURN_SPEED = 6;
static constexpr double SLEEP_DARK = Darkness::NIGHT, WAKE_DARK = 0.4, DUSK = 0.2; // 1 is night
static constexpr double TALK_DISTANCE = 2.6, AVOID_DISTANCE = 0.9, ARRIVE = 0.35;
static constexpr double LISTEN_TIME = 30;                             // seconds
static constexpr float LOOK_AHEAD = 0.8f, KERB = 0.25f, KNEE = 0.45f; // metres

NpcWalker::NpcWalker(QuestNpc& npc)
    : Node("Walker")
    , _npc(npc)
    , _radius(clamp(npc.definition.section.number("radius", 10), 1.0, 60.0))
    , _random(text_hash(npc.definition.id) + 7)
{
}

void NpcWalker::ready()
{
    if (const char* night = std::getenv("QOVAR_NPC_NIGHT"); developer_mode(*this) && night && *night)
        _test_darkness = night == std::string("1");
    _home = _npc.position;
    _yaw = _npc.rotation.y;
    _wait(0.5, 4);
    if (DayCycle* day = world_of(*this).part<DayCycle>())
        _day = *day;
}

void NpcWalker::step(double seconds)
{
    if (!_npc.is_here())
        return;
    _darkness = _test_darkness ? *_test_darkness : _day ? _day->darkness_by_clock() : 0;
    const bool rests = _state == GOES_TO_REST || _state == RESTS;
    if (!rests && _darkness >= SLEEP_DARK) {
        _go_to_rest();
    } else if (rests && _darkness <= WAKE_DARK) {
        _wait(0.5, 3);
        _lies = false;
    }
    switch (_state) {
    case WAITS: _stand(seconds); break;
    case WALKS: _walk(seconds); break;
    case GOES_TO_REST: _lie_down(seconds); break;
    case RESTS: _speed = 0; break;
    }
    _npc.server_move(_npc.position, _yaw, _speed, _lies);
}

void NpcWalker::_wait(double from, double below)
{
    _state = WAITS;
    _speed = 0;
    _wait_left = _random.real(from, below);
}

void NpcWalker::listen_to(PlayerCharacter& player)
{
    _partner = player;
    _listen_left = LISTEN_TIME;
    if (_state == WALKS)
        _wait(1, 3);
}

// --- By day -------------------------------------------------------------------------------------

void NpcWalker::_stand(double seconds)
{
    _speed = 0;
    _listen_left -= seconds;
    const Passer player = _nearest_player();
    const double reach = _npc.definition.reach + 2; // as long as the dialog stays open
    if (_listen_left > 0 && _partner && _partner->position.distance(_npc.position) < reach)
        return _turn(yaw_of(_partner->position - _npc.position), seconds);
    if (player.distance >= TALK_DISTANCE) {
        if ((_wait_left -= seconds) <= 0)
            _choose_target();
        return;
    }
    _turn(yaw_of(player.way), seconds);
    const Vector3 back = -normalized(player.way), behind = _npc.position + back * LOOK_AHEAD;
    const float away = std::max(static_cast<float>(_radius), _npc.position.flat_distance(_home));
    // Nobody is pushed out of his place: round a corner he would find no way back.
    if (player.distance < AVOID_DISTANCE && behind.flat_distance(_home) < away && _is_clear(behind)) {
        _speed = -WALK_SPEED;
        _move(back * static_cast<float>(WALK_SPEED * seconds));
    }
}

void NpcWalker::_choose_target()
{
    for (int attempt = 0; attempt < 8; ++attempt) {
        _target = _on_ground(_wish(), 1.5f);
        if (_is_clear(_target)) {
            _state = WALKS;
            _stuck = 0;
            return;
        }
    }
    _wait(1, 3);
}

// Those who play run to one another most of the time.
Vector3 NpcWalker::_wish()
{
    std::vector<const QuestNpc*> mates;
    if (_npc.definition.movement == NpcMovement::PLAYS)
        for (const QuestNpc& other : all(QUEST_NPCS))
            if (&other != &_npc && other.definition.movement == NpcMovement::PLAYS && other.is_here()
                && other.position.flat_distance(_home) < _radius * 2 + 10)
                mates.push_back(&other);
    if (!mates.empty() && _random.chance(0.65)) {
        const auto aside = [this] { return static_cast<float>(_random.real(-1.2, 1.2)); };
        const Vector3 mate = _random.one_of(mates)->position;
        const float east = aside();
        return mate + Vector3{east, 0, aside()};
    }
    const double angle = _random.real(0, TAU), distance = std::sqrt(_random.share()) * _radius;
    return _home + direction_of(static_cast<float>(angle), 0) * static_cast<float>(distance);
}

void NpcWalker::_walk(double seconds)
{
    const Vector3 way = (_target - _npc.position).flat(), ahead = normalized(way);
    const Passer player = _nearest_player();
    if (player.distance < TALK_DISTANCE && dot(normalized(player.way), ahead) > 0.3f)
        return _wait(1, 3);
    if (way.length() < ARRIVE)
        return _npc.definition.movement == NpcMovement::PLAYS ? _wait(0.4, 2) : _wait(2, 7);
    _speed = _pace(1 - 0.6 * smooth_step(DUSK, SLEEP_DARK, _darkness));
    const auto stride = static_cast<float>(_speed * seconds);
    if (!_is_clear(_npc.position + ahead * (stride + LOOK_AHEAD))) {
        if ((_stuck += seconds) > 0.2)
            _wait(0.3, 1.2);
        return;
    }
    _turn(yaw_of(ahead), seconds);
    _move(ahead * stride);
}

// --- By night -----------------------------------------------------------------------------------

void NpcWalker::_go_to_rest()
{
    _speed = 0;
    _state = _npc.size < 1 ? GOES_TO_REST : RESTS; // adults stay where they are
    _target = _home;
    _bed_yaw = _yaw;
    const std::string parent_id = _npc.definition.section.text("gehoert_zu");
    const Node3D* parent = parent_id.empty() ? nullptr : world_of(*this).find_npc(parent_id);
    if (!parent)
        return;
    int elder = 0; // siblings before this one, on both sides in turn
    for (const QuestNpc& other : all(QUEST_NPCS))
        elder += other.size < 1 && other.definition.section.text("gehoert_zu") == parent_id
            && other.definition.id < _npc.definition.id;
    const double aside = (elder % 2 ? -1 : 1) * (1.15 + 0.8 * (elder / 2));
    const float yaw = parent->rotation.y;
    _target = parent->position + Vector3{std::cos(yaw), 0, -std::sin(yaw)} * static_cast<float>(aside);
    _bed_yaw = yaw + PI / 2;
}

void NpcWalker::_lie_down(double seconds)
{
    const Vector3 way = (_target - _npc.position).flat();
    if (way.length() >= 0.25f) {
        _speed = _pace(0.4);
        _turn(yaw_of(way), seconds);
        return _move(normalized(way) * std::min(static_cast<float>(_speed * seconds), way.length()));
    }
    _speed = 0;
    _turn(_bed_yaw, seconds);
    if (std::fabs(wrapped_angle(_bed_yaw - _yaw)) < 0.08) {
        _state = RESTS;
        _lies = true;
    }
}

// --- Steps --------------------------------------------------------------------------------------

NpcWalker::Passer NpcWalker::_nearest_player() const
{
    Passer nearest;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (const Vector3 way = (player.position - _npc.position).flat();
            !player.ghost && player.is_alive() && way.length() < nearest.distance)
            nearest = {way, way.length()};
    return nearest;
}

double NpcWalker::_pace(double share) const
{
    const double own = _npc.definition.section.number("tempo");
    if (own > 0)
        return std::min(own, 8.0) * share;
    const double pace = _npc.definition.movement == NpcMovement::STROLLS ? WALK_SPEED : RUN_SPEED;
    return pace * mix(1, 0.9, 1 - _npc.size) * share;
}

void NpcWalker::_turn(double yaw, double seconds)
{
    _yaw = wrapped_angle(_yaw + wrapped_angle(yaw - _yaw) * approach(TURN_SPEED, seconds));
}

void NpcWalker::_move(Vector3 way)
{
    _npc.position = _on_ground(_npc.position + way, KNEE); // some sleep in tents, not on them
}

Vector3 NpcWalker::_on_ground(Vector3 point, float from) const
{
    PhysicsWorld::Ignored people;
    for (const QuestNpc& npc : all(QUEST_NPCS))
        people.push_back(&npc);
    const RayHit ground = physics(*this).ray(point + UP * from, point - UP * 4, WORLD, people);
    return ground ? ground.point : point;
}

// As wide as a person: a mere ray would let shoulders through corners. Kerbs and gentle slopes don't count. A ray gets
// out of what it starts in, and so must those who slept in a tent.
bool NpcWalker::_is_clear(Vector3 point) const
{
    PhysicsWorld& world = physics(*this);
    const Vector3 way = point - _npc.position, knee = _npc.position + UP * KNEE;
    if (world.touches({knee, 0.01f, 0.02f}, WORLD, _npc.ignored()))
        return !world.ray(knee, knee + way, WORLD, _npc.ignored());
    Capsule body = _npc.capsule();
    body.feet.y += KERB;
    body.height -= KERB;
    return !world.sweep(body, way, WORLD | WALK_ONLY, _npc.ignored());
}
