#include "game/people/bots/ghost_legs.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/people/bots/ghost_self.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/stance.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

// Metres, seconds and radians
constexpr double TURN_RATE = 3.2, WALK_TURN_SPEED = 4.5;
constexpr double ACCEL = 9, DECEL = 12;
constexpr double PATH_PAUSE = 2;
constexpr float STRAIGHT_RANGE = 60, GOAL_MOVED = 20, GOAL_ELSEWHERE = 60, TURN_REACHED = 2.5f;

GhostLegs::GhostLegs(GhostSelf& self)
    : _self(self)
    , _steering(self.player, self.random,
          {.chest = 1.1f,
              .sees = WORLD | WALK_ONLY, // else it hangs at fences that stop no shot
              .side = 5,
              .evade = 0.7,
              .off_wall = 0.9,
              .least_turn = 0.02,
              .minds_walls_from = 2,
              .swerve = 1.2,
              .longer = 0,
              .calm_tries = 0,
              .jump = PlayerMovement::JUMP_VELOCITY})
    , _path(self.player, PATH_PAUSE)
{
}

void GhostLegs::new_life()
{
    _path.drop();
    _steering.forget();
    _speed = 0;
}

bool GhostLegs::is_lost() { return std::exchange(_is_lost, false); }

bool GhostLegs::_sees_way_to(Vector3 goal) const
{
    const Vector3 here = _self.player.position, from = here + UP * 1.1f;
    GameWorld& world = world_of(_self.player);
    if (is_enclosed_area(world, here) != is_enclosed_area(world, goal)) // one sees through windows, too
        return false;
    return !physics(_self.player).ray(from, from + (goal - from).flat(), WORLD, _self.player.ignored());
}

void GhostLegs::find_way(const std::optional<Vector3>& goal, float stop)
{
    const float distance = goal ? goal->flat_distance(_self.player.position) : 0;
    if (!goal || distance <= stop + 3 || (distance < STRAIGHT_RANGE && _sees_way_to(*goal)))
        return _path.drop();
    const float moved = _path.goal() ? _path.goal()->flat_distance(*goal) : GOAL_MOVED + 1;
    if (moved > GOAL_ELSEWHERE)
        _path.drop();
    if (moved > GOAL_MOVED || _path.is_over())
        _path.ask(*goal);
}

std::optional<Vector3> GhostLegs::_way(const Order& order)
{
    const Vector3 here = _self.player.position;
    if (!order.goal || order.goal->flat_distance(here) <= order.stop)
        return order.sidestep == Vector3{} ? std::nullopt : std::optional(order.sidestep);
    return (_path.next(TURN_REACHED).value_or(*order.goal) - here).flat();
}

// Room behind a low thing to land on.
bool GhostLegs::_has_ground_beyond(Vector3 direction) const
{
    const Vector3 beyond = _self.player.position + direction * 1.8f, reach = UP * 1.5f;
    return bool(physics(_self.player).ray(beyond + reach, beyond - reach, WORLD, _self.player.ignored()));
}

// It turns in curves: what lies ahead of its way counts before what lies ahead of its wish.
Vector3 GhostLegs::_steered(Vector3 straight, double seconds)
{
    PlayerCharacter& player = _self.player;
    Vector3 direction = normalized(straight);
    const float ahead // beyond the place where it goes a wall may stand
        = std::min(clamp(static_cast<float>(_speed * 0.45), 1.5f, 3.2f), straight.length());
    const std::optional<Vector3> evasion = _steering.evasion(seconds);
    if (evasion && (_steering.is_free(*evasion, ahead) || !_steering.is_free(direction, ahead)))
        direction = *evasion; // else it would circle round a post for ever
    const bool runs_into_wall = _speed > 1.5 && _heading != Vector3{} && !_steering.is_free(_heading, ahead);
    if (runs_into_wall || !_steering.is_free(direction, ahead))
        return _steering.past_obstacle(runs_into_wall ? _heading : direction, ahead);
    if (!_steering.is_free(direction, 1, 0.4f)) {
        if (!_has_ground_beyond(direction))
            return _steering.past_obstacle(direction, ahead);
        if (player.is_on_floor())
            player.velocity.y = PlayerMovement::JUMP_VELOCITY;
        return direction;
    }
    if ((_whisker_left -= seconds) <= 0) {
        _whisker_left = 0.1;
        _turn = _steering.turn_off_walls(direction);
    }
    return Steering::turned(direction, _turn);
}

void GhostLegs::walk(const Order& order, double seconds)
{
    PlayerCharacter& player = _self.player;
    _path.update(seconds);
    const std::optional<Vector3> straight = _way(order);
    double speed = 0;
    if (straight) {
        // In a room there are walls everywhere: the path knows better.
        const bool is_indoors = !_path.is_over()
            && (map_profile(player).is_bunker() || is_enclosed_area(world_of(player), player.position));
        const Vector3 way = is_indoors ? normalized(*straight) : _steered(*straight, seconds);
        speed = player.stance.is_crouching() ? std::min(order.speed, PlayerMovement::CROUCH_SPEED) : order.speed;
        const double heading = yaw_of(_heading), wanted = yaw_of(way);
        if (_speed < 0.5 || _heading == Vector3{}) {
            _heading = way;
        } else {
            speed *= 1 - 0.7 * std::min(std::fabs(wrapped_angle(wanted - heading)) / 2, 1.0);
            _heading = direction_of(static_cast<float>(angle_toward(heading, wanted, TURN_RATE * seconds)));
        }
        if (order.faces_way)
            player.rotation.y
                = static_cast<float>(angle_toward(player.rotation.y, yaw_of(_heading), WALK_TURN_SPEED * seconds));
    }
    _speed = move_toward(_speed, speed, (speed > _speed ? ACCEL : DECEL) * seconds);
    const double slowed = player.forces.slow_scale();
    player.movement.drive(_heading * static_cast<float>(_speed * slowed), seconds / slowed);

    const Steering::Trouble trouble
        = _steering.after_move(seconds, _heading * static_cast<float>(_speed), straight.has_value());
    if (trouble == Steering::NONE)
        return;
    _path.hurry();
    if (trouble == Steering::STUCK)
        _speed = 0; // turns on the spot: on its old heading it would be sent back for ever
    if (_steering.stuck_count >= 2)
        _path.drop();
    if (_steering.stuck_count >= 3) {
        _steering.stuck_count = 0;
        _is_lost = true;
    }
}
