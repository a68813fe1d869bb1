#include "game/app/previews/anti_drone_preview.h"

#include "base/text.h"
#include "game/app/previews/lookout.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/layers.h"
#include "game/looks/figures/anti_drone_model.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "gui/painter.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "render/mesh_instance.h"
#include "render/static_batch.h"
#include "scene/tree.h"
#include "system/main_loop.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double HOLD_SECONDS = 15, COOLDOWN = 8, SPEED = 100 / 3.6, HIT_TIME = 1.5;
constexpr double ROTORS_READY = 6, ROTORS_FLYING = 140; // radians a second
constexpr double WIDE_VIEW = 75, NARROW_VIEW = 28, ZOOM_SPEED = 12;
constexpr Vector3 EYE{0, 1.6f, 0}, HELD{0.22f, -0.2f, -0.42f}, AIMED{0.04f, -0.17f, -0.36f}, SEAT{0, 0.103f, -0.12f};

struct House {
    Vector3 middle, size;
};
constexpr House HOUSES[] = {{{-30, 6, -80}, {20, 12, 14}}, {{35, 5, -120}, {24, 10, 16}}, {{0, 4, -55}, {10, 8, 10}}};
struct Orbit {
    Vector3 centre;
    float radius, speed;
};
constexpr Orbit ORBITS[] = {{{-14, 8, -60}, 6, 0.35f}, {{10, 12, -85}, 9, -0.28f}, {{26, 5, -48}, 5, 0.5f}};

} // namespace

class AntiDronePreview::Overlay : public Kind<Overlay> {
public:
    explicit Overlay(const AntiDronePreview& scene) : _scene(scene) {}
    void draw(Painter& painter) override { _scene._draw(painter, rect().size()); }

private:
    const AntiDronePreview& _scene;
};

void AntiDronePreview::ready()
{
    add_studio(*this,
        {.background = {0.62, 0.72, 0.82},
            .ambient = {0.85, 0.88, 0.92},
            .sun_pitch = -50,
            .sun_yaw = 35,
            .sun_energy = 0.9f});
    _build_field();
    for (const Orbit& orbit : ORBITS) {
        AntiDroneModel& model = add<AntiDroneModel>();
        model.scale = {3, 3, 3};
        _targets.push_back({&model, orbit.centre, orbit.radius, orbit.speed});
    }
    _eye = &add<Lookout>(EYE);
    _device = &_eye->add<Node3D>("Geraet");
    if (const Shared<const Model> model = Model::load("objects/anti_drohnen_geraet.glb"))
        _device->adopt(build_model(*model));
    _seat_drone();
    _eye->pressed.connect(*this, [this](int button) {
        if (button == Lookout::LEFT && _candidate >= 0 && _lock.held >= HOLD_SECONDS)
            _launch(_candidate);
    });
    add<Layer>(-1).add<Overlay>(*this).fill();
    _info = &add_caption(*this, "");
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
    if (!PictureSeries::folder(*this).empty())
        _take_pictures();
}

void AntiDronePreview::_build_field()
{
    StaticBatch batch(has_display());
    auto ground = share<Material>(), plaster = share<Material>();
    ground->roughness = plaster->roughness = 0.95f;
    ground->order = 1;
    batch.add_box({600, 1, 600}, Transform::at({0, -0.5f, 0}), {ground, {0.42, 0.5, 0.36}}, StaticBatch::SOLID);
    for (const House& house : HOUSES)
        batch.add_box(house.size, Transform::at(house.middle), {plaster, {0.78, 0.76, 0.7}}, StaticBatch::SOLID);
    batch.place_in(*this);
    add<StaticBody>(Shape(batch.solid()), WORLD, "Feld");
}

void AntiDronePreview::_seat_drone()
{
    if (_drone)
        _drone->remove();
    _drone = &_device->add<AntiDroneModel>();
    _drone->position = SEAT;
    _flight = IDLE;
}

bool AntiDronePreview::_press(int key)
{
    if (key == Keys::F)
        _lock.held = std::max(_lock.held, HOLD_SECONDS - 0.2);
    else if (key == Keys::L)
        _launch(0);
    else
        return false;
    return true;
}

void AntiDronePreview::_launch(int target)
{
    if (_flight != IDLE || _cooldown > 0)
        return;
    const Transform seat = _drone->world();
    _drone->remove();
    _drone = &add<AntiDroneModel>();
    _drone->set_world(seat);
    _drone->take_off({.size = 1, .light_range = 10, .light_energy = 4, .glow = 0.6f, .glows_through_walls = true});
    _flight = OUT;
    _hunted = target;
    _cooldown = COOLDOWN;
    _lock = {};
    _candidate = -1;
}

void AntiDronePreview::frame(double seconds)
{
    _cooldown = std::max(_cooldown - seconds, 0.0);
    _hit_left = std::max(_hit_left - seconds, 0.0);
    if (!_stands_still)
        _time += seconds;
    _follow_orbits();
    _zoom(seconds);
    _hold_lock(seconds);
    _fly(seconds);
    _drone->turn_rotors((_flight != IDLE ? ROTORS_FLYING : _zoomed > 0.05 ? ROTORS_READY : 0) * seconds);
    _info->text("Anti-Drohnen-Drohne (Vorschau)   Klick = Maus fangen, Esc frei   Rechte Taste = Anlegen/Zoom   "
                "Linke Taste = Start (bei rot)   F = Haltezeit ueberspringen   L = Start erzwingen\n"
        + _state());
}

void AntiDronePreview::_follow_orbits()
{
    for (const Target& target : _targets) {
        const auto angle = float(_time * target.speed);
        const Vector3 ahead{-std::sin(angle), 0, 0.5f * std::cos(angle)};
        target.model->position = target.centre + Vector3{std::cos(angle), 0, 0.5f * std::sin(angle)} * target.radius;
        target.model->rotation.y = yaw_of(target.speed < 0 ? -ahead : ahead);
    }
}

void AntiDronePreview::_zoom(double seconds)
{
    const bool is_wanted = _is_zoom_forced || (_flight == IDLE && _eye->is_held(Lookout::RIGHT));
    _zoomed = move_toward(_zoomed, is_wanted ? 1.0 : 0.0, ZOOM_SPEED * seconds);
    const auto share = float(smooth_step(0, 1, _zoomed));
    _eye->field_of_view = mix(float(WIDE_VIEW), float(NARROW_VIEW), share);
    _device->position = HELD + (AIMED - HELD) * share;
    _device->rotation = {float(radians(mix(2.5, 3.0, double(share)))), float(radians(1.5 * (1 - share))), 0};
    _device->is_shown = _zoomed < 0.3;
}

void AntiDronePreview::_hold_lock(double seconds)
{
    _seen.clear();
    if (_zoomed < 0.5 || _flight != IDLE) {
        _lock = {};
        _candidate = -1;
        return;
    }
    const Vector2 picture{1600, 900}; // any: only shares of it count
    std::vector<Vector2> points;
    for (int i = 0; i < int(_targets.size()); ++i) {
        const Vector3 place = _targets[i].model->position;
        if (_eye->is_behind(place) || physics(*this).ray(_eye->world_position(), place, WORLD))
            continue;
        _seen.push_back(i);
        points.push_back(_eye->project(place, picture));
    }
    const int best = AntiDroneSight::nearest_to_middle(points, picture), target = best < 0 ? -1 : _seen[best];
    if (target != _candidate)
        _lock = {};
    else if (target >= 0)
        _lock.hold(seconds, HOLD_SECONDS);
    _candidate = target;
}

void AntiDronePreview::_fly(double seconds)
{
    if (_flight == IDLE)
        return;
    const Vector3 goal = _flight == OUT ? _targets[_hunted].model->position : _device->to_world(SEAT);
    const auto step = float(SPEED * seconds);
    const Vector3 way = goal - _drone->position;
    if (_flight == OUT && way.length() <= step + 0.4f) {
        _flight = BACK;
        _hit_left = HIT_TIME;
    } else if (_flight == BACK && way.length() <= step + 0.02f) {
        _seat_drone();
    } else {
        _drone->look_at(goal);
        _drone->position += normalized(way) * step;
    }
}

std::string AntiDronePreview::_state() const
{
    std::string state = "Bereit";
    if (_cooldown > 0)
        state = format("Abklingzeit %.0f s (Vorschau; im Spiel 1 Stunde)", _cooldown);
    else if (_candidate >= 0 && _lock.held >= HOLD_SECONDS)
        state = "ZIEL FIXIERT - linke Taste startet";
    else if (_candidate >= 0)
        state = format("Aufschalten %.0f / %.0f s", _lock.held, HOLD_SECONDS);
    return state + (_hit_left > 0 ? "    TREFFER!" : "");
}

void AntiDronePreview::_draw(Painter& painter, Vector2 picture) const
{
    if (_zoomed < 0.5)
        return;
    for (int i : _seen) {
        const Vector3 place = _targets[i].model->position;
        const Vector2 at = _eye->project(place, picture);
        if (i == _candidate)
            AntiDroneSight::draw_locked(painter, at, picture, _lock, HOLD_SECONDS, _eye->position.distance(place));
        else
            AntiDroneSight::draw_found(painter, at, picture, tree().seconds(), i);
    }
    AntiDroneSight::draw_cross(painter, picture);
    const Vector2 margin = picture * AntiDroneSight::EDGE_MARGIN;
    painter.frame({margin.x, margin.y, picture.x - 2 * margin.x, picture.y - 2 * margin.y}, WHITE.alpha(0.12), 1);
}

Task<> AntiDronePreview::_take_pictures()
{
    const auto save = [this](const char* name) { PictureSeries::save(*this, std::string("anti_drohne_") + name); };
    const auto aim = [this](int target, double held) { // the sight is on it by the next frame
        _eye->face(_targets[target].model->position);
        _candidate = target;
        _lock.held = held;
    };
    _stands_still = true;
    co_await after_frames(2);
    _eye->face((_targets[0].model->position + _targets[1].model->position) * 0.5f);
    co_await after_frames(3);
    save("halten");
    co_await after_frames(1);
    _is_zoom_forced = true;
    co_await after_frames(10);
    save("zoom_orange");
    co_await after_frames(1);
    aim(0, 5);
    co_await after_frames(3);
    save("zoom_gelb");
    co_await after_frames(1);
    aim(0, 16);
    co_await after_frames(3);
    save("zoom_rot");
    co_await after_frames(1);
    _targets[2].centre = {0, 4, -95}; // behind the small house
    _targets[2].radius = 0;
    _eye->face(_targets[2].centre);
    co_await after_frames(3);
    save("verdeckt");
    co_await after_frames(1);
    aim(0, 16);
    co_await after_frames(2);
    _launch(0);
    _is_zoom_forced = false;
    co_await after_frames(8);
    save("start");
    co_await after_frames(1);
    Camera& beside = add<Camera>("Seitenblick");
    beside.position = _drone->position + Vector3{1.2f, 0.3f, 0.6f};
    beside.look_at(_drone->position);
    beside.make_current();
    _stands_still = true;
    save("start_seitlich");
    co_await after_frames(1);
    MainLoop::quit(tree());
}
