#include "game/play/weapons/anti_drone.h"

#include "audio/sound_player_3d.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/map_border.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/looks/figures/anti_drone_model.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/weapons/anti_drone_monitor.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "input/input.h"
#include "math/scalar.h"
#include "net/synchronizer.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr float HIT_DISTANCE = 1, ARRIVE_DISTANCE = 1.5f, HOME_HEIGHT = 1.4f;
constexpr double LEAST_TURN = radians(70); // a second
constexpr double ROTOR_SPEED = 160;        // radians a second
constexpr double HEAR_DISTANCE = 300, HEAR_LAUNCH_DISTANCE = 150;
constexpr Vector3 CAMERA_PLACE{0, 0.02f, -0.7f};
constexpr double CAMERA_FOLLOW = 22;

AntiDrone::Tuning AntiDrone::tuning(const Node& anywhere)
{
    const ItemType& item = ItemCatalog::of(anywhere).first_of_art("antidrohne");
    const auto or_default = [](double value, double otherwise) { return value > 0 ? value : otherwise; };
    const Tuning usual;
    return {
        .hold_seconds = or_default(item.lock_time, usual.hold_seconds),
        .cooldown = or_default(item.cooldown, usual.cooldown),
        .range = or_default(item.range, usual.range),
        .speed = or_default(item.speed_kmh / 3.6, usual.speed),
        .min_level = item.min_level,
    };
}

const Fields<AntiDrone::Flight> AntiDrone::Flight::FIELDS{
    COMPARED, {{":position", &Flight::position}, {":yaw", &Flight::yaw}, {":pitch", &Flight::pitch}}};

AntiDrone::AntiDrone(const Record& record)
    : Node3D(record.text("n"))
    , owner_peer(record.whole("by"))
    , target_peer(record.whole("tg"))
    , team(record.whole("tm"))
{
    join(ANTI_DRONES);
    sync(_flight, Flight::FIELDS, {.mode = ALWAYS}, [this](const Flight&) {
        if (is_server())
            return;
        position = _flight.position;
        rotation = {_flight.pitch, _flight.yaw, 0};
    });
}

void AntiDrone::ready()
{
    if (is_server())
        _flight.position = position;
    if (!has_display())
        return;
    _model = add<AntiDroneModel>();
    _model->take_off();
    SoundPlayer3D& hum = add<SoundPlayer3D>("Ton");
    hum.max_distance = HEAR_DISTANCE;
    hum.is_swift = true;
    hum.play(SFX::of(*this).looping_stream("antidrone_fly"));
    if (!tree().network().is_catching_up())
        play_at(*this, "antidrone_launch", position, HEAR_LAUNCH_DISTANCE);
    if (_own_player()) {
        _camera = add<Camera>("Camera");
        _camera->field_of_view = 80;
        _eyes = world() * Transform::at(CAMERA_PLACE);
    }
}

void AntiDrone::step(double seconds)
{
    if (is_server())
        _fly(seconds);
    if (PlayerCharacter* owner = _own_player())
        _update_view(*owner);
}

// --- The flight --------------------------------------------------------------------------------

Vector3 AntiDrone::home_heading(Vector3 heading, Vector3 way, double speed, double seconds)
{
    const Vector3 wanted = normalized(way);
    const double rate = std::max(LEAST_TURN, speed / std::max(way.length() / 3.0, 1.0));
    const double angle = std::acos(clamp(dot(heading, wanted), -1.f, 1.f)), most = rate * seconds;
    if (heading == Vector3{} || angle <= most)
        return wanted;
    Vector3 axis = cross(heading, wanted);
    if (axis.length() < 0.0001f) // straight back: about any axis across its way
        axis = std::abs(heading.y) < 0.9f ? cross(heading, cross(UP, heading)) : cross(heading, {1, 0, 0});
    return normalized(heading * static_cast<float>(std::cos(most))
        + cross(normalized(axis), heading) * static_cast<float>(std::sin(most)));
}

void AntiDrone::_fly(double seconds)
{
    PlayerCharacter* owner = world_of(*this).find_player(owner_peer);
    if (!owner)
        return remove();
    PlayerCharacter* target = world_of(*this).find_player(target_peer);
    if (!target || !target->is_drone_active() || target->state.drone_recall)
        _heads_home = true;
    const double speed = tuning(*this).speed;
    const float length = static_cast<float>(speed * seconds);
    const Vector3 goal = _heads_home ? owner->position + UP * HOME_HEIGHT : target->drone->centre();
    const Vector3 way = goal - position;
    if (!_heads_home && way.length() <= length + HIT_DISTANCE)
        return _hit(*owner, *target);
    if (_heads_home && way.length() <= length + ARRIVE_DISTANCE) {
        owner->interceptor.has_returned();
        return remove();
    }
    _heading = _heads_home ? home_heading(_heading, way, speed, seconds) : normalized(way);
    Vector3 next = position + _heading * length;
    // Its turn towards home may be deep. It goes below ground only to somebody who is there.
    const float lowest = std::min(goal.y, world_of(*this).ground.height_at(next.x, next.z) + HOME_HEIGHT);
    if (_heads_home && next.y < lowest) {
        next.y = lowest;
        _heading = normalized(_heading.flat());
    }
    // Only on its way out: its owner may stand a little outside, and it must find home.
    if (!_heads_home && !map_border(*this).inside_hard({next.x, next.z})) {
        _heads_home = true;
        return;
    }
    position = next;
    if (std::abs(_heading.y) < 0.99f)
        rotation = {pitch_of(_heading), yaw_of(_heading), 0};
    _flight = {position, rotation.y, rotation.x};
}

void AntiDrone::_hit(PlayerCharacter& owner, PlayerCharacter& target)
{
    _heads_home = true;
    target.recall_drone();
    if (target.team != team)
        world_of(*this).part<TeamMatch>()->record_hit(team, target.team);
    owner.play_sound("hit_marker");
}

// --- What its owner sees -----------------------------------------------------------------------

PlayerCharacter* AntiDrone::_own_player() const
{
    PlayerCharacter* player = first(LOCAL_PLAYER);
    return player && player->peer_id == owner_peer ? player : nullptr;
}

void AntiDrone::_update_view(PlayerCharacter& owner)
{
    const bool is_wanted = owner.controls->input_active() && owner.is_alive()
        && owner.hands.active_item() == ItemKind::ANTIDRONE && tree().keep<Input>().held(ALT_FIRE);
    if (is_wanted != owner.controls->antidrone_view)
        _set_view(owner, is_wanted);
}

void AntiDrone::_set_view(PlayerCharacter& owner, bool on)
{
    owner.controls->antidrone_view = on;
    if (on && _camera) {
        _camera->make_current();
        _monitor = add<AntiDroneMonitor>(*this, owner);
    } else if (_monitor) {
        _monitor->remove();
    }
    if (!on && !owner.controls->drone_view)
        owner.controls->look_again();
}

void AntiDrone::leave_world()
{
    if (PlayerCharacter* owner = _own_player(); owner && owner->controls->antidrone_view)
        _set_view(*owner, false);
}

void AntiDrone::frame(double seconds)
{
    if (_model)
        _model->turn_rotors(ROTOR_SPEED * seconds);
    if (!_camera)
        return;
    const Transform goal = world() * Transform::at(CAMERA_PLACE);
    const float share = static_cast<float>(std::min(1.0, CAMERA_FOLLOW * seconds));
    const Vector3 place = mix(_eyes.place(), goal.place(), share);
    _eyes = Transform::looking(place, place + mix(_eyes.forward(), goal.forward(), share));
    _camera->set_world(_eyes);
    _model->is_shown = !_camera->is_current(); // it would be in its own way
}
