#include "game/maps/seasonal/xmas_trees.h"

#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/looks/effects/bulbs.h"
#include "game/looks/effects/christmas_lights.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/terrain.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

struct Size {
    float height;
    const char* model;
    float model_height;
    float near; // metres up to which its bulbs have halos, and light what is around it
    float halo; // metres across
};
constexpr Size SIZES[] = {
    {2.5f, "christbaum", 3.4f, 24, 0.13f},
    {3.5f, "christbaum", 3.4f, 28, 0.16f},
    {5, "christbaum", 3.4f, 34, 0.2f},
    {9, "deko_9", 9, 50, 0.26f},
    {15, "deko_15", 15, 75, 0.36f},
};
constexpr Color WARM{1, 0.74, 0.4};
constexpr float SEEN = 220; // metres

} // namespace

XmasTrees::XmasTrees(Bulbs& bulbs) : Node3D("XmasTrees"), _bulbs(bulbs)
{
    for (Shared<Material>& group : _flames) {
        group = share<Material>();
        group->emission = WARM;
    }
    _star->emission = WARM;
    _star->albedo = {0.86, 0.66, 0.28};
    _shafts->albedo = {0.93, 0.9, 0.8};
    _shafts->emission = {0.9, 0.78, 0.55};
}

void XmasTrees::update(bool is_lit, double night, bool twinkles)
{
    if (!std::exchange(_is_read, true))
        _read();
    _glow = is_lit ? static_cast<float>(night) : 0;
    _is_lit = is_lit;
    _twinkles = twinkles;
    for (const Shared<Material>& group : _flames)
        group->albedo = is_lit ? Color{0.9, 0.8, 0.55} : Color{0.35, 0.33, 0.28};
    _star->emission_energy = is_lit ? 1.2f : 0;
    _shafts->emission_energy = 0.35f * static_cast<float>(night);
    if (_far_twigs)
        _far_twigs->emission_energy = 0.1f * _glow;
}

void XmasTrees::frame(double seconds)
{
    if (!_waiting.empty()) { // one at a time, or the picture would stop
        const Spot next = _waiting.back();
        _waiting.pop_back();
        _add_tree(next);
    }
    if (_is_lit && _twinkles)
        _time += seconds;
    for (int i = 0; i < ChristmasLights::GROUPS; ++i)
        _flames[i]->emission_energy
            = !_is_lit ? 0 : static_cast<float>(2.6 * (_twinkles ? ChristmasLights::level(i, _time) : 1));
}

void XmasTrees::_read()
{
    for (int i = 0; i < 3; ++i) {
        PointLight& lamp = add<PointLight>("Licht");
        lamp.color = WARM;
        lamp.has_highlights = false;
        _lamps.push_back(&lamp);
    }
    call_every(0.25, [this] { _place_lamps(); });
    const std::string file = content_path("data/xmas_trees.json");
    const Record data = read_json(file);
    if (data.is_empty())
        warn("Weihnachtsbaeume: %s fehlt oder ist kein gueltiges JSON.", file);
    for (const Value& entry : data.array("trees")) {
        const Array row = entry.array();
        if (row.size() < 4)
            continue;
        const Vector2 place{row[0].number(), row[1].number()};
        const int size = clamp(row[2].whole(), 0, 4);
        const double ground = GROUND_Y + terrain(*this).height_at(place);
        _trees.push_back(
            {lifted(place, ground), SIZES[size].height, size, static_cast<float>(radians(row[3].number()))});
    }
    const Camera* camera = current_camera(tree());
    const Vector3 eye = camera ? camera->world_position() : Vector3{};
    _waiting = _trees;
    std::sort(_waiting.begin(), _waiting.end(),
        [eye](const Spot& a, const Spot& b) { return a.foot.distance(eye) > b.foot.distance(eye); });
}

void XmasTrees::_add_tree(const Spot& spot)
{
    const Size& size = SIZES[spot.size];
    const std::string file = std::string("objects/Weihnachten/") + size.model + ".glb";
    const auto model = Model::load(file);
    if (!model) {
        warn("Weihnachtsbaeume: %s fehlt.", file);
        std::erase_if(
            _waiting, [&size](const Spot& other) { return std::string_view(SIZES[other.size].model) == size.model; });
        return;
    }
    const bool is_weak = tree().keep<GraphicsSettings>().is_weak_device();
    const float reach = SEEN * (is_weak ? 0.6f : 1), near = size.near * (is_weak ? 0.7f : 1);
    const float scale = size.height / size.model_height;
    Node3D& root = add<Node3D>("Baum");
    root.set_local(Transform::of(spot.foot, {0, spot.yaw, 0}, {scale, scale, scale}));
    std::vector<Garland::Bulb> bulbs;
    for (const Model::Part& part : model->parts) {
        const Transform place = model->place_of(part);
        if (part.name.starts_with("Licht_"))
            bulbs.push_back({place.place(), size.halo});
        if (!part.mesh)
            continue;
        MeshInstance& node = root.add<MeshInstance>(part.name, part.mesh);
        node.set_local(place);
        node.to = reach;
        if (part.name.starts_with("Birnen_"))
            node.material = _flames[clamp(part.name.back() - '0', 0, 3)];
        else if (part.name == "Stern")
            node.material = _star;
        else if (part.name == "Schaefte")
            node.material = _shafts;
        else if (part.name == "Zweige") {
            MeshInstance& close = root.add<MeshInstance>(part.name, part.mesh);
            close.set_local(place);
            close.to = node.from = near;
            for (const Surface& surface : part.mesh->surfaces) {
                const bool is_twig = surface.material && surface.material->is_leaf;
                if (is_twig && !_twigs) {
                    _twigs = share<Material>(*surface.material);
                    _twigs->hook = &OPEN_AIR;
                    _far_twigs = share<Material>(*_twigs);
                    _far_twigs->emission_picture = _twigs->picture; // in place of its candles' light
                    _far_twigs->emission = {1, 0.85, 0.55};
                }
                close.materials.push_back(is_twig ? _twigs : nullptr);
                node.materials.push_back(is_twig ? _far_twigs : nullptr);
            }
        }
    }
    root.add<Garland>(_bulbs, Garland::Reach{reach, near}).hang(bulbs);
}

void XmasTrees::_place_lamps()
{
    const Camera* camera = current_camera(tree());
    const Vector3 eye = camera ? camera->world_position() : Vector3{};
    const float reach = tree().keep<GraphicsSettings>().is_weak_device() ? 0.7f : 1;
    std::vector<const Spot*> near;
    for (Spot& spot : _trees) {
        constexpr float LATER = 4; // or its lamp would flicker for whoever walks along that border
        spot.is_near = spot.foot.distance(eye) < SIZES[spot.size].near * reach + (spot.is_near ? LATER : 0);
        if (spot.is_near)
            near.push_back(&spot);
    }
    std::sort(near.begin(), near.end(),
        [eye](const Spot* a, const Spot* b) { return a->foot.distance(eye) < b->foot.distance(eye); });
    for (std::size_t i = 0; i < _lamps.size(); ++i) {
        PointLight& lamp = *_lamps[i];
        lamp.is_shown = camera && i < near.size() && _glow > 0.05f;
        if (!lamp.is_shown)
            continue;
        const Spot& spot = *near[i];
        const Vector3 aside = normalized((eye - spot.foot).flat()); // on our side, or its crown would hide it
        lamp.position = spot.foot + aside * (spot.height * 0.42f + 0.3f) + UP * (spot.height * 0.4f);
        lamp.range = spot.height * 1.2f + 1;
        lamp.energy = 0.9f * _glow;
    }
}
