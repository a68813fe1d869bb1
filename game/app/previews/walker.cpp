#include "game/app/previews/walker.h"

#include "base/text.h"
#include "game/core/layers.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/light.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

constexpr double JUMPING = 4.4, FALLING = 12; // m/s, m/s²
constexpr float EYES = 1.62f;
constexpr double MOUSE = 0.0025, STEEPEST = 1.5; // radians

} // namespace

Walker::Walker(const Manner& manner)
    : CapsuleBody("Spieler", 0, WORLD)
    , _manner(manner)
    , _camera(add<Camera>())
    , _lamp(_camera.add<SpotLight>("Lampe"))
{
    snap = 0.4f; // down stairs
    _camera.position.y = EYES;
    _camera.farthest = manner.farthest;
    _lamp.energy = 3;
    _lamp.range = 22;
    _lamp.angle = float(radians(28));
    _lamp.is_shown = false;
}

void Walker::ready()
{
    _camera.make_current();
    tree().keep<Display>().rounds_before_shot = _manner.rounds_before_shot;
    _text = &add<Layer>(0).add<Label>().wrap().down(Align::START).fill({14, 10, 14, 0}).outline(6);
    tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
}

void Walker::read_switches()
{
    if (std::exchange(_has_read, true))
        return;
    const CommandLine& line = tree().keep<CommandLine>();
    if (line.has("lampe"))
        _lamp.is_shown = true;
    if (!line.has("cam"))
        return;
    Vector3 place;
    float yaw = 0, pitch = 0;
    if (std::sscanf(line.text("cam").c_str(), "%f,%f,%f,%f,%f", &place.x, &place.y, &place.z, &yaw, &pitch) < 5)
        return warn("--cam=%s: x,y,z,Gier,Neigung werden gebraucht.", line.text("cam"));
    put(place, radians(yaw), radians(pitch));
    fly(_manner.is_ghost, false);
}

void Walker::put(Vector3 feet)
{
    position = feet;
    velocity = {};
}

void Walker::put(Vector3 feet, double yaw, double pitch)
{
    put(feet);
    _look(yaw, pitch);
}

void Walker::_look(double yaw, double pitch)
{
    rotation.y = float(yaw);
    _pitch = clamp(pitch, -STEEPEST, STEEPEST);
    _camera.rotation.x = float(_pitch);
}

void Walker::face(Vector3 direction, double pitch) { put(position, std::atan2(-direction.x, -direction.z), pitch); }

void Walker::fly(bool on, bool through_walls)
{
    _flies = on;
    mask = through_walls ? 0 : WORLD;
}

bool Walker::_takes(const InputEvent& event)
{
    Input& input = tree().keep<Input>();
    if (event.kind == InputEvent::MOUSE && event.phase == InputEvent::DOWN) {
        input.capture_mouse(true);
        return true;
    }
    if (event.kind == InputEvent::MOTION && input.is_mouse_captured()) {
        _look(rotation.y - MOUSE * event.by.x, _pitch - MOUSE * event.by.y);
        return true;
    }
    if (event.kind != InputEvent::KEY || event.repeat)
        return false;
    std::erase(_held, event.code);
    if (event.phase != InputEvent::DOWN)
        return false;
    _held.push_back(event.code);
    if (event.code == Keys::ESCAPE)
        input.capture_mouse(false);
    else if (event.code == Keys::G)
        fly(!_flies, !_flies && _manner.is_ghost);
    else if (event.code == Keys::L)
        _lamp.is_shown = !_lamp.is_shown;
    else if (const auto key
             = std::find_if(_keys.begin(), _keys.end(), [&](const Key& k) { return k.key == event.code; });
             key != _keys.end())
        key->call();
    else
        return false;
    return true;
}

bool Walker::_holds(int key) const { return std::find(_held.begin(), _held.end(), key) != _held.end(); }

void Walker::step(double seconds)
{
    const Vector3 wish{float(_holds(Keys::D) - _holds(Keys::A)), 0, float(_holds(Keys::S) - _holds(Keys::W))};
    if (_flies) {
        const bool sprints = _holds(Keys::SHIFT) && _manner.flying_sprint > 0;
        const float speed = float(sprints ? _manner.flying_sprint : _manner.flying_speed);
        const Transform eyes = Transform::of({}, {_camera.rotation.x, rotation.y, 0}, {1, 1, 1});
        velocity = (eyes * wish + UP * float(_holds(Keys::E) - _holds(Keys::Q))) * speed;
        return _go(seconds);
    }
    const Vector3 way = Transform::of({}, {0, rotation.y, 0}, {1, 1, 1}) * normalized(wish)
        * float(_holds(Keys::SHIFT) ? _manner.sprinting : _manner.walking);
    velocity.x = way.x;
    velocity.y -= float(FALLING * seconds);
    velocity.z = way.z;
    if (is_on_floor() && _holds(Keys::SPACE))
        velocity.y = JUMPING;
    _go(seconds);
}

void Walker::_go(double seconds)
{
    move(seconds);
    if (const float widest = float(_manner.widest); widest > 0) {
        position.x = clamp(position.x, -widest, widest);
        position.z = clamp(position.z, -widest, widest);
    }
}

void Walker::frame(double)
{
    if (!_text || title.empty())
        return;
    const std::string place = shows == PLACE ? format("   x %.1f  y %.1f  z %.1f", position.x, position.y, position.z)
        : shows == FLAT_PLACE                ? format("   x %.1f  z %.1f", position.x, position.z)
                                             : "";
    _text->text(title + place + (_flies ? "   (Flug)" : "") + "\n" + help);
}
