#include "game/play/player/player_controls.h"

#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/input/gamepad.h"
#include "game/core/input/touch_settings.h"
#include "game/core/load_timer.h"
#include "game/core/sound/sound.h"
#include "game/looks/figures/face_life.h"
#include "game/play/player/player_aim.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_lamps.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_requests.h"
#include "game/play/player/player_zones.h"
#include "game/play/player/stance.h"
#include "game/play/player/usable.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "input/input.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double MOUSE_SENSITIVITY = 0.0025;
constexpr float CAMERA_SMOOTH_MAX_STEP = 1.5f;
constexpr double STAIR_EYE_SPEED = 12; // the body takes a stair in one step, the eyes in a sixth of a second
constexpr double BOB_UP = 0.025, BOB_SIDE = 0.016, BOB_FULL_SPEED = 6;
constexpr double BOB_AIM_FACTOR = 0.2, BOB_CROUCH_FACTOR = 0.6, BOB_FADE_SPEED = 5;
constexpr double HARD_LANDING = 4;

PlayerControls::PlayerControls(PlayerCharacter& player) : PlayerPart(player, "Controls"), aim(add<PlayerAim>(player)) {}

void PlayerControls::ready()
{
    _place_before = player.position;
    if (has_display()) {
        _camera = player.head.add<Camera>("Camera");
        _camera->make_current();
        tree().keep<OwnEyes>().camera = *_camera;
        LoadTimer::mark(*this, "Eigene Figur steht in der Welt");
    }
    tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
}

void PlayerControls::look_again()
{
    if (_camera)
        _camera->make_current();
}

bool PlayerControls::input_active() const { return !windows.any(); }

void PlayerControls::update(double seconds)
{
    const Input& input = tree().keep<Input>();
    _place_before = player.position;
    player.lamps.update();
    player.zones.tell_owner();
    if (!player.is_alive()) {
        player.motion.interact_held = false;
        player.movement.fall(seconds);
        if (input.pressed(JUMP) && !windows.chat && player.health.can_request_respawn())
            player.requests.to_server(&PlayerRequests::request_respawn);
        player.hands.update({}, seconds);
        return;
    }
    if (input_active() && input.pressed(INTERACT)) // also while he looks through his drone
        if (const Use use = tree().keep<Uses>().here(player); use.act)
            use.act();
    if (drone_view || antidrone_view) {
        player.motion.interact_held = false;
        player.movement.fall(seconds);
        player.hands.update({}, seconds);
        return;
    }
    player.motion.interact_held = !windows.chat && input.held(INTERACT);
    PlayerMovement::Wish wish;
    if (!windows.chat && !windows.pause) {
        wish.way = input.direction(MOVE_LEFT, MOVE_RIGHT, MOVE_FORWARD, MOVE_BACK);
        const Gamepad& pad = tree().keep<Gamepad>();
        wish.sprints = input.held(SPRINT) || pad.stick_sprint();
        wish.pace = pad.walk_factor();
        wish.jumps = input.pressed(JUMP);
    }
    wish.crouches = !windows.chat && input.held(CROUCH);
    player.movement.update(wish, seconds);
    _place_before.y += player.movement.lift();
    _lift_left += player.movement.lift();
    _update_footsteps(seconds);
    if (player.movement.is_sprinting())
        player.powers.break_cloak();

    HandWish hands;
    if (input_active())
        hands = {
            .shoots = input.held(SHOOT),
            .starts_shooting = input.pressed(SHOOT),
            .aims = input.held(ALT_FIRE),
            .starts_aiming = input.pressed(ALT_FIRE),
            .aim_pull = tree().keep<Gamepad>().trigger_amount(ALT_FIRE),
            .reloads = input.pressed(RELOAD),
        };
    player.hands.update(hands, seconds);
}

bool PlayerControls::_takes(const InputEvent& event)
{
    if (!input_active()) // who is down still looks around and takes another weapon for later
        return false;
    if (event.kind == InputEvent::MOTION) {
        if (tree().keep<TouchSettings>().active() || antidrone_view) // a finger's shadow; nobody steers that one
            return false;
        if (drone_view) {
            player.drone->look({-event.by.x * MOUSE_SENSITIVITY, -event.by.y * MOUSE_SENSITIVITY});
            return false;
        }
        const double scale = MOUSE_SENSITIVITY * player.hands.look_scale();
        player.turn(static_cast<float>(-event.by.x * scale), static_cast<float>(-event.by.y * scale));
        return false;
    }
    if (event.presses(DRONE_FOLLOW) && player.motion.drone_deployed && !player.state.drone_recall) {
        player.drone->toggle_follow();
        play(player, "ui_click");
        return true;
    }
    if (event.presses(WEAPON_NEXT) || event.presses(WEAPON_PREV)) {
        player.hands.cycle_slot(event.presses(WEAPON_NEXT) ? 1 : -1);
        return true;
    }
    if (event.kind == InputEvent::WHEEL && event.strength != 0) { // not sideways
        player.hands.cycle_slot(event.strength > 0 ? -1 : 1);
        return true;
    }
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        if (event.is_key(Keys::DIGIT_1 + slot)) {
            player.hands.select_slot(slot);
            return true;
        }
    return false;
}

// --- Eyes --------------------------------------------------------------------------------------

void PlayerControls::frame(double seconds)
{
    _move_eyes(seconds);
    if (_camera)
        _camera->field_of_view = player.hands.field_of_view();
}

void PlayerControls::_move_eyes(double seconds)
{
    // Between two steps, not jumping with them.
    const Vector3 moved = player.position - _place_before;
    Vector3 offset;
    if (moved.length() <= CAMERA_SMOOTH_MAX_STEP)
        offset = moved * static_cast<float>(tree().share_of_step() - 1);
    offset = Transform::of({}, {0, -player.rotation.y, 0}).turned(offset);
    _lift_left *= static_cast<float>(1 - approach(STAIR_EYE_SPEED, seconds));
    player.head.position = UP * (player.stance.eye_height() - _lift_left) + offset + _bob(seconds);
}

// Each footstep lifts the eyes in its middle and sways them to one side, the next to the other.
Vector3 PlayerControls::_bob(double seconds)
{
    const double speed = player.velocity.flat().length();
    double wanted = 0;
    if (player.is_on_floor() && speed >= 0.5 && player.is_alive() && !drone_view && !antidrone_view)
        wanted = clamp(speed / BOB_FULL_SPEED, 0.2, 1.0) * head_bob * (player.hands.is_aiming() ? BOB_AIM_FACTOR : 1)
            * (player.stance.is_crouching() ? BOB_CROUCH_FACTOR : 1);
    _bob_amount = move_toward(_bob_amount, wanted, BOB_FADE_SPEED * seconds);
    const double progress = clamp(_step_distance / std::max(_step_length, 0.1), 0.0, 1.0);
    const double up = std::sin(PI * progress) - 0.5, side = std::sin(PI * (progress + _step_parity));
    return Vector3{float(side * BOB_SIDE), float(up * BOB_UP), 0} * static_cast<float>(_bob_amount);
}

void PlayerControls::_update_footsteps(double seconds)
{
    const bool has_landed = !std::exchange(_was_on_floor, player.is_on_floor()) && player.is_on_floor();
    if (has_landed && player.movement.landing_speed() > HARD_LANDING)
        play(player, "land");
    const double speed = player.velocity.flat().length();
    if (!player.is_on_floor() || speed < 0.5)
        return;
    _step_distance += speed * seconds;
    _step_length = PlayerMovement::step_length(player.movement.speed());
    if (_step_distance < _step_length)
        return;
    _step_distance = 0;
    _step_parity = 1 - _step_parity;
    play(player, world_of(*this).ground.footstep_at(player.position));
}
