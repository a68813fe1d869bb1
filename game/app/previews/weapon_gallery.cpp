#include "game/app/previews/weapon_gallery.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/looks/figures/glow_gun.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

namespace {

constexpr const char* MODELS[] = {"gewehr_m4_schwarz", "gewehr_m4_tan", "gewehr_sniper_schwarz", "gewehr_sniper_oliv",
    "pistole_schwarz", "pistole_tan", "zubehoer_magazin", "zubehoer_visier", "zubehoer_bb_dose"};
constexpr int MODEL_COUNT = int(std::size(MODELS));

struct Glow {
    const char* name;
    Color color;
};
constexpr Glow GLOWS[] = {{"Blau", {0.15, 0.5, 1.0}}, {"Cyan", {0.1, 1.0, 0.9}}, {"Gruen", {0.2, 1.0, 0.3}},
    {"Magenta", {1.0, 0.15, 0.8}}, {"Orange", {1.0, 0.5, 0.05}}, {"Weiss", WHITE}};

constexpr float STAND_HEIGHT = 0.05f;
constexpr double SPIN = 0.5, START_YAW = 0.6, START_PITCH = 0.2, FROM_ABOVE = 1.3;

} // namespace

void WeaponGallery::ready()
{
    Environment& air = add_studio(*this,
        {.background = {0.07, 0.08, 0.11},
            .ambient = {0.5, 0.55, 0.65},
            .ambient_energy = 0.6f,
            .sun_pitch = -40,
            .sun_yaw = 30,
            .sun_energy = 1.1f});
    air.glow = 0.9f;
    DirectionalLight& fill = add<DirectionalLight>("Fülllicht");
    fill.rotation = {float(radians(-10)), float(radians(-140)), 0};
    fill.energy = 0.5f;
    fill.has_shadow = false;
    Surface disc = make_cylinder(0.8f, 0.8f, 0.01f, 48);
    disc.material = share<Material>();
    disc.material->albedo = {0.16, 0.17, 0.2};
    _floor = &add<MeshInstance>("Teller", share<Mesh>(std::move(disc)));
    _camera = &add<OrbitCamera>(Vector3{}, OrbitCamera::Reach{0.05, 10, -1.4, 1.4, 0, 0.1});
    _camera->field_of_view = 40;
    _camera->nearest = 0.01f;
    _camera->farthest = 50;
    _camera->turning = SPIN;
    _camera->drag_yaw = _camera->drag_pitch = 0.01;
    _text = &add_caption(*this, "");
    _show(0);
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        if (event.kind == InputEvent::MOUSE && event.phase == InputEvent::DOWN && _spins) {
            _spins = false; // whoever takes hold of it wants to look
            _light_up();
        }
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
    std::vector<std::string> names;
    for (const char* model : MODELS)
        for (const char* glow : {"", "_glow"})
            names.push_back(std::string("galerie_") + model + glow);
    add<PictureSeries>(
        names,
        [this](int i) {
            _spins = false;
            _glows = i % 2 == 1;
            _show(i / 2);
            if (tree().keep<CommandLine>().has("oben"))
                _camera->pitch = FROM_ABOVE;
        },
        4);
}

void WeaponGallery::frame(double)
{
    _floor->is_shown = _camera->pitch > 0; // else it would hide what one wants to see from below
}

void WeaponGallery::_show(int number)
{
    _number = (number + MODEL_COUNT) % MODEL_COUNT;
    if (_exhibit)
        _exhibit->remove();
    const std::string name = MODELS[_number];
    const Shared<const Model> model = Model::load("objects/airsoftshop/" + name + ".glb");
    if (!model) {
        _text->text(format("Modell fehlt: %s", name));
        return;
    }
    const Box3 box = model->bounds();
    _size = std::max({box.size().x, box.size().y, box.size().z});
    Node3D& exhibit = add<Node3D>("Stück");
    exhibit.position = Vector3{0, STAND_HEIGHT - box.low.y, 0} - Vector3{box.middle().x, 0, box.middle().z};
    exhibit.adopt(build_model(*model));
    _exhibit = exhibit;

    Surface lines = name.starts_with("gewehr_sniper") ? barrel_glow_lines(*model)
                                                      : glow_lines(*model, 0.76f, !name.starts_with("gewehr"));
    lines.material = share<Material>();
    lines.material->is_unshaded = true;
    lines.material->emission_energy = 3;
    _glow = exhibit.add<MeshInstance>("Leuchtstreifen", share<Mesh>(std::move(lines)));
    PointLight& shine = exhibit.add<PointLight>("Schein");
    shine.position = box.middle() + UP * (0.15f * _size);
    shine.range = _size;
    shine.energy = 0.25f;
    _shine = shine;

    _floor->scale = {_size, 1, _size};
    _camera->reach.nearest = 0.5 * _size;
    _camera->reach.farthest = 6 * _size;
    _camera->target = {0, box.size().y / 2 + STAND_HEIGHT, 0};
    _reset_view();
    _light_up();
}

void WeaponGallery::_reset_view()
{
    _camera->yaw = START_YAW;
    _camera->pitch = START_PITCH;
    _camera->distance
        = clamp(std::max(_size * 1.15, 3.8 * (_camera->target.y - STAND_HEIGHT)), 0.2, 4.0); // or a can is cut off
}

void WeaponGallery::_light_up()
{
    if (!_exhibit)
        return;
    const Color color = GLOWS[_color].color;
    auto& lines = static_cast<MeshInstance&>(*_glow);
    lines.mesh->surfaces[0].material->albedo = lines.mesh->surfaces[0].material->emission = color;
    static_cast<PointLight&>(*_shine).color = color;
    _glow->is_shown = _shine->is_shown = _glows;
    _camera->turning = _spins ? SPIN : 0;
    _text->text(format("Waffen-Galerie (Vorschau)   %d / %d: %s\n"
                       "Links/Rechts = Modell   Maus ziehen = drehen   Rad = Zoom   G = Leuchtstreifen %s   "
                       "C = Farbe (%s)   R = Auto-Drehung %s   Leertaste = Ansicht zuruecksetzen",
        _number + 1, MODEL_COUNT, MODELS[_number], _glows ? "AN" : "aus", GLOWS[_color].name, _spins ? "an" : "aus"));
}

bool WeaponGallery::_press(int key)
{
    switch (key) {
    case Keys::RIGHT:
    case Keys::D: _show(_number + 1); return true;
    case Keys::LEFT:
    case Keys::A: _show(_number - 1); return true;
    case Keys::G: _glows = !_glows; break;
    case Keys::C: _color = (_color + 1) % int(std::size(GLOWS)); break;
    case Keys::R: _spins = !_spins; break;
    case Keys::SPACE: _reset_view(); break;
    default: return false;
    }
    _light_up();
    return true;
}
