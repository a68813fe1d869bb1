#include "game/maps/seasonal/firework_show.h"

#include "base/random.h"
#include "game/core/graphics_settings.h"
#include "game/core/sound/sound.h"
#include "game/maps/seasonal/firework_parts.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/synchronizer.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double LAST_SPARKS = 5.2, LAST_SMOKE = 5; // seconds after its end, until nothing is seen any more
constexpr double BURST_HEIGHT = 80;
constexpr double FUSE_RANGE = 120, LAUNCH_RANGE = 300, BURST_RANGE = 800, EXTINGUISH_RANGE = 100;
constexpr double VIEW_RANGES[] = {450, 900, 4000}; // by graphics quality

float f(double value) { return static_cast<float>(value); }

} // namespace

FireworkShow::FireworkShow(const Record& record)
    : Node3D(record.text("n"))
    , is_forbidden(record.flag("v"))
    , fuse(record.number("z", 10))
    , burn(record.number("b", 300))
    , put_out(record.number("o", 10))
{
    join(FIREWORK_SHOWS);
    static const Fields<State> STATE = {{":passed", &State::passed}};
    sync(state, STATE, {});
}

double FireworkShow::_fuse_end() const { return is_forbidden ? std::min(fuse, put_out) : fuse; }

void FireworkShow::step(double seconds)
{
    if (!is_server())
        return;
    state.passed = state.passed + seconds;
    if (state.passed >= _fuse_end() + (is_forbidden ? LAST_SMOKE : burn + LAST_SPARKS))
        remove();
}

void FireworkShow::ready()
{
    run_frames(has_display());
    if (!has_display())
        return;
    const bool is_low = tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
    _amount = is_low ? 0.5 : 1;
    _build_canister();
    _sparks = &FireworkParts::add_sparks(*this,
        {.place = {0, 0.42f, 0},
            .amount = 26,
            .lifetime = 0.45,
            .spread = 40,
            .slowest = 1.5f,
            .fastest = 3.5f,
            .gravity = -4,
            .color = {1, 0.75, 0.3},
            .smallest = 0.25f,
            .largest = 0.5f},
        _amount);
    const auto light = [this](float height, float range, float steepness) {
        PointLight& lamp = add<PointLight>("Licht");
        lamp.position.y = height;
        lamp.range = range;
        lamp.steepness = steepness;
        lamp.energy = 0;
        lamp.is_seen_afar = true;
        return &lamp;
    };
    if (!is_low)
        _fuse_light = light(0.7f, 7, 1);
    if (_fuse_light)
        _fuse_light->color = {1, 0.7, 0.35};
    _glow_light = light(14, 110, 1.4f);
    _flash_light = light(0, 140, 1.2f);
    if (state.passed < _fuse_end())
        play_at(*this, "firework_fuse", world_position(), FUSE_RANGE);
}

void FireworkShow::_build_canister()
{
    const struct {
        float radius, height, middle;
        Color color;
    } PARTS[] = {{0.13f, 0.4f, 0.2f, {0.85, 0.2, 0.15}}, {0.135f, 0.08f, 0.2f, {0.98, 0.82, 0.25}},
        {0.008f, 0.12f, 0.46f, {0.15, 0.1, 0.06}}};
    const auto tin = share<Material>();
    tin->roughness = 0.7f;
    for (const auto& part : PARTS) {
        MeshInstance& body
            = add<MeshInstance>("Dose", share<Mesh>(make_cylinder(part.radius, part.radius, part.height, 16)));
        body.material = tin;
        body.position.y = part.middle;
        body.tint = part.color;
    }
}

void FireworkShow::frame(double seconds)
{
    _next_look -= seconds;
    if (_next_look <= 0)
        _look_whether_near();
    const bool fuse_burns = state.passed < _fuse_end();
    _sparks->emits = fuse_burns && _is_near;
    if (_fuse_light)
        _fuse_light->energy = _sparks->emits ? f(Random().real(0.4, 1.4)) : 0;
    if (fuse_burns)
        return;
    if (!_has_begun) {
        _has_begun = true;
        is_forbidden ? _be_put_out() : _begin();
    }
    if (is_forbidden)
        return;
    _fountain->emits = is_burning() && _is_near;
    _glow(seconds);
    _next_rocket -= seconds;
    if (!is_burning() || _next_rocket > 0)
        return;
    _next_rocket = Random().real(0.7, 1.5);
    if (_is_near)
        _launch();
}

void FireworkShow::_look_whether_near()
{
    _next_look = 0.5;
    const int quality = tree().keep<GraphicsSettings>().effective_quality() - GraphicsSettings::LOW;
    const Camera* camera = current_camera(tree());
    _is_near = camera && camera->world_position().distance(world_position()) <= VIEW_RANGES[clamp(quality, 0, 2)];
}

void FireworkShow::_be_put_out()
{
    if (!_is_near)
        return;
    FireworkParts::steam(*this, {0, 0.5f, 0}, _amount);
    play_at(*this, "firework_extinguish", world_position(), EXTINGUISH_RANGE);
}

void FireworkShow::_begin()
{
    _fountain = &FireworkParts::add_sparks(*this,
        {.place = {0, 0.45f, 0},
            .amount = 160,
            .lifetime = 1.5,
            .spread = 9,
            .slowest = 12,
            .fastest = 16,
            .gravity = -9.8f,
            .smallest = 0.8f,
            .largest = 1.4f},
        _amount);
    FireworkParts::turn_through_colors(*_fountain);
    if (is_burning())
        play_at(*this, "firework_launch", world_position(), LAUNCH_RANGE);
}

void FireworkShow::_launch()
{
    Random random;
    const Color color = random.one_of(FireworkParts::colors());
    const Vector3 drift{f(random.real(-3.5, 3.5)), 0, f(random.real(-3.5, 3.5))};
    play_at(*this, "firework_launch", world_position(), LAUNCH_RANGE);
    FireworkParts::launch_rocket(
        *this, {{0, 0.5f, 0}, f(BURST_HEIGHT), 0.75, drift}, _amount, [this, color](Vector3 top) {
            if (!is_burning())
                return;
            FireworkParts::burst(*this, top, color, 1, _amount, 100 - Random().real(0, 4) - BURST_HEIGHT);
            play_at(*this, "firework_burst", to_world(top), BURST_RANGE);
            _glow_light->color = _glow_light->color.mixed(color, 0.6);
            _flash_light->position = top;
            _flash_light->color = color;
            _flash_light->energy = 12;
            _flash_fading = 12 / 1.1;
        });
}

void FireworkShow::_glow(double seconds)
{
    const double wanted = is_burning() && _is_near ? 3.5 : 0;
    _glow_light->energy = f(mix(_glow_light->energy, wanted, std::min(3 * seconds, 1.0)));
    _flash_light->energy = f(std::max(_flash_light->energy - _flash_fading * seconds, 0.0));
}
