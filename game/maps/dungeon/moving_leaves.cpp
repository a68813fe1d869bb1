#include "game/maps/dungeon/moving_leaves.h"

#include "game/core/layers.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "physics/physics_body.h"

#include <cmath>

constexpr double FREE_FROM = 0.6; // so far open, nobody bumps into them any more

MovingLeaves::MovingLeaves(std::string name, float half, float way, double seconds)
    : Node3D(std::move(name))
    , _leaves{&add<Node3D>("Fluegel"), &add<Node3D>("Fluegel")}
    , _half(half)
    , _way(way)
    , _full_time(seconds)
{
    _show();
}

void MovingLeaves::set_bodies(StaticBody* left, StaticBody* right)
{
    _bodies[0] = left;
    _bodies[1] = right;
    _show();
}

void MovingLeaves::move(bool is_open, double delay)
{
    _from = _progress;
    _to = is_open ? 1 : 0;
    _delay = delay;
    _length = _full_time * std::abs(_to - _from) + 0.01;
    _seconds_left = _delay + _length;
}

void MovingLeaves::put(double share)
{
    _seconds_left = 0;
    _progress = share;
    _show();
}

void MovingLeaves::frame(double seconds)
{
    if (_seconds_left <= 0)
        return;
    _seconds_left -= seconds;
    double share = clamp(1 - _seconds_left / _length, 0.0, 1.0);
    _progress = _from + (_to - _from) * (1 - std::cos(PI * share)) / 2;
    _show();
    if (_to == 0 && _progress < 1) {
        if (PlayerCharacter* player = first(LOCAL_PLAYER))
            _lead_out(*player, seconds);
        if (is_server())
            for (StreetEnemy& enemy : all(STREET_ENEMIES))
                _lead_out(enemy, seconds);
    }
    if (_seconds_left <= 0)
        arrived();
}

// Steel stops for nobody: whoever stands between the halves is moved to the nearer side before they meet.
void MovingLeaves::_lead_out(CapsuleBody& walker, double seconds)
{
    constexpr float BESIDE = 0.7f, SPEED = 2;
    const Vector3 place = to_local(walker.position);
    if (std::abs(place.z) > BESIDE || std::abs(place.x) > _half + _way || std::abs(place.y) > 2)
        return;
    // Steel that turned solid round a runner holds him fast, so he leaves it in one step.
    const bool is_caught = _progress < FREE_FROM && std::abs(place.x) > _way * _progress;
    const float left = BESIDE - std::abs(place.z) + 0.01f;
    const float out = is_caught ? left : std::min(SPEED * static_cast<float>(seconds), left);
    walker.position = to_world({place.x, place.y, place.z + (place.z < 0 ? -out : out)});
    walker.place();
}

void MovingLeaves::_show()
{
    for (int i = 0; i < 2; ++i) {
        float side = i == 0 ? -1.0f : 1.0f;
        _leaves[i]->position.x = side * (_half + _way * static_cast<float>(_progress));
        if (StaticBody* body = _bodies[i]) {
            body->layers = _progress < FREE_FROM ? WORLD : 0;
            body->place();
        }
    }
}
