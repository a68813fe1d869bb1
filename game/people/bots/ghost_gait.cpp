#include "game/people/bots/ghost_gait.h"

#include "game/people/bots/ghost_plans.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/stance.h"
#include "math/scalar.h"

constexpr double WALK_SPEED = PlayerMovement::WALK_SPEED;

GhostGait::GhostGait(GhostSelf& self, const GhostPlans& plans, const GhostSight& sight)
    : _self(self)
    , _plans(plans)
    , _sight(sight)
    , _look_wait(self.draw(6, 30))
{
}

GhostLegs::Order GhostGait::order(double seconds, double speed_now)
{
    GhostLegs::Order order;
    const bool is_fighting = _plans.is_fighting();
    const std::optional<GhostPlans::Goal>& goal = _plans.goal();
    const float distance = goal ? goal->place.flat_distance(_self.player.position) : 0;
    order.faces_way = !is_fighting;
    if (!_looks_round(seconds, speed_now) && goal && distance > goal->stop) {
        order.goal = goal->place;
        order.stop = goal->stop;
        order.speed = _pace(distance, seconds);
    } else if (is_fighting) {
        order.sidestep = _sidestep.next(_self, seconds);
        order.speed = Sidestep::SPEED;
    }
    _choose_stance(seconds, order.goal || order.sidestep != Vector3{});
    return order;
}

double GhostGait::_pace(double distance, double seconds)
{
    double speed = 0;
    switch (_plans.intent()) {
    case GhostPlans::FIGHT: speed = distance > 54 ? GhostLegs::RUN_SPEED : WALK_SPEED; break;
    case GhostPlans::SCOUT: speed = distance > 120 ? GhostLegs::RUN_SPEED : WALK_SPEED; break;
    default: speed = distance > 60 ? GhostLegs::SPRINT_SPEED : GhostLegs::RUN_SPEED;
    }
    return _spurts.pace(_self, speed, seconds);
}

// Only when nothing is going on
bool GhostGait::_looks_round(double seconds, double speed_now)
{
    PlayerCharacter& player = _self.player;
    const bool is_calm = !_sight.sees_target() && _plans.intent() <= GhostPlans::SEARCH && player.is_on_floor();
    if (_look_left > 0) {
        if (!is_calm) {
            _look_left = 0;
            return false;
        }
        _look_left -= seconds;
        _glances.turn(_self, seconds);
        return true;
    }
    if (is_calm && speed_now > 2 && (_look_wait -= seconds) <= 0) {
        _look_wait = _self.draw(14, 30);
        _look_left = _self.draw(2.5, 5);
        _glances = {};
    }
    return false;
}

void GhostGait::_choose_stance(double seconds, bool is_moving)
{
    if ((_crouch_left -= seconds) > 0)
        return;
    _crouch_left = _self.draw(2, 5);
    _self.player.stance.want(_plans.is_fighting() && !is_moving && _self.random.chance(0.4));
}
