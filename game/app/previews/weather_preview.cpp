#include "game/app/previews/weather_preview.h"

#include "base/text.h"
#include "game/app/previews/lookout.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/environment/lightning.h"
#include "game/core/environment/precipitation.h"
#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/looks/figures/character_figure.h"
#include "game/maps/town/map_materials.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "render/static_batch.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

const WeatherPreview::Look WeatherPreview::LOOKS[] = {
    {"Klar", "klar", {0.25, 0.45, 0.8}, {0.65, 0.78, 0.9}, 1.0, 0.8, {0.8, 0.86, 0.96}, 0.0006, {0.7, 0.78, 0.88}, 0, 0,
        0, 0, 0.35},
    {"Regen", "regen", {0.32, 0.36, 0.42}, {0.5, 0.54, 0.58}, 0.25, 0.6, {0.7, 0.74, 0.8}, 0.012, {0.52, 0.56, 0.6},
        0.55, 0, 1, 0, 0.6},
    {"Nebel", "nebel", {0.62, 0.65, 0.68}, {0.74, 0.76, 0.78}, 0.35, 0.85, {0.82, 0.84, 0.86}, 0.055,
        {0.74, 0.76, 0.78}, 0, 0, 0.3, 0, 0.1},
    {"Gewitter", "gewitter", {0.14, 0.16, 0.2}, {0.28, 0.3, 0.34}, 0.08, 0.38, {0.55, 0.6, 0.68}, 0.02,
        {0.3, 0.33, 0.37}, 1, 0, 1, 0, 1},
    {"Schnee", "schnee", {0.62, 0.68, 0.76}, {0.82, 0.85, 0.9}, 0.5, 1.0, {0.9, 0.93, 1.0}, 0.02, {0.84, 0.87, 0.92}, 0,
        1, 0, 1, 0.25},
};

namespace {

enum { STORM = 3, SNOW = 4 }; // in LOOKS
constexpr double BLEND = 1.4, COVER_BLEND = 0.35, FLASH_FADE = 5, THUNDER_SHOWN = 1.5;
constexpr double SOUND_SPEED = 343, THUNDER_STRETCH = 3, CIRCLE = 11, WALK = 2, SLOW = 5, FAST = 14;
constexpr Color BRIGHT{0.95, 0.97, 1.0};

constexpr Vector3 HOUSES[] = {{-14, 0, -8}, {14, 0, -14}, {-15, 0, -30}, {16, 0, 6}};
constexpr Vector3 FIRS[] = {{-6, 0, 2}, {7, 0, -2}, {-7.5f, 0, -18}, {8, 0, -24}, {-20, 0, 6}, {20, 0, -4}, {-5, 0, 10},
    {6, 0, 12}, {0, 0, -45}};

// They bend from the ground up, the taller the more.
const SurfaceHook FIR{"weather_fir", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float turn = seconds() * (1.6 + weather_wind()) + world.x * 0.35 + world.z * 0.25;
    float way = (sin(turn) + 0.4 * sin(2.3 * turn)) * weather_wind() * world.y * world.y * 0.012;
    world.xz += vec2(way, 0.5 * way);
})",
    "void surface(inout Surface s) { lay_snow(s, weather_snow() * smoothstep(0.1, 0.7, s.normal.y)); }"};

Surface make_fir()
{
    Surface fir;
    fir.add(make_cylinder(0.28f, 0.18f, 3), Transform::at({0, 1.5f, 0}), {0.36, 0.26, 0.18});
    for (int level = 0; level < 3; ++level)
        fir.add(make_cylinder(2 - 0.45f * float(level), 0, 2.6f, 24), Transform::at({0, 3.4f + 1.5f * float(level), 0}),
            {0.13, 0.33, 0.17});
    fir.material = share<Material>();
    fir.material->roughness = 0.95f;
    fir.material->hook = &FIR;
    return fir;
}

Shared<Material> add_floor(Node3D& scene, const char* name, float width, float height)
{
    constexpr float LENGTH = 300;
    MeshInstance& floor = scene.add<MeshInstance>(name, share<Mesh>(make_floor(width, LENGTH, 1)));
    floor.position.y = height;
    floor.material = share<Material>();
    floor.material->order = 1;
    return floor.material;
}

} // namespace

void WeatherPreview::Look::approach(const Look& aim, double share, double cover_share)
{
    for (Color Look::*color : {&Look::sky_top, &Look::sky_horizon, &Look::ambient_color, &Look::fog})
        this->*color = (this->*color).mixed(aim.*color, share);
    for (double Look::*value :
        {&Look::sun, &Look::ambient, &Look::fog_density, &Look::rain, &Look::snow, &Look::wet, &Look::wind})
        this->*value = mix(this->*value, aim.*value, share);
    cover = mix(cover, aim.cover, cover_share);
}

void WeatherPreview::ready()
{
    _air = &add<Environment>();
    _air->clouds = 0;
    _sun = &add<DirectionalLight>("Sonne");
    _sun->rotation = {float(radians(-45)), float(radians(40)), 0};
    _build_village();
    _eye = &add<Lookout>(Vector3{0, 2.4f, 17}, Lookout::Manner{Lookout::RIGHT, 0.003, 1.4});
    _eye->field_of_view = 70;
    _eye->farthest = 400;
    _eye->set_turn(0, -0.12);
    _drops = &add<Precipitation>();
    _tracks = &add<SnowTracks>();
    _walker = &adopt(CharacterFigure::make({.look = "sex=w carrier=-1 shirt=2 goggles=-1", .team_color = CLEAR}));
    for (int i = 0; i < 180; ++i) // somebody was here before
        _walk(0.5);
    _text = &add_caption(*this, "");
    _thunder = &add_caption(*this, "").pin({0, 0}, 12, 40);
    _set_weather(0, true);

    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        if (event.kind != InputEvent::KEY)
            return false;
        std::erase(_held, event.code);
        if (event.phase != InputEvent::UP)
            _held.push_back(event.code);
        return event.phase == InputEvent::DOWN && !event.repeat && _press(event.code);
    });
    std::vector<std::string> names;
    for (const Look& look : LOOKS) {
        names.push_back(std::string("wetter_") + look.picture);
        if (&look == LOOKS + STORM)
            names.emplace_back("wetter_gewitter_blitz");
    }
    add<PictureSeries>(
        names,
        [this](int i) {
            _eye->position = {1.5f, 1.9f, 15};
            _eye->set_turn(0, -0.05);
            _holds_flash = true;
            _set_weather(i <= STORM ? i : i - 1, true);
            _flash = i == STORM ? 0.55 : 0;
            while (auto* bolt = find<Node3D>("Blitz"))
                bolt->remove();
            if (i == STORM + 1) {
                _strike(true);
                _flash = 0.7;
            }
        },
        4);
}

void WeatherPreview::_build_village()
{
    StaticBatch batch(has_display());
    const Shared<Material> wall = share<Material>();
    batch.set_hook(OPEN_AIR);
    _ground = add_floor(*this, "Boden", 300, 0);
    _road = add_floor(*this, "Strasse", 6, 0.02f);
    for (const Vector3 place : HOUSES) {
        batch.add_box({8, 5, 7}, Transform::at(place + UP * 2.5f), {wall, {0.78, 0.72, 0.62}}, StaticBatch::SOLID);
        batch.add(make_prism({7.6f, 2.6f, 8.6f}), Transform::of(place + UP * 6.3f, {0, float(PI / 2), 0}),
            {wall, {0.55, 0.22, 0.18}}, StaticBatch::SOLID); // a slope to the road, for the snow
    }
    batch.add_box({0.15f, 5, 0.15f}, Transform::at({3.8f, 2.5f, 4}), {wall, {0.25, 0.26, 0.28}});
    batch.place_in(*this);
    Triangles solid = batch.solid();
    solid.add_box({300, 1, 300}, Transform::at({0, -0.5f, 0}));
    add<StaticBody>(Shape(solid), WORLD, "Dorf");

    InstancedMesh& firs = add<InstancedMesh>("Tannen", share<Mesh>(make_fir()));
    for (const Vector3 place : FIRS)
        firs.add({Transform::at(place)});
    MeshInstance& lamp = add<MeshInstance>("Laterne", share<Mesh>(make_sphere(0.3f)));
    lamp.position = {3.8f, 5.1f, 4};
    lamp.material = share<Material>();
    lamp.material->albedo = lamp.material->emission = {1, 0.85, 0.5};
    lamp.material->emission_energy = 2;
}

void WeatherPreview::_set_weather(int look, bool instant)
{
    _number = look;
    _next_strike = 3;
    _to_thunder = -THUNDER_SHOWN;
    if (instant) {
        _now = LOOKS[look];
        _drops->restart();
        _apply();
    }
}

bool WeatherPreview::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(LOOKS)))
        _set_weather(key - Keys::DIGIT_1, false);
    else if (key == Keys::B)
        _strike(false);
    else if (key == Keys::F)
        _walker->is_shown = !_walker->is_shown;
    else if (key == Keys::LEFT_BRACKET || key == Keys::RIGHT_BRACKET)
        _gust = clamp(_gust + (key == Keys::RIGHT_BRACKET ? 0.15 : -0.15), -0.5, 1.5);
    else
        return false;
    return true;
}

double WeatherPreview::_wind() const { return clamp(_now.wind + _gust, 0.0, 2.0); }

void WeatherPreview::_strike(bool in_view)
{
    const double yaw = in_view ? _eye->yaw + 0.35 : _random.real(0, TAU);
    const double distance = in_view ? 60 : _random.real(40, 160);
    const Vector3 foot = (_eye->position + direction_of(float(yaw)) * float(distance)).flat();
    add_lightning(*this, foot, _random);
    _flash = 1;
    if (!_holds_flash)
        call_after(0.14, [this] { _flash = 1; });
    _to_thunder = distance / SOUND_SPEED * THUNDER_STRETCH;
}

void WeatherPreview::_storm(double seconds)
{
    _next_strike -= seconds;
    if (_number == STORM && _next_strike <= 0 && !_holds_flash) {
        _strike(false);
        _next_strike = _random.real(4, 10);
    }
    if (!_holds_flash)
        _flash = std::max(_flash - FLASH_FADE * seconds, 0.0);
    _to_thunder = std::max(_to_thunder - seconds, -THUNDER_SHOWN);
    _thunder->text(_to_thunder > 0         ? format("Donner in %.1f s", _to_thunder)
            : _to_thunder > -THUNDER_SHOWN ? "Donner!"
                                           : "");
}

void WeatherPreview::_walk(double seconds)
{
    _walked += WALK * seconds;
    const double angle = _walked / CIRCLE;
    _walker->position = {float(CIRCLE * std::cos(angle)), 0, float(CIRCLE * std::sin(angle) - 4)};
    _walker->rotation.y = yaw_of({float(-std::sin(angle)), 0, float(std::cos(angle))});
    _tracks->follow(*_walker, SnowTracks::PERSON);
}

void WeatherPreview::_fly(double seconds)
{
    const auto is_held = [this](int key) { return std::find(_held.begin(), _held.end(), key) != _held.end(); };
    const double speed = is_held(Keys::SHIFT) ? FAST : SLOW;
    const Transform eye = _eye->world();
    const Vector3 way = eye.forward() * float(is_held(Keys::W) - is_held(Keys::S))
        + eye.axis(0) * float(is_held(Keys::D) - is_held(Keys::A)) + UP * float(is_held(Keys::E) - is_held(Keys::Q));
    _eye->position += way * float(speed * seconds);
    _eye->position.y = std::max(_eye->position.y, 0.5f);
}

void WeatherPreview::frame(double seconds)
{
    _now.approach(LOOKS[_number], approach(BLEND, seconds), approach(COVER_BLEND, seconds));
    _storm(seconds);
    _fly(seconds);
    if (_walker->is_shown)
        _walk(seconds);
    _walker->update(seconds, {.speed = WALK});
    _apply();
    _text->text(format("%s   Wind %.0f %%   1 Klar  2 Regen  3 Nebel  4 Gewitter  5 Schnee   WASD+Q/E+Shift, "
                       "rechte Maus = umsehen   [ ] Wind   B Blitz   F Fussgaenger",
        LOOKS[_number].name, 100 * _wind()));
}

void WeatherPreview::_apply()
{
    _air->sky_top = _now.sky_top.mixed({0.85, 0.9, 1}, 0.8 * _flash);
    _air->sky_horizon = _now.sky_horizon.mixed(BRIGHT, 0.9 * _flash);
    _air->ground = _air->sky_horizon.darkened(0.3);
    _air->ambient = _now.ambient_color;
    _air->ambient_energy = float(_now.ambient + 1.6 * _flash);
    _air->fog = _now.fog.mixed({0.9, 0.93, 1}, 0.7 * _flash);
    _air->fog_density = float(_now.fog_density) / tree().keep<RenderSettings>().fog_factor; // that is for maps
    _air->fog_covers_sky = _now.fog_density > 0.03;
    _sun->energy = float(_now.sun + 2.5 * _flash);
    const Color lawn{0.36, 0.5, 0.3}, asphalt{0.2, 0.2, 0.22};
    _ground->albedo = lawn.mixed(lawn.darkened(0.35), _now.wet).mixed({0.92, 0.94, 0.98}, _now.cover);
    _ground->roughness = _now.cover < 0.5 ? float(mix(0.95, 0.4, _now.wet)) : 0.9f;
    _road->albedo = asphalt.mixed({0.1, 0.1, 0.12}, _now.wet).mixed({0.8, 0.82, 0.86}, 0.85 * _now.cover);
    _road->roughness = _now.cover < 0.5 ? float(mix(0.9, 0.25, _now.wet)) : 0.9f;
    SurfaceWeather& surfaces = tree().keep<SurfaceWeather>();
    surfaces.wet = float(_now.wet);
    surfaces.snow = float(_now.cover);
    surfaces.wind = float(_wind());
    WeatherSliders falls{};
    falls[WeatherSlider::RAIN] = float(100 * _now.rain);
    falls[WeatherSlider::SNOW] = float(100 * _now.snow);
    _drops->update(falls, 4 * _wind());
}
