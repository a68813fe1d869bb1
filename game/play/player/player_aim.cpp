#include "game/play/player/player_aim.h"

#include "game/core/input/actions.h"
#include "game/core/input/gamepad.h"
#include "game/core/input/touch_settings.h"
#include "game/core/layers.h"
#include "game/play/combat/foe.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "input/input.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double TOUCH_SENSITIVITY = 0.004, TOUCH_TIME = 0.3;
constexpr double CONE = 7, SLOWEST = 0.55, PULL = 0.5; // degrees, share, radians a second
constexpr double SEARCH_INTERVAL = 0.1;
constexpr float NEAREST = 0.5f, FARTHEST = 90;
constexpr int MOST_RAYS = 3;
constexpr double GYRO_DEADZONE = 0.03; // radians a second

static bool is_foe(const PlayerCharacter& player, const CapsuleBody& body)
{
    if (const auto* enemy = dynamic_cast<const Foe*>(&body))
        return enemy->is_alive();
    const auto* other = dynamic_cast<const PlayerCharacter*>(&body);
    return other && other->team != player.team && other->is_alive();
}

static Vector3 aim_point(const CapsuleBody& body)
{
    if (const auto* enemy = dynamic_cast<const Foe*>(&body))
        return mix(enemy->position, enemy->middle(), 0.85f);
    return body.position + UP * (dynamic_cast<const PlayerCharacter&>(body).hit_height() * 0.6f);
}

static double angle_to(const PlayerCharacter& player, const CapsuleBody& body)
{
    const Vector3 way = aim_point(body) - player.eye();
    return std::acos(clamp(double(dot(normalized(way), player.view())), -1.0, 1.0));
}

PlayerAim::PlayerAim(PlayerCharacter& player) : PlayerPart(player, "Aim") {}

void PlayerAim::_turn(double yaw, double pitch)
{
    if (player.controls->drone_view) {
        player.drone->look({yaw, pitch});
        return;
    }
    const double scale = player.hands.look_scale() * _slowness;
    player.turn(static_cast<float>(yaw * scale), static_cast<float>(pitch * scale));
}

void PlayerAim::touch_look(Vector2 way)
{
    _touch_left = TOUCH_TIME;
    const double scale = TOUCH_SENSITIVITY * tree().keep<TouchSettings>().look_sensitivity;
    _turn(-way.x * scale, -way.y * scale);
}

void PlayerAim::frame(double seconds)
{
    const bool looks = player.controls->input_active() && !player.controls->antidrone_view;
    if (looks) {
        const Vector2 stick = tree().keep<Gamepad>().look_vector() * (Gamepad::LOOK_SPEED * seconds);
        _turn(-stick.x, -stick.y);
    }
    _slowness = 1; // of the last picture: sticks and fingers have felt it
    _touch_left = std::max(0.0, _touch_left - seconds);
    if (!looks || !tree().keep<TouchSettings>().active() || !player.is_alive())
        return;
    if (!player.controls->drone_view)
        _help_finger(seconds);
    _follow_phone(seconds);
}

void PlayerAim::_follow_phone(double seconds)
{
    const TouchSettings& touch = tree().keep<TouchSettings>();
    if (!touch.gyro_enabled)
        return;
    const Vector2 rate = tree().keep<Input>().rotation_rate();
    const auto share = [&](double turned) { // a hand is never quite still
        return std::abs(turned) > GYRO_DEADZONE ? turned * seconds * touch.gyro_sensitivity : 0;
    };
    _turn(share(rate.y), share(rate.x));
}

void PlayerAim::_help_finger(double seconds)
{
    const double strength = tree().keep<TouchSettings>().assist_strength(), scale = player.hands.look_scale();
    const double cone = radians(CONE) * scale;
    _search_left -= seconds;
    if (strength <= 0 || player.hands.active_item() != ItemKind::RIFLE)
        _target = {};
    else if (_search_left <= 0)
        _find_target(cone);
    if (!_target || !is_foe(player, *_target))
        return;
    const double angle = angle_to(player, *_target);
    if (angle > cone)
        return;
    _slowness = mix(1 - SLOWEST * strength, 1.0, angle / cone);

    const Input& input = tree().keep<Input>();
    const bool walks = input.direction(MOVE_LEFT, MOVE_RIGHT, MOVE_FORWARD, MOVE_BACK).length() > 0;
    if (_touch_left <= 0 && !walks && !input.held(SHOOT))
        return;
    const double share = std::min(1.0, PULL * strength * scale * seconds / std::max(angle, 0.0001));
    const Vector3 way = player.head.world().inverse().turned(aim_point(*_target) - player.eye());
    const double yaw = std::atan2(-way.x, -way.z), pitch = std::atan2(way.y, std::hypot(way.x, way.z));
    player.turn(static_cast<float>(yaw * share), static_cast<float>(pitch * share));
}

void PlayerAim::_find_target(double cone)
{
    _search_left = SEARCH_INTERVAL;
    _target = {};
    const Vector3 eye = player.eye();
    std::vector<std::pair<double, CapsuleBody*>> found;
    const auto consider = [&](CapsuleBody& body) {
        const float distance = eye.distance(aim_point(body));
        if (&body != &player && distance >= NEAREST && distance <= FARTHEST && is_foe(player, body))
            if (const double angle = angle_to(player, body); angle <= cone)
                found.push_back({angle, &body});
    };
    for (PlayerCharacter& other : player.all(ALL_PLAYERS))
        consider(other);
    for (Foe& enemy : player.all(FOES))
        consider(enemy);
    std::sort(found.begin(), found.end());
    for (std::size_t i = 0; i < found.size() && i < MOST_RAYS && !_target; ++i)
        if (!physics(player).ray(eye, aim_point(*found[i].second), WORLD))
            _target = *found[i].second;
}
