#include "game/people/bots/ghost_scout.h"

#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/drone.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

// Metres and seconds
constexpr float HEIGHT = 100, HOME_HEIGHT = 1.6f, HOME_DISTANCE = 1, ARRIVED = 12;
constexpr float ORBIT = 15, CANDIDATE_RANGE = 600, FARTHEST = 450;
constexpr double ORBIT_SPEED = 8, LOOK_INTERVAL = 1.5, SIGHT_RANGE = 1000;

GhostScout::GhostScout(GhostSelf& self, const GhostSight& sight) : _self(self), _sight(sight), _wait(self.draw(60, 600))
{
}

void GhostScout::update(double seconds)
{
    PlayerCharacter& player = _self.player;
    if (player.motion.drone_deployed) {
        if (player.state.drone_recall || !player.is_alive())
            return _fly_home(seconds);
        _fly(seconds);
        if ((_look_left -= seconds) <= 0)
            _look();
    } else if (is_on && player.is_alive() && (_wait -= seconds) <= 0 && player.drone && player.drone->can_fly()) {
        _launch();
    }
}

void GhostScout::_launch()
{
    PlayerCharacter& player = _self.player;
    player.motion.drone_position = player.position + UP * Drone::START_HEIGHT;
    player.motion.drone_yaw = player.rotation.y;
    player.motion.drone_deployed = true;
    _circles = _self.random.chance(0.5);
    _angle = _self.draw(0, TAU);
    _goal.reset();
    _look_left = 0;
}

void GhostScout::_go(Vector3 way, double speed, double climb)
{
    PlayerMotionRecord& motion = _self.player.motion;
    const Vector3 flat = way.flat();
    if (flat.length() > 0.5f) {
        motion.drone_position += normalized(flat) * std::min(static_cast<float>(speed), flat.length());
        motion.drone_yaw = yaw_of(flat);
    }
    motion.drone_position.y
        = std::min(motion.drone_position.y + clamp<float>(way.y, -float(climb), float(climb)), Drone::MAX_HEIGHT);
}

void GhostScout::_fly(double seconds)
{
    const Vector3 here = _self.player.motion.drone_position, owner = _self.player.position;
    Vector3 goal;
    if (_circles) {
        _angle = std::fmod(_angle + ORBIT_SPEED / ORBIT * seconds, TAU);
        goal = owner + Vector3{float(std::cos(_angle)), 0, float(std::sin(_angle))} * ORBIT;
    } else {
        if (!_goal || here.flat_distance(*_goal) < ARRIVED)
            _goal = _next_place();
        goal = *_goal;
    }
    goal.y = HEIGHT;
    _go(goal - here, (_circles ? Drone::SPRINT_SPEED : Drone::SPEED) * seconds, Drone::VERTICAL_SPEED * seconds);
}

Vector3 GhostScout::_next_place()
{
    const Vector3 owner = _self.player.position;
    Vector3 middle = owner;
    float nearest = CANDIDATE_RANGE;
    for (const CapsuleBody* body : _sight.candidates())
        if (const float distance = body->position.distance(owner); distance < nearest) {
            nearest = distance;
            middle = body->position;
        }
    const Vector3 direction = direction_of(static_cast<float>(_self.draw(0, TAU)));
    const Vector3 way = (middle + direction * static_cast<float>(_self.draw(20, 150)) - owner).flat();
    return owner + normalized(way) * std::min(way.length(), FARTHEST);
}

void GhostScout::_fly_home(double seconds)
{
    PlayerMotionRecord& motion = _self.player.motion;
    const Vector3 way = _self.player.position + UP * HOME_HEIGHT - motion.drone_position;
    const float speed = static_cast<float>(Drone::RETURN_SPEED * seconds);
    if (way.length() > HOME_DISTANCE) {
        motion.drone_position += normalized(way) * std::min(speed, way.length());
        if (way.flat().length() > 0.5f)
            motion.drone_yaw = yaw_of(way);
        return;
    }
    motion.drone_deployed = false;
    _wait = _self.draw(60, 600);
}

void GhostScout::_look()
{
    _look_left = LOOK_INTERVAL;
    const Vector3 eye = _self.player.motion.drone_position;
    const double darkness = _self.ghosts.darkness();
    for (CapsuleBody* body : _sight.hostiles()) {
        const bool is_lit = darkness < 0.05 || _sight.is_lit(*body);
        const Vector3 chest = GhostSight::chest(*body);
        if (eye.distance(chest) <= SIGHT_RANGE * GhostSight::sight_factor(is_lit, darkness)
            && !_sight.is_blocked(eye, chest))
            _self.ghosts.add_intel(_self.player.team, *body);
    }
}
