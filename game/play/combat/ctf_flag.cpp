#include "game/play/combat/ctf_flag.h"

#include "base/text.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/hp_bar.h"
#include "game/play/combat/ctf_point.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr float POLE = 12, BEAM = 60, SEEN = 600;

CtfFlag::CtfFlag(CtfPoint& point) : Node3D("Fahne"), _point(point) {}

void CtfFlag::ready()
{
    EffectKit& kit = tree().keep<EffectKit>();
    const auto part
        = [&](Node3D& parent, Surface shape, const Shared<Material>& material, float height) -> MeshInstance& {
        MeshInstance& piece = parent.add<MeshInstance>("", share<Mesh>(std::move(shape)));
        piece.material = material;
        piece.position.y = height;
        return piece;
    };
    const auto coloured = [&](MeshInstance& piece) -> MeshInstance& {
        piece.shadow = Visual::NONE;
        _coloured.push_back(&piece);
        return piece;
    };

    auto metal = share<Material>();
    metal->albedo = {0.75, 0.75, 0.78};
    metal->metallic = 0.6f;
    metal->roughness = 0.4f;
    part(*this, make_cylinder(0.12f, 0.08f, POLE), metal, POLE / 2);

    auto cloth = share<Material>();
    cloth->roughness = 0.9f;
    _banner = &add<Node3D>("Tuch");
    _banner->position.y = 10.8f;
    MeshInstance& banner = coloured(part(*_banner, make_box({3.2f, 1.9f, 0.05f}), cloth, 0));
    banner.position.x = 1.7f;
    banner.rotation.x = float(radians(35));
    banner.shadow = Visual::CASTS;

    coloured(part(*this, make_sphere(0.22f), kit.plain, 12.2f)).shadow = Visual::CASTS;
    coloured(part(*this, make_cylinder(0.9f, 0.9f, 0.05f, 32), kit.plain, 0.09f));
    auto light = share<Material>(*kit.column);
    light->blend = Material::ALPHA; // added to a bright sky, all colours would be white
    _beam = &coloured(part(*this, make_cylinder(0.6f, 0.35f, BEAM, 16, false), light, BEAM / 2));
    const auto radius = float(_point.site.radius);
    MeshInstance& ring
        = coloured(part(*this, make_torus(std::max(radius - 0.08f, 0.1f), radius, 48, 4), kit.see_through, 0.06f));
    ring.scale.y = 0.05f;
    ring.opacity = 0.55f;

    _clock = &add<HpBar>(5.12f, 0.32f);
    _clock->position.y = 13.6f;
    _clock->to = SEEN;
    _clock->make_plain();
    _title = &add<Label3D>("Name");
    _title->position.y = 15;
    _title->size = 56;
    _title->metres_per_pixel = 0.012f;
    _title->outline = 12;
    _title->to = SEEN;
    show_owner();
}

void CtfFlag::show_owner()
{
    for (Visual* visual : _coloured)
        visual->tint = _point.color();
}

void CtfFlag::frame(double)
{
    if (!_stands)
        _stand_on_ground();
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    is_shown = !player || _point.is_open_to(*player);
    _banner->rotation.y = float(0.18 * std::sin(1.8 * tree().seconds()));
    _show_reset();
    _clear_view();
}

void CtfFlag::_clear_view()
{
    const Camera* camera = current_camera(tree());
    const float away = camera ? camera->world_position().flat_distance(_point.position) : BEAM;
    _beam->opacity = 0.45f * smooth_step(0.7f, 1.4f, away); // within it all would be white
    // Seen from below it would lie on the bar.
    _title->position.y = (_is_indoors ? 9.4f : 15) + std::max(2.5f - away / 8, 0.0f);
    _clock->position.y = _is_indoors ? 8 : 13.6f;
    if (_is_indoors && camera && away > 0.1f) { // before the pole, not in it
        const Vector3 ahead = (camera->world_position() - _point.position).flat() * (0.9f / away);
        _title->position.x = ahead.x;
        _title->position.z = ahead.z;
    }
}

void CtfFlag::_stand_on_ground()
{
    const CtfSite& site = _point.site;
    _is_indoors = map_profile(*this).is_underground();
    const float from = _is_indoors ? site.floor + 0.5f : 300, to = _is_indoors ? site.floor - 1.5f : -50;
    const auto at = [&](float y) { return lifted(site.place, y); };
    const RayHit hit = physics(*this).ray(at(from), at(to), WORLD);
    _stands = bool(hit);
    if (hit)
        _point.position.y = hit.point.y;
    if (_is_indoors) { // nobody is far away there
        _title->metres_per_pixel = 0.006f;
        _clock->scale = {0.5f, 0.5f, 0.5f};
    }
}

void CtfFlag::_show_reset()
{
    const CtfPoint::State& state = _point.state;
    const bool is_held = state.owner != CtfPoint::NEUTRAL;
    if (state.period == 0) {
        _title->text = _point.site.name + "\nkein Reset";
        return _clock->set_share(1, _point.color().alpha(0.9));
    }
    const int left = int(state.reset_left), hours = left / 3600, minutes = left / 60 % 60;
    _title->text = _point.site.name
        + (hours > 0 ? format("\nReset in %d:%02d:%02d", hours, minutes, left % 60)
                     : format("\nReset in %02d:%02d", minutes, left % 60));
    _clock->set_share(std::max(state.reset_left / state.period, 1 / 128.0),
        is_held ? _point.color().alpha(0.95) : Color{0.9, 0.9, 0.9, 0.9});
}
