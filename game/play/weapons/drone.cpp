#include "game/play/weapons/drone.h"

#include "audio/sound_player_3d.h"
#include "game/core/input/actions.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/carried_light.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_powers.h"
#include "game/play/weapons/player_hands.h"
#include "input/input.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double FOLLOW_RADIUS = 15, FOLLOW_SPEED = 8;
constexpr float HOME_HEIGHT = 1.6f, HOME_DISTANCE = 1;
constexpr float NEAR_PER_HEIGHT = 0.04f, NEAR_MIN = 0.05f, NEAR_MAX = 3;
constexpr double HEAR_DISTANCE = 40, OWN_VOLUME = -16;
constexpr float SIZE = 0.5f;
constexpr Vector3 LENS{0, SIZE / 2 - 0.05f, -0.2f}; // stays before the wall that it is flown against
constexpr Color DARK{0.08, 0.08, 0.09}, REAR{1.0, 0.1, 0.05};
constexpr Color PORT{1.0, 0.08, 0.05}, STARBOARD{0.1, 1.0, 0.2};

Drone::Drone(PlayerCharacter& owner) : CapsuleBody("Drone", 0, WORLD), _owner(owner)
{
    radius = SIZE / 2;
    height = SIZE;
    snap = 0;
}

void Drone::ready()
{
    _hull = add<StaticBody>(Shape::box({SIZE, 0.15f, SIZE}, UP * (height / 2)), 0, "Rumpf");
    if (!has_display())
        return;
    _build();
    is_shown = false; // until a step finds it out: quick screens show a picture before
    if (!_owner->is_local())
        return;
    _camera = add<Camera>("Camera");
    _camera->position = LENS;
}

bool Drone::can_fly() const
{
    const PlayerStateRecord& state = _owner->state;
    return state.has_drone && state.drone_cooldown <= 0 && !state.drone_recall && _owner->is_alive();
}

void Drone::look(Vector2 by)
{
    _yaw += static_cast<float>(by.x);
    _pitch = static_cast<float>(clamp(_pitch + by.y, radians(-89), radians(60)));
}

int Drone::owner_peer() const { return _owner ? _owner->peer_id : 0; }

void Drone::toggle_follow()
{
    _follows = !_follows;
    const Vector3 away = position - _owner->position;
    _orbit_height = position.y;
    _orbit_angle = std::atan2(away.z, away.x);
}

void Drone::take_shot(const Shot& shot) { damage_drone(_owner.get(), &shot.shooter, shot.shooter.team); }

void Drone::step(double seconds)
{
    if (!_owner) {
        remove();
        return;
    }
    PlayerMotionRecord& motion = _owner->motion;
    _place_before = position;
    if (_owner->is_local()) {
        _update_view();
        if (motion.drone_deployed)
            _fly(seconds);
        else
            _follows = false;
    } else if (is_server()) {
        position = motion.drone_position;
        rotation.y = motion.drone_yaw;
    } else if (motion.drone_deployed) {
        _smoothing.add(tree().seconds(), motion.moment, {motion.drone_position, motion.drone_yaw});
    } else {
        _smoothing = {};
    }
    if (is_server())
        past.add(position);
    is_shown = motion.drone_deployed;
    _hull->layers = _owner->is_drone_active() ? DRONES : 0;
    _hull->place();
}

// --- Its owner ---------------------------------------------------------------------------------

// Whoever takes the controls looks through its camera; with something else in the hand it stays where it is.
void Drone::_update_view()
{
    PlayerControls& controls = *_owner->controls;
    const bool is_in_hand = _owner->hands.active_item() == ItemKind::DRONE;
    if (!is_in_hand)
        _slot_before = _owner->motion.active_slot;
    const bool looks = is_in_hand && _owner->motion.drone_deployed;
    if (looks == controls.drone_view)
        return;
    controls.drone_view = looks;
    if (looks && _camera)
        _camera->make_current();
    else
        controls.look_again();
}

void Drone::launch()
{
    // Below a low ceiling it starts lower.
    position = _owner->hands.before_walls(_owner->position + UP * (START_HEIGHT + height / 2)) - UP * height;
    velocity = {};
    _follows = false;
    _yaw = _owner->rotation.y;
    _pitch = _owner->head.rotation.x;
    _owner->motion.drone_deployed = true;
    _owner->motion.drone_position = position; // else the server may hear first of where the last flight ended
    play(*this, "drone_launch");
}

Vector3 Drone::_steer()
{
    const PlayerControls& controls = *_owner->controls;
    if (!controls.drone_view || !controls.input_active())
        return {};
    const Input& input = tree().keep<Input>();
    const Vector2 way = input.direction(MOVE_LEFT, MOVE_RIGHT, MOVE_FORWARD, MOVE_BACK);
    if (way != Vector2{} || input.held(JUMP) || input.held(CROUCH))
        _follows = false;
    const double speed = input.held(SPRINT) ? SPRINT_SPEED : SPEED;
    const Vector3 flat{static_cast<float>(way.x * speed), 0, static_cast<float>(way.y * speed)};
    const double climb = VERTICAL_SPEED * (input.held(JUMP) - input.held(CROUCH));
    return Transform::of({}, {0, _yaw, 0}).turned(flat) + UP * static_cast<float>(climb);
}

void Drone::_fly(double seconds)
{
    const Vector3 wish = _steer();
    if (_owner->state.drone_recall) {
        _fly_home(seconds);
    } else if (_follows) {
        _circle(seconds);
    } else {
        velocity = wish;
        move(seconds);
        position.y = std::min(position.y, MAX_HEIGHT - height / 2);
    }
    rotation.y = _yaw;
    if (_camera) {
        _camera->rotation.x = _pitch;
        _camera->nearest = clamp(centre().y * NEAR_PER_HEIGHT, NEAR_MIN, NEAR_MAX);
    }
    if (_owner->motion.drone_position != position)
        _owner->note_moment();
    _owner->motion.drone_position = position;
    _owner->motion.drone_yaw = _yaw;
}

// Through whatever is in the way: nobody should have to look for it.
void Drone::_fly_home(double seconds)
{
    _follows = false;
    const Vector3 way = _owner->position + UP * HOME_HEIGHT - centre();
    if (way.length() > HOME_DISTANCE) {
        position += normalized(way) * std::min(static_cast<float>(RETURN_SPEED * seconds), way.length());
        return;
    }
    _owner->motion.drone_deployed = false;
    play(*this, "drone_docked");
    _owner->powers.drone_docked();
    if (_owner->controls->drone_view)
        _owner->motion.active_slot = _owner->hands.slot_item(_slot_before) == ItemKind::DRONE ? 0 : _slot_before;
}

void Drone::_circle(double seconds)
{
    _orbit_angle = std::fmod(_orbit_angle + FOLLOW_SPEED / FOLLOW_RADIUS * seconds, 2 * PI);
    const Vector3 wanted{_owner->position.x + static_cast<float>(FOLLOW_RADIUS * std::cos(_orbit_angle)),
        static_cast<float>(_orbit_height),
        _owner->position.z + static_cast<float>(FOLLOW_RADIUS * std::sin(_orbit_angle))};
    const Vector3 way = wanted - position;
    const double speed = std::min(way.length() / seconds, SPRINT_SPEED);
    velocity = way.length() < 0.01f ? Vector3{} : normalized(way) * static_cast<float>(speed);
    move(seconds);
}

// --- What is seen and heard --------------------------------------------------------------------

void Drone::_build()
{
    Node3D& model = add<Node3D>("Modell");
    model.position.y = height / 2; // the body's feet are lower
    _model = model;
    const auto add_part = [](Node3D& to, Vector3 size, Vector3 place, Color color, double glow = 0) -> MeshInstance& {
        MeshInstance& part = to.add<MeshInstance>("Teil", share<Mesh>(make_box(size)));
        part.position = place;
        part.material = share<Material>();
        part.material->albedo = color;
        part.material->roughness = 0.5f;
        part.material->emission = glow > 0 ? color : BLACK;
        part.material->emission_energy = static_cast<float>(glow);
        return part;
    };
    if (const Shared<const Model> body = Model::load("objects/kameradrohne.glb"))
        model.adopt(build_model(*body));
    int number = 0;
    for (float x : {-1.f, 1.f})
        for (float z : {-1.f, 1.f}) {
            const Vector3 motor{0.18f * x, 0.01f, 0.18f * z};
            Node3D& rotor = model.add<Node3D>("Rotor");
            rotor.position = motor + UP * 0.035f;
            add_part(rotor, {0.14f, 0.004f, 0.018f}, {}, DARK);
            add_part(rotor, {0.018f, 0.004f, 0.14f}, {}, DARK);
            _rotors[number++] = rotor;
            const Color color = x < 0 ? PORT : STARBOARD;
            const Vector3 tip = motor + Vector3{0.03f * x, 0, 0.03f * z};
            add_part(model, {0.022f, 0.022f, 0.022f}, tip, color, 3);
            PointLight& light = model.add<PointLight>("Licht");
            light.position = tip;
            light.color = color;
            light.range = 1.5f;
            _lights.push_back(light);
        }
    _rear_light = add_part(model, {0.02f, 0.015f, 0.02f}, {0, 0.04f, 0.1f}, REAR, 1).material;

    SoundPlayer3D& hum = add<SoundPlayer3D>("Ton");
    hum.max_distance = HEAR_DISTANCE;
    hum.is_swift = true;
    if (_owner->is_local())
        hum.level = OWN_VOLUME;
    _hum = hum;
}

// Between two steps, not jumping with them. Both at once, else the lens looks into the body.
void Drone::_move_eyes()
{
    const Vector3 moved = position - _place_before;
    const float missing = moved.length() < 1.5f ? static_cast<float>(1 - tree().share_of_step()) : 0;
    const Vector3 behind = Transform::of({}, {0, -rotation.y, 0}).turned(moved * missing);
    _camera->position = LENS - behind;
    _model->position = UP * (height / 2) - behind;
}

void Drone::frame(double seconds)
{
    if (!_smoothing.is_empty()) {
        const RemoteSmoothing::View view = _smoothing.at(tree().seconds());
        position = view.position;
        rotation.y = view.yaw;
    }
    if (!_model || !_owner)
        return;
    if (_camera)
        _move_eyes();
    if (is_shown && !_hum->is_playing())
        _hum->play(SFX::of(*this).looping_stream("drone_fly"));
    else if (!is_shown)
        _hum->stop();
    if (!is_shown)
        return;
    for (Handle<Node3D>& rotor : _rotors)
        rotor->rotation.y += static_cast<float>(60 * seconds);
    for (Handle<PointLight>& light : _lights)
        shine_softly(*light, 0.8, 1, 0.2); // more would drown the body and dye the hair of whoever starts it
    _rear_light->emission_energy = std::fmod(tree().seconds(), 1) < 0.15 ? 2 : 0.2f;
}
