#include "game/people/bots/ghost_habits.h"

#include "game/people/ai/steering.h"
#include "game/people/bots/ghost_legs.h"
#include "game/people/bots/ghost_self.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"

#include <algorithm>

constexpr double LOOK_TURN_SPEED = 2; // radians a second

Vector3 Sidestep::next(GhostSelf& self, double seconds)
{
    if ((_left -= seconds) <= 0) {
        _left = self.draw(0.8, 2.2);
        _way = self.random.one_of<int>({-1, 0, 0, 1});
    }
    return Steering::turned(direction_of(self.player.rotation.y), -PI / 2) * static_cast<float>(_way);
}

double Spurts::pace(GhostSelf& self, double speed, double seconds)
{
    _wait -= seconds;
    if (_left > 0) {
        _left -= seconds;
        return std::max(speed, GhostLegs::SPRINT_SPEED);
    }
    if (_wait <= 0) {
        _wait = self.draw(8, 20);
        _left = self.draw(3, 8);
    }
    return speed;
}

void Glances::turn(GhostSelf& self, double seconds)
{
    float& yaw = self.player.rotation.y;
    if ((_left -= seconds) <= 0) {
        _left = self.draw(0.9, 1.7);
        _yaw = yaw + self.draw(-1.7, 1.7);
    }
    yaw = static_cast<float>(angle_toward(yaw, _yaw, LOOK_TURN_SPEED * seconds));
}
