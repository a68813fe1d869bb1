#include "game/maps/city/shop_mirror.h"

#include "game/core/input/touch_settings.h"
#include "game/core/layers.h"
#include "game/looks/figures/character_figure.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "render/offscreen_view.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr Vector3 SPOT{-751, 0, -1162.25}; // it looks south
constexpr float WIDTH = 1, HEIGHT = 2, BOTTOM = 0.08f, MIDDLE = BOTTOM + HEIGHT / 2;
constexpr int PIXELS_PER_METRE = 512, PIXELS_PER_METRE_MOBILE = 256;
constexpr int AFTER_THE_EYES = 90;

// While somebody looks into it: its own eyes don't see the own figure, the mirror not what hangs before the eyes.
constexpr unsigned EVERYBODY = 1, OWN_BODY = 1u << 19, HELD = 1u << 18;

constexpr struct {
    Vector3 size, middle;
} FRAME[] = {
    {{1.12f, 0.06f, 0.06f}, {0, 2.11f, -0.02f}},
    {{1.12f, 0.06f, 0.06f}, {0, 0.05f, -0.02f}},
    {{0.06f, 2, 0.06f}, {-0.53f, 1.08f, -0.02f}},
    {{0.06f, 2, 0.06f}, {0.53f, 1.08f, -0.02f}},
    {{0.07f, 0.04f, 0.5f}, {-0.45f, 0.02f, -0.02f}},
    {{0.07f, 0.04f, 0.5f}, {0.45f, 0.02f, -0.02f}},
    {{1, 2, 0.02f}, {0, 1.08f, -0.035f}},
};

void move_to_layer(Node& node, unsigned from, unsigned to)
{
    if (auto* visual = dynamic_cast<Visual*>(&node); visual && visual->layers & from)
        visual->layers = (visual->layers & ~from) | to;
    for (Node& child : node.children())
        move_to_layer(child, from, to);
}

CharacterFigure* figure_of(const PlayerCharacter& player)
{
    for (Node& child : player.children())
        if (auto* figure = dynamic_cast<CharacterFigure*>(&child))
            return figure;
    return nullptr;
}

void set_mirrored(PlayerCharacter& player, bool is_mirrored)
{
    auto move = [&](Node& node, unsigned layer) {
        move_to_layer(node, is_mirrored ? EVERYBODY : layer, is_mirrored ? layer : EVERYBODY);
    };
    move(player.head, HELD);
    move(player.hands, HELD);
    CharacterFigure* figure = figure_of(player);
    if (!figure)
        return;
    move(*figure, OWN_BODY);
    if (is_mirrored)
        figure->hide_body(false); // its owner hides it again with every picture
}

} // namespace

ShopMirror::ShopMirror(double floor) : Node3D("Spiegel"), _floor(floor) { set_late(AFTER_THE_EYES); }

void ShopMirror::enter_world()
{
    set_world(Transform::at(SPOT + UP * float(_floor)));
    add<StaticBody>(Shape::box({1.12f, 2.08f, 0.1f}, {0, 1.04f, -0.02f}), WORLD, "Solid");
    run_frames(has_display());
    if (!has_display())
        return;
    auto wood = share<Material>();
    wood->albedo = {0.09, 0.07, 0.05};
    wood->roughness = 0.5f;
    Surface frame;
    for (const auto& piece : FRAME)
        frame.add(make_box(piece.size), Transform::at(piece.middle));
    add<MeshInstance>("Rahmen", share<Mesh>(std::move(frame))).material = wood;

    const int pixels = tree().keep<TouchSettings>().is_mobile_device() ? PIXELS_PER_METRE_MOBILE : PIXELS_PER_METRE;
    _view = &add<OffscreenView>("Spiegelbild", int(WIDTH * pixels), int(HEIGHT * pixels));
    _view->has_own_world = false;
    _view->update = OffscreenView::NEVER;
    _camera = &add<Camera>("Spiegelkamera");
    _camera->layers = ~HELD;
    _view->camera = _camera;

    _idle = share<Material>();
    _idle->albedo = {0.45, 0.52, 0.56};
    _idle->metallic = 0.8f;
    _idle->roughness = 0.15f;
    _shine = share<Material>();
    _shine->albedo = {0.94, 0.96, 0.96};
    _shine->picture = _view->picture();
    _shine->picture_scale = {-1, 1}; // left stays left
    _shine->picture_offset = {1, 0};
    _shine->is_unshaded = true;
    _glass = &add<MeshInstance>("Glas", share<Mesh>(make_plate(WIDTH, HEIGHT)));
    _glass->position.y = MIDDLE;
    _glass->material = _idle;
}

void ShopMirror::leave_world() { _stop(); }

void ShopMirror::frame(double)
{
    constexpr float LEAST = 0.15f;
    PlayerCharacter* player = first(LOCAL_PLAYER);
    Camera* eye = current_camera(tree());
    const bool looks = player && eye && eye->parent() == &player->head && player->controls
        && !player->controls->drone_view && !player->controls->antidrone_view;
    const Vector3 place = looks ? to_local(eye->world_position()) : Vector3{};
    if (!looks || place.z <= LEAST || place.length() >= RANGE)
        return _stop();
    _player = player;
    _eye = eye;
    _glass->material = _shine;
    _view->update = OffscreenView::ALWAYS;
    eye->layers = (eye->layers | HELD) & ~OWN_BODY;
    set_mirrored(*player, true); // each time anew: figure and hands change
    _place_camera(place);
}

void ShopMirror::_stop()
{
    if (!is_reflecting())
        return;
    if (_player)
        set_mirrored(*_player, false);
    if (_eye)
        _eye->layers |= OWN_BODY;
    _glass->material = _idle;
    _view->update = OffscreenView::NEVER;
}

bool ShopMirror::is_reflecting() const { return _view && _view->update == OffscreenView::ALWAYS; }

// Behind the glass, as far as the eye is before it, with the glass as its window.
void ShopMirror::_place_camera(Vector3 eye)
{
    _camera->position = {eye.x, eye.y, -eye.z};
    _camera->rotation.y = float(PI); // along +z
    _camera->nearest = std::max(eye.z, 0.05f);
    _camera->farthest = 200;
    _camera->off_axis = {HEIGHT, {eye.x, MIDDLE - eye.y}}; // its right is -x
}
