#include "game/app/previews/ramp_preview.h"

#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/picture_series.h"
#include "game/maps/city/garage_works.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

namespace {

constexpr float WIDTH = 6.4f, OPEN = 9.8f, SIDE = WIDTH / 2 + GaragePlan::WALL;

} // namespace

const RampPreview::View RampPreview::VIEWS[] = {{"tg_vorn", 0, 8, 14, {0, 1.5f, -2}},
    {"tg_schraeg", 35, 14, 20, {0, 1, -4}}, {"tg_seite", 90, 8, 24, {0, 0, -6}}, {"tg_oben", 20, 70, 26, {0, 0, -6}},
    {"tg_eingang", 0, 4, 7, {0, 1.6f, 0}}, {"tg_hinten", 160, 25, 22, {0, 1, -8}}}; // keys 1 to 6

void RampPreview::ready()
{
    Environment& air = add<Environment>();
    air.background = Environment::COLOR;
    air.background_color = {0.62, 0.72, 0.84};
    air.ambient = {0.85, 0.88, 0.92};
    air.ambient_energy = 0.7f;
    DirectionalLight& sun = add<DirectionalLight>("Sonne");
    sun.rotation = {float(radians(-50)), float(radians(150)), 0};
    GarageWorks works(*this);
    _build_ground();
    build_garage_ramp(works, {{0, 0}, {0, -1}, WIDTH, OPEN});
    works.place();

    _camera = &add<OrbitCamera>(Vector3{}, OrbitCamera::Reach{2, 1000, radians(-20), radians(85), 1.5});
    _camera->field_of_view = 55;
    _camera->drag_yaw = _camera->drag_pitch = radians(0.3);
    _show(VIEWS[1]);
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        const int view = event.code - Keys::DIGIT_1;
        if (event.kind != InputEvent::KEY || event.phase != InputEvent::DOWN || view < 0
            || view >= int(std::size(VIEWS)))
            return false;
        _show(VIEWS[view]);
        return true;
    });
    add<PictureSeries>(
        PictureSeries::names(VIEWS), [this](int i) { _show(VIEWS[i]); }, 3);
    add<Layer>(0)
        .add<Label>()
        .pin({0, 0}, 12, 8)
        .outline(3)
        .text("Einfahrt TG mit Vorbau (Vorschau)   1 vorn  2 schraeg  3 Seite  4 oben  5 Eingang  6 hinten   Maus "
              "ziehen = "
              "drehen, Rad = Abstand");
}

void RampPreview::_build_ground()
{
    const auto add_box = [this](Vector3 middle, Vector3 size, Color color) {
        MeshInstance& box = add<MeshInstance>("Quader", share<Mesh>(make_box(size)));
        box.position = middle;
        box.material = share<Material>();
        box.material->albedo = color;
        box.material->roughness = 0.95f;
    };
    const auto lay = [&](float west, float east, float north, float south, Color color, float top = 0) {
        add_box({(west + east) / 2, top - 0.15f, (north + south) / 2}, {east - west, 0.3f, south - north}, color);
    };
    constexpr Color GRASS{0.42, 0.48, 0.38}, ROAD{0.3, 0.3, 0.32}, HOUSE{0.8, 0.78, 0.72};
    lay(-SIDE - 8, -SIDE, -10, 12, GRASS);
    lay(SIDE, SIDE + 8, -10, 12, GRASS);
    lay(-SIDE, SIDE, -30, -OPEN, GRASS);
    lay(-SIDE - 8, SIDE + 8, 0, 8, ROAD, 0.01f);               // the approach, over the grass
    add_box({-SIDE - 6, 4.5f, -OPEN - 2}, {10, 9, 18}, HOUSE); // where no view looks through it
}

void RampPreview::_show(const View& view)
{
    _camera->target = view.target;
    _camera->yaw = radians(view.yaw);
    _camera->pitch = radians(view.pitch);
    _camera->distance = view.distance;
}
