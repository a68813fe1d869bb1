#include "game/maps/dungeon/dungeon_door.h"

#include "base/text.h"
#include "game/core/sound/sound.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "game/maps/dungeon/moving_leaves.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <cmath>

namespace {

constexpr float LEAF_WIDTH = 4.55f, LEAF_HALF = 2.225f; // they overlap in the middle
constexpr Paint STEEL = DungeonKit::STEEL, DARK_STEEL = DungeonKit::DARK_STEEL;
constexpr Color RED{1.0, 0.1, 0.05}, GREEN{0.1, 1.0, 0.25}, BLUE{0.15, 0.45, 1.0};
constexpr float IDLE_ENERGY = 0.9f, FLASH_ENERGY = 7;
constexpr double FLASH_RATE = 2.4;

struct Sounds {
    const char* announcement;
    double warning, start;
};
constexpr Sounds OPENING{"tor_ansage_auf", 5.0, DungeonDoor::OPENING_DELAY};
constexpr Sounds CLOSING{"tor_ansage_zu", 3.8, DungeonDoor::CLOSING_DELAY};

} // namespace

DungeonDoor::DungeonDoor(const DungeonPath& path, int number, const std::string& room, double arc)
    : Node3D("Schutztuer_" + room)
    , number(number)
    , arc(arc)
    , _leaves(add<MovingLeaves>("Tor", LEAF_HALF, LEAF_WIDTH, TRAVEL_TIME))
{
    position = path.arc_point(arc);
    Vector3 side = path.side_at(arc);
    rotation.y = std::atan2(-side.z, side.x); // x runs to the left, z along the way
}

bool DungeonDoor::is_before(Vector3 point) const { return to_local(point).z < 0; }

void DungeonDoor::ready()
{
    _build_frame();
    _build_leaf(_leaves.left(), -1);
    _build_leaf(_leaves.right(), 1);
    _leaves.set_bodies(_leaves.left().find<StaticBody>(), _leaves.right().find<StaticBody>());
    _leaves.arrived.connect(*this, [this] { _show_status(progress()); });
    _show_status(progress());
}

void DungeonDoor::_build_frame()
{
    DungeonKit kit(*this);
    for (float side : {-1.0f, 1.0f})
        kit.box({0.9f, 5.2f, 1.4f}, {side * 4.75f, 2.5f, 0}, DungeonKit::WALL, DungeonKit::SOLID);
    kit.box({10, 0.9f, 1.4f}, {0, 4.65f, 0}, DungeonKit::WALL, DungeonKit::SOLID);
    for (float face : {-1.0f, 1.0f}) {
        for (float side : {-1.0f, 1.0f})
            kit.hazard({side * 4.75f, 2.4f, face * 0.73f}, {0.8f, 4.2f, 0.04f});
        kit.hazard({0, 4.1f, face * 0.74f}, {8.4f, 0.14f, 0.04f});
        kit.hazard({0, 0.012f, face * 1.4f}, {8.2f, 0.02f, 0.5f}, 0.4f);
        float yaw = face < 0 ? static_cast<float>(PI) : 0;
        kit.label(format("SCHUTZTÜR %d", number), {0, 4.75f, face * 0.74f}, yaw, 0.34f);
        _status[face > 0] = kit.label("", {0, 4.35f, face * 0.74f}, yaw, 0.22f, RED, false);
    }
    for (int i : {0, 1})
        _lights[i] = kit.light({i ? 3.0f : -3.0f, 3.9f, 0}, RED, IDLE_ENERGY, 20, 0.9f);
    kit.place();
    if (!has_display())
        return;
    Surface boxes;
    for (float side : {-3.0f, 3.0f})
        for (float face : {-0.78f, 0.78f})
            boxes.add(make_box({0.5f, 0.28f, 0.2f}), Transform::at({side, 4.35f, face}));
    MeshInstance& beacon = add<MeshInstance>("Leuchten", share<Mesh>(std::move(boxes)));
    beacon.shadow = Visual::NONE;
    beacon.material = _beacon = share<Material>();
    _beacon->is_unshaded = true;
}

void DungeonDoor::_build_leaf(Node3D& leaf, float side)
{
    DungeonKit kit(leaf);
    kit.box({LEAF_WIDTH, 4.2f, 0.6f}, {0, 2.1f, 0}, STEEL, DungeonKit::SOLID);
    for (int i = 0; i < 4; ++i) { // bolts, right through
        const Vector3 middle{-side * 1.375f, 0.7f + 0.9f * static_cast<float>(i), 0};
        kit.pipe(middle - Vector3{0, 0, 0.37f}, middle + Vector3{0, 0, 0.37f}, 0.09f, DARK_STEEL);
    }
    for (float face : {-1.0f, 1.0f}) {
        for (float height : {0.9f, 2.1f, 3.3f})
            kit.box({4.05f, 0.18f, 0.1f}, {0, height, face * 0.34f}, DARK_STEEL);
        kit.hazard({-side * 1.975f, 2.1f, face * 0.32f}, {0.5f, 3.8f, 0.05f});
        kit.hazard({0, 0.3f, face * 0.31f}, {3.85f, 0.4f, 0.05f}); // behind the upright one
    }
    kit.place();
}

// Moving

void DungeonDoor::set_open(bool is_open)
{
    if (is_open == _is_open)
        return;
    _is_open = is_open;
    _leaves.move(is_open, is_open ? OPENING_DELAY : CLOSING_DELAY);
    _announce(++_change);
    _show_status(0.5); // it says at once what it will do
}

void DungeonDoor::put(bool is_open)
{
    _is_open = is_open;
    ++_change;
    _leaves.put(is_open);
    _show_status(progress());
}

double DungeonDoor::progress() const { return _leaves.progress(); }

void DungeonDoor::stop_at(double share, bool is_opening, bool flashes)
{
    put(is_opening);
    _leaves.put(share);
    _show_status(share);
    if (flashes)
        _flash(true);
}

void DungeonDoor::_announce(int change)
{
    const Sounds& sounds = _is_open ? OPENING : CLOSING;
    auto say = [this](const char* id, double distance, double level) {
        play_at(*this, id, position + UP * 2, distance, level);
    };
    say(sounds.announcement, 160, 8);
    auto later = [&](double seconds, const char* id, double distance = 110, double level = 6) {
        call_after(seconds, [this, say, id, distance, level, change] {
            if (change == _change)
                say(id, distance, level);
        });
    };
    double travel = TRAVEL_TIME * std::abs((_is_open ? 1 : 0) - _leaves.progress());
    later(sounds.warning, "tor_warnung", 120, 4);
    later(sounds.start - 0.3, "tor_rumpeln");
    later(sounds.start + travel - 0.2, "tor_klonk");
}

// Looks

void DungeonDoor::_show_status(double progress)
{
    struct Status {
        const char* text;
        Color lamps, letters;
    };
    const Status status = progress >= 0.999 ? Status{"OFFEN", GREEN, {0.4, 1.0, 0.5}}
        : progress <= 0.001 && !_is_open
        ? Status{"VERRIEGELT", RED, {1.0, 0.35, 0.25}}
        : Status{_is_open ? "ÖFFNET..." : "SCHLIESST...", {1.0, 0.55, 0.05}, {1.0, 0.7, 0.2}};
    for (Label3D* label : _status)
        if (label) {
            label->text = status.text;
            label->color = status.letters;
        }
    for (PointLight* light : _lights)
        if (light) {
            light->color = status.lamps;
            light->energy = IDLE_ENERGY;
        }
    if (_beacon) {
        _beacon->albedo = _beacon->emission = status.lamps;
        _beacon->emission_energy = 3;
    }
}

void DungeonDoor::frame(double)
{
    if (!_lights[0] || !_leaves.is_moving())
        return;
    if (_leaves.has_started())
        _show_status(progress());
    double time = tree().seconds() * FLASH_RATE;
    _flash(time - std::floor(time) < 0.5);
}

void DungeonDoor::_flash(bool is_lit)
{
    if (!_lights[0])
        return;
    const Color color = _is_open ? BLUE : RED;
    for (PointLight* light : _lights) {
        light->color = color;
        light->energy = is_lit ? FLASH_ENERGY : 0;
    }
    _beacon->albedo = is_lit ? color : color.darkened(0.88);
    _beacon->emission = color;
    _beacon->emission_energy = is_lit ? 4.5f : 0.3f;
}
