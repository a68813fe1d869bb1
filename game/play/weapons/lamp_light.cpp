#include "game/play/weapons/lamp_light.h"

#include "game/core/layers.h"
#include "game/looks/clothing/clothing_helmet.h"
#include "game/looks/effects/effect_kit.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_lamps.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr int AIM_MASK = WORLD | PLAYERS | ENEMIES;
constexpr float LASER_START = 0.002f, LASER_GROWTH = 0.00248f; // radius, and what it gains a metre
constexpr float LAMP_START = 0.022f;  // its lens: any wider, and one sees the hole where the beam begins
constexpr float LAMP_ANGLE = 22;      // degrees
constexpr float EVEN_SHARE = 0.0625f; // of its energy is left where it no longer is even
constexpr float HAZE_SHARE = 0.6f;    // of the lamp's reach
constexpr Vector3 HELMET_LAMP_PLACE{0.14f, 0.03f, -0.1f}; // beside the own eyes

// A tube one metre long and wide, from 0 to -z, that widens on its way. numbers: first radius, growth a metre, length,
// strength. Far away it keeps the width of one and a half pixels and grows fainter instead.
static constexpr const char* TUBE = R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec3 axis = vec3(dot(i_row0, vec4(0.0, 0.0, local.z, 1.0)), dot(i_row1, vec4(0.0, 0.0, local.z, 1.0)),
        dot(i_row2, vec4(0.0, 0.0, local.z, 1.0)));
    float radius = numbers.x - local.z * numbers.z * numbers.y;
    world = axis + (world - axis) * max(radius, 1.5 * lens.y / picture.y * distance(axis, camera.xyz));
    vec3 way = normalize(vec3(i_row0.z, i_row1.z, i_row2.z)); // back to the lamp
    vec3 side = world - axis; // not of length 1: only so it changes evenly over sides that start as a point
    normal = side + way * (numbers.y * length(side));
})";

static const SurfaceHook LASER{"laser", TUBE, R"(
void surface(inout Surface s)
{
    float radius = v_numbers.x - v_local.z * v_numbers.z * v_numbers.y;
    float shown = max(radius, 1.5 * lens.y / picture.y * distance(v_place, camera.xyz));
    float facing = dot(normalize(v_normal), normalize(camera.xyz - v_place));
    float spread = clamp(0.012 / radius, 0.05, 1.0) * clamp(radius / shown, 0.6, 1.0);
    s.albedo = to_linear(vec3(1.0, 0.06, 0.02));
    s.alpha = clamp(v_numbers.w * spread * facing * facing, 0.0, 1.0);
})"};

static const SurfaceHook CONE{"lamp_cone", TUBE, R"(
void surface(inout Surface s)
{
    float way = -v_local.z * v_numbers.z, share = clamp(-v_local.z, 0.0, 1.0);
    float edge = pow(abs(dot(normalize(v_normal), normalize(camera.xyz - v_place))), 1.6);
    float dust = 0.72 + 0.28 * sin(1.7 * way + 0.6 * seconds()) * sin(0.9 * way - 0.4 * seconds() + 4.0 * normalize(v_normal).x);
    s.albedo = to_linear(vec3(1.0, 0.97, 0.9));
    s.alpha = clamp(v_numbers.w * edge * (1.0 - share) * (1.0 - share) * dust, 0.0, 1.0);
})"};

static const SurfaceHook DOT{"laser_dot", "", R"(
void surface(inout Surface s)
{
    float way = 2.0 * distance(v_texture, vec2(0.5));
    float core = 1.0 - smoothstep(0.0, 0.35, way), glow = pow(max(1.0 - way, 0.0), 2.5);
    s.albedo = to_linear(mix(vec3(1.0, 0.22, 0.02), vec3(1.0, 0.72, 0.4), core));
    s.alpha = clamp((0.9 * glow + core) * (0.9 + 0.1 * sin(37.0 * seconds())), 0.0, 1.0);
})"};

static Shared<Material> light_material(const SurfaceHook& hook)
{
    auto material = share<Material>();
    material->blend = Material::ALPHA;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    material->hook = &hook;
    return material;
}

LampLight::LampLight(PlayerCharacter& player) : Node3D("BeamTools"), _player(player) {}

static MeshInstance& add_beam(Node& parent, const char* name, const SurfaceHook& hook)
{
    Surface tube;
    tube.add(make_cylinder(1, 1, 1, 24, false), Transform::of({0, 0, -0.5f}, {float(PI / 2), 0, 0}));
    MeshInstance& beam = parent.add<MeshInstance>(name, share<Mesh>(std::move(tube)));
    beam.material = light_material(hook);
    beam.shadow = Visual::NONE;
    beam.is_shown = false;
    return beam;
}

SpotLight& LampLight::add_light(Node& parent)
{
    SpotLight& light = parent.add<SpotLight>("Lampe");
    light.color = COLOR;
    light.angle = static_cast<float>(radians(LAMP_ANGLE));
    light.steepness = 0.05f; // even up to some 20 m: else it would burn out what is near and leave the rest dark
    return light;
}

MeshInstance& LampLight::add_cone(Node& parent)
{
    MeshInstance& cone = add_beam(parent, "Lichtkegel", CONE);
    cone.material->has_fog = false; // it is haze itself, and so thin that its white would turn yellow
    return cone;
}

void LampLight::shine(SpotLight& light, const Transform& place, const Level& level)
{
    light.set_world(place);
    light.energy = level.energy * EVEN_SHARE;
    light.range = level.range;
}

void LampLight::show_dust(MeshInstance& cone, Transform place, float length, float haze)
{
    for (auto& row : place.rows)
        row[2] *= length;
    cone.set_world(place);
    cone.numbers = {LAMP_START, std::tan(0.8f * static_cast<float>(radians(LAMP_ANGLE))), length, haze};
}

void LampLight::ready()
{
    _laser = add_beam(*this, "Laser", LASER);
    _cone = add_cone(*this);
    _dot = add<MeshInstance>("Laserpunkt", tree().keep<EffectKit>().plate);
    _dot->material = light_material(DOT);
    _dot->material->facing = Material::TO_CAMERA;
    _dot->shadow = Visual::NONE;
    _dot_glow = add<PointLight>("Punktlicht");
    _dot_glow->color = {1.0, 0.3, 0.08};
    _dot_glow->energy = 1.2f;
    _dot_glow->range = 0.6f;
    _light = add_light(*this);
    _show_laser(false);
    _show_lamp(false);
}

void LampLight::frame(double)
{
    const ItemKind item = _player.hands.slot_item(_player.motion.active_slot);
    const bool is_on = _player.is_alive() && _player.motion.tool_on;
    _update_helmet();
    _show_laser(is_on && item == ItemKind::LASER);
    _show_lamp(_player.lamps.is_helmet_lamp_on() || (is_on && item == ItemKind::FLASHLIGHT));
}

void LampLight::_show_laser(bool is_on)
{
    _laser->is_shown = _dot->is_shown = _dot_glow->is_shown = is_on;
    if (!is_on)
        return;
    const Vector3 eye = _player.eye(), end = eye + _player.view() * RANGE;
    const RayHit hit = physics(*this).ray(eye, end, AIM_MASK, _player.ignored());
    const Vector3 from = _player.hands.lamp_position(), to = hit ? hit.point : end;
    const float length = from.distance(to);
    Transform place = Transform::looking(from, to);
    for (auto& row : place.rows)
        row[2] *= length;
    _laser->set_world(place);
    _laser->numbers = {LASER_START, LASER_GROWTH, length, 0.55f};

    const Camera* camera = current_camera(tree());
    _dot->is_shown = _dot_glow->is_shown = hit && camera;
    if (!hit || !camera)
        return;
    const Vector3 viewer = camera->world_position();
    const float spot = LASER_START + LASER_GROWTH * length, size = std::max(5 * spot, 0.007f * viewer.distance(to));
    Transform dot = Transform::at(to + normalized(viewer - to) * 0.03f);
    for (int i = 0; i < 3; ++i)
        dot.rows[i][i] = size;
    _dot->set_world(dot);
    _dot_glow->set_world(Transform::at(to + hit.normal * 0.08f));
}

Vector3 LampLight::_lamp_place() const
{
    if (!_player.lamps.is_helmet_lamp_on())
        return _player.hands.lamp_position();
    const Node3D* tip
        = _player.is_local() || !_helmet_lamp ? nullptr : _helmet_lamp->find<Node3D>(ClothingHelmet::LAMP_TIP);
    return tip ? tip->world_position() : _player.head.to_world(HELMET_LAMP_PLACE);
}

void LampLight::_show_lamp(bool is_on)
{
    _light->is_shown = is_on;
    _cone->is_shown = is_on && !(_player.is_local() && _player.lamps.is_helmet_lamp_on()); // not before one's eyes
    if (!is_on)
        return;
    const Level& level = LEVELS[_player.lamps.level()];
    const Vector3 from = _lamp_place(), eye = _player.eye(), view = _player.view();
    const RayHit hit = physics(*this).ray(eye, eye + view * RANGE, AIM_MASK, _player.ignored());
    const Transform place = Transform::looking(from, from + view);
    shine(*_light, place, level);

    float length = HAZE_SHARE * level.range;
    if (hit)
        length = std::max(0.3f, std::min(length, from.distance(hit.point)));
    show_dust(*_cone, place, length, level.haze);
}

void LampLight::_update_helmet()
{
    if (!_helmet_lamp && _player.lamps.is_holder_worn()) {
        _helmet_state = -1;
        _helmet_lamp = _player.find<Node3D>(ClothingHelmet::LAMP_NAME);
    }
    const bool is_there = _player.motion.flashlight_level & PlayerMotionRecord::HELMET_LAMP_THERE;
    const int state = is_there + 2 * _player.lamps.is_helmet_lamp_on();
    if (_helmet_lamp && std::exchange(_helmet_state, state) != state)
        ClothingHelmet::set_lamp(*_helmet_lamp, is_there, state > 1);
}
