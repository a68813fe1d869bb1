#include "game/people/ai/companion_brain.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_exits.h"
#include "game/core/map_object.h"
#include "game/core/map_profile.h"
#include "game/people/ai/companions.h"
#include "game/people/bots/ghost_hands.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/stance.h"
#include "math/scalar.h"

#include <algorithm>

namespace {

// Metres and seconds
constexpr double THINK_INTERVAL = 0.4;
constexpr float FOLLOW_DISTANCE = 4, FOLLOW_TOLERANCE = 0.9f, RUN_FROM = 7;
constexpr float DETECT_RANGE = 160, MAX_CHASE = 80, CHASE_STOP = 70, CHASE_START = 78;
constexpr float TELEPORT_DISTANCE = 95, TUNNEL_DISTANCE = 10;
constexpr double PAIN_TIME = 10, GRACE_TIME = 5;
constexpr float EYE_DISTANCE = 0.75f, EYE_ARRIVE = 0.3f;
constexpr double EYE_ANGLE = radians(60), EYE_TIMEOUT = 8;
constexpr double LEAVE_TIME = 3.5;
constexpr float LEAVE_DISTANCE = 12;
constexpr double HIT_CHANCE = 0.95;

} // namespace

CompanionBrain::CompanionBrain(PlayerCharacter& player, PlayerCharacter& owner, GhostManager& ghosts, double stay)
    : _self{player, ghosts}
    , _owner(owner)
    , _stay(stay)
    , _eye_wait(_self.draw(60, 300))
    , _magazine(PISTOL.magazine)
{
}

double CompanionBrain::time_left() const { return _mode == LEAVE ? 0 : std::max(_stay - _age, 0.0); }

Vector3 CompanionBrain::_behind_owner() const { return -direction_of(_owner->rotation.y); }

void CompanionBrain::update(PlayerCharacter& player, double seconds)
{
    seconds *= player.forces.slow_scale();
    _self.now += seconds;
    _is_done = _is_done || !_owner || !_owner->is_alive();
    if (_is_done)
        return;
    player.state.protection_left = 0;
    _age += seconds;
    if (_pain_left > 0 && (_pain_left -= seconds) <= 0)
        _grace_left = GRACE_TIME;
    else
        _grace_left = std::max(_grace_left - seconds, 0.0);

    if (_mode != LEAVE && _age >= _stay)
        _begin_leave();
    if (_mode == LEAVE) {
        _is_done = (_mode_left -= seconds) <= 0 || _goal->flat_distance(player.position) < 1.5f;
        _walk(seconds);
        return _use_pistol(seconds); // puts it down
    }
    if ((_think_left -= seconds) <= 0)
        _think();
    _walk(seconds);
    _use_pistol(seconds);
}

void CompanionBrain::was_hit()
{
    if (_mode == LEAVE || _pain_left > 0)
        return;
    world_of(_self.player).part<WorldEffects>()->server_sound("friendly_hit", _self.player.position, 25);
    _pain_left = PAIN_TIME;
    _grace_left = 0;
    _target = {};
}

// --- A few times a second -------------------------------------------------------------------------------

void CompanionBrain::_think()
{
    _think_left = THINK_INTERVAL + _self.draw(0, 0.1);
    _look_for_target();
    const float distance = _owner->position.flat_distance(_self.player.position);
    if (!_catch_up(distance))
        _mode == FOLLOW ? _follow(distance) : _meet_eyes(distance);
    _legs.find_way(_goal, _stop);
}

void CompanionBrain::_look_for_target()
{
    const PlayerCharacter& player = _self.player;
    CapsuleBody* best = nullptr;
    float least = DETECT_RANGE;
    for (CapsuleBody* body : _sight.candidates()) {
        const auto* other = dynamic_cast<const PlayerCharacter*>(body);
        const Vector3 chest = GhostSight::chest(*body);
        const float distance = player.eye().distance(chest), score = distance * (_target == body ? 0.7f : 1);
        if ((other && other->companion) || distance > DETECT_RANGE || score >= least
            || body->position.flat_distance(_owner->position) > DETECT_RANGE || _sight.is_blocked(player.eye(), chest))
            continue;
        best = body;
        least = score;
    }
    _target = best;
}

// Whoever is left behind too far comes after in no time.
bool CompanionBrain::_catch_up(double distance)
{
    PlayerCharacter& player = _self.player;
    const PlayerCharacter& owner = *_owner;
    const bool is_elsewhere = std::abs(owner.position.y - player.position.y) > 0.6f * STOREY
        && (map_profile(player).is_bunker() || distance < FOLLOW_DISTANCE + FOLLOW_TOLERANCE); // below his feet
    const MapExits& exits = world_of(player).exits;
    const MapExits::Tunnel* tunnel = exits.tunnel_at(owner.position);
    const bool is_outside = tunnel != exits.tunnel_at(player.position) || (tunnel && distance > TUNNEL_DISTANCE);
    if (distance <= TELEPORT_DISTANCE && !is_elsewhere && !is_outside)
        return false;
    const Vector3 behind = Companions::place_behind(owner, FOLLOW_DISTANCE - 1);
    const bool is_room = behind.flat_distance(owner.position) > FOLLOW_DISTANCE - 1.1f;
    player.position = tunnel ? tunnel->behind(owner.position) : is_room ? behind : owner.position;
    player.velocity = {};
    player.place();
    _legs.new_life();
    _goal.reset();
    world_of(player).part<WorldEffects>()->server_shimmer(player.position, player.team);
    return true;
}

void CompanionBrain::_go(Vector3 place, float stop)
{
    _goal = place;
    _stop = stop;
}

void CompanionBrain::_follow(double distance)
{
    _eye_wait -= THINK_INTERVAL;
    const bool was_fighting = std::exchange(_was_fighting, bool(_target));
    if (_target) {
        _glance_left = 0;
        return _choose_fight_goal(distance);
    }
    if (was_fighting) {
        _is_chasing = false;
        _goal.reset();
        _glance_left = _self.draw(3, 5);
        _glances = {};
    }
    if (_glance_left > 0)
        return;
    _choose_follow_goal(distance);
    if (_eye_wait <= 0) {
        _mode = EYE_GO;
        _mode_left = EYE_TIMEOUT;
        _eye_side = _self.random.chance(0.5) ? 1 : -1;
    }
}

void CompanionBrain::_choose_fight_goal(double distance)
{
    const Vector3 here = _self.player.position, there = _target->position;
    const float gap = there.flat_distance(here);
    _is_chasing = distance <= MAX_CHASE && gap > (_is_chasing ? CHASE_STOP : CHASE_START);
    if (distance > MAX_CHASE)
        return _choose_follow_goal(distance);
    if (!_is_chasing)
        return _goal.reset();
    const Vector3 place = there + normalized((here - there).flat()) * CHASE_STOP,
                  way = (place - _owner->position).flat();
    _go(_owner->position + normalized(way) * std::min(way.length(), MAX_CHASE), 1);
}

void CompanionBrain::_choose_follow_goal(double distance)
{
    const double off = std::abs(distance - FOLLOW_DISTANCE);
    if (off < FOLLOW_TOLERANCE / 2 || (!_goal && off < FOLLOW_TOLERANCE))
        return _goal.reset();
    const Vector3 away = (_self.player.position - _owner->position).flat();
    _go(_owner->position + (away.length() < 0.01f ? _behind_owner() : normalized(away)) * FOLLOW_DISTANCE, 0.4f);
}

void CompanionBrain::_meet_eyes(double distance)
{
    _mode_left -= THINK_INTERVAL;
    if (_target || (_mode == EYE_LOOK && (_mode_left <= 0 || distance > FOLLOW_DISTANCE + 3))) {
        _mode = FOLLOW;
        _eye_wait = _self.draw(60, 300);
        return;
    }
    if (_mode == EYE_LOOK)
        return _goal.reset();
    _go(_owner->position + Steering::turned(-_behind_owner(), _eye_side * EYE_ANGLE) * EYE_DISTANCE, 0.15f);
    if (_goal->flat_distance(_self.player.position) < EYE_ARRIVE || _mode_left <= 0) {
        _mode = EYE_LOOK;
        _mode_left = _self.draw(3, 7);
        _goal.reset();
    }
}

void CompanionBrain::_begin_leave()
{
    const PlayerCharacter& player = _self.player;
    _mode = LEAVE;
    _mode_left = LEAVE_TIME;
    _target = {};
    const Vector3 away = (player.position - _owner->position).flat();
    const Vector3 direction = away.length() < 0.01f ? _behind_owner() : normalized(away);
    _go(player.position + Steering::turned(direction, _self.draw(-radians(25), radians(25))) * LEAVE_DISTANCE, 1);
    _legs.find_way(_goal, _stop);
    const GameWorld& world = world_of(player);
    world.part<WorldEffects>()->server_sound("zorize_bye", player.position, VOICE_DISTANCE);
    world.part<ChatManager>()->server_tell(
        _owner->peer_id, ChatKind::SAID, player.player_name, player.team, "Ich muss los. Pass auf dich auf!");
}

// --- In each step ---------------------------------------------------------------------------------------

void CompanionBrain::_walk(double seconds)
{
    PlayerCharacter& player = _self.player;
    player.stance.want(_pain_left > 0);
    GhostLegs::Order order;
    if (_pain_left > 0 && _mode != LEAVE) {
        // stays where she is
    } else if (_glance_left > 0 && _mode == FOLLOW) {
        _glance_left -= seconds;
        _glances.turn(_self, seconds);
    } else if (_goal) {
        const float distance = _goal->flat_distance(player.position);
        order.goal = _goal;
        order.stop = _stop;
        const bool runs = distance > RUN_FROM || _is_chasing || _mode == LEAVE;
        order.speed = distance > 60 ? GhostLegs::SPRINT_SPEED
            : runs                  ? GhostLegs::RUN_SPEED
                                    : PlayerMovement::WALK_SPEED;
        order.speed = _spurts.pace(_self, order.speed, seconds);
        if (_stop < 0.5f) // gently, so close to somebody
            order.speed = std::min(order.speed, std::max(0.4, distance * 1.6));
    } else if (_target) {
        order.faces_way = false;
        order.sidestep = _sidestep.next(_self, seconds);
        order.speed = Sidestep::SPEED;
    }
    _legs.walk(order, seconds);
}

void CompanionBrain::_use_pistol(double seconds)
{
    PlayerCharacter& player = _self.player;
    if (_reload_left > 0 && (_reload_left -= seconds) <= 0)
        _magazine = PISTOL.magazine;
    const bool aims = _pain_left <= 0 && _target && GhostSight::is_alive(*_target);
    player.motion.aiming = aims;
    if (!aims) {
        if (_mode == EYE_LOOK && _pain_left <= 0)
            GhostHands::aim(player, _owner->eye() - player.eye(), seconds);
        else
            GhostHands::relax(player, seconds);
        return;
    }
    const Vector3 chest = GhostSight::chest(*_target), way = chest - player.eye();
    GhostHands::aim(player, way, seconds);
    _shot_left -= seconds;
    if (_magazine == 0 && _reload_left <= 0)
        _reload_left = PISTOL.reload_time;
    if (_reload_left > 0 || _shot_left > 0 || way.length() > PISTOL.reach || !GhostHands::is_aimed(player, way)
        || GhostHands::is_mate_in_line(player, way))
        return;
    _shoot(chest);
    _shot_left = PISTOL.interval;
    --_magazine;
}

void CompanionBrain::_shoot(Vector3 chest)
{
    Vector3 way = chest - _self.player.eye();
    if (!_self.random.chance(HIT_CHANCE)) {
        const Vector3 aside = cross(way, UP);
        const double side = _self.draw(0.9, 2.2) * (_self.random.chance(0.5) ? 1 : -1);
        way += (aside.length() > 0.01f ? normalized(aside) : Vector3{1, 0, 0}) * static_cast<float>(side)
            + UP * static_cast<float>(_self.draw(-0.4, 0.6));
    }
    GhostHands::fire(_self.player, way, PISTOL);
}
