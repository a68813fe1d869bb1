#include "render/view_pass.h"

#include "math/scalar.h"
#include "models/material.h"
#include "render/camera.h"
#include "render/daylight.h"
#include "render/offscreen_view.h"
#include "render/screen_filter.h"
#include "scene/tree.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <epoxy/gl.h>
#include <string>
#include <utility>

namespace {

constexpr int GLOW_STEPS = 5;
constexpr float SUN_FACTOR = 2.1f, MOON_FACTOR = 2.4f; // what an energy of 1 means

// Ambient and moonlight: made linear, shade and night turn blue-black.
FourFloats as_written(Color c, float energy) { return {c.r * energy, c.g * energy, c.b * energy, 0}; }

// Numbers for a step of post.glsl: size of that many pixels, threshold, strength.
FourFloats texels(const PictureBuffer& of, float count, float threshold = 0, float strength = 0)
{
    return {count / static_cast<float>(of.width), count / static_cast<float>(of.height), threshold, strength};
}

// As unpacked() in frame.glsl reads them.
void pack(std::uint32_t* out, FourFloats numbers)
{
    auto half = [](float x) { return (std::bit_cast<std::uint32_t>(x) + 0x8000u) >> 16; };
    out[0] = half(numbers.x) | half(numbers.y) << 16;
    out[1] = half(numbers.z) | half(numbers.w) << 16;
}

int scaled(int size, float by) { return static_cast<int>(std::lround(static_cast<float>(size) * by)); }

} // namespace

ViewPass::Steps ViewPass::_steps_of(const RenderSettings& settings, const Chip& chip, bool is_window)
{
    switch (chip.has_bright_light ? settings.quality : RenderSettings::LOW) {
    case RenderSettings::LOW: return {0, 0, 0, false, is_window, false};
    case RenderSettings::MEDIUM: return {1, 1024, 1, true, is_window, false};
    default: return {is_window ? 3 : 1, 1024, 2, true, is_window, true};
    }
}

PassStyle ViewPass::_whole_style(const Steps& steps)
{
    return {.is_direct = !steps.has_bright_light,
        .detail = steps.detail,
        .shadows = steps.shadow_maps,
        .has_moon = true,
        .has_lamps = true,
        .has_spots = true,
        .has_lamp_shadows = steps.has_lamp_shadows,
        .has_layers = true,
        .is_whole = true};
}

PassStyle ViewPass::whole_style(const RenderSettings& settings, const Chip& chip)
{
    return _whole_style(_steps_of(settings, chip, true));
}

ViewPass::ViewPass(Chip& chip, LabelPainter& labels, Tree& tree, ViewBuffers& buffers, const OffscreenView* view,
    const Camera& camera, const Environment& air)
    : _chip(chip)
    , _labels(labels)
    , _tree(tree)
    , _buffers(buffers)
    , _view(view)
    , _world(view && view->has_own_world ? view : nullptr)
    , _camera(camera)
    , _air(air)
    , _settings(tree.keep<RenderSettings>())
    , _steps(_steps_of(_settings, chip, !view))
    , _lens(camera, static_cast<float>(buffers.finished.width) / static_cast<float>(buffers.finished.height),
          _settings.farthest, view || chip.is_software ? 0 : _settings.aside)
    , _seen({.place = _lens.place.place(),
                .frustum = Frustum(_lens.clip_from_world()),
                .layers = camera.layers,
                .farthest = _lens.farthest,
                .outlook = view || _settings.draws_hidden ? nullptr : &buffers.outlook,
                .lights = chip.is_software && !_settings.has_whole_programs ? &_lights : nullptr},
          chip.meshes, _streams)
{
}

void ViewPass::draw()
{
    const float scale = _view ? static_cast<float>(clamp(_view->fineness, 1, 2)) : clamp(_settings.scale, 0.1f, 1.f);
    _buffers.scene.fit(scaled(_buffers.finished.width, scale), scaled(_buffers.finished.height, scale),
        _steps.has_bright_light ? PictureBuffer::HALF_FLOATS : PictureBuffer::BYTES, true);
    _chip.times_stages = _settings.times_stages;
    _chip.end_stage("before");
    _buffers.things.gather(_tree, _world);
    _lights.gather(_tree, _world, _lens.place.place(), _seen.eye.frustum, _settings.light_distance);
    _describe_air();
    _describe_sun();
    _describe_shade();
    _pack_for_pixels();
    _choose();
    _chip.end_stage("choosing");
    _chip.send(_block, _lights, _streams);
    _chip.end_stage("sending");

    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    _draw_shadows();
    _chip.end_stage("shadows");
    _draw_scene();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    _finish_picture();
    _chip.end_stage("light to picture");
    _draw_labels();
    if (!_view)
        _apply_filters();
    _chip.end_stage("text and filters");
    glActiveTexture(GL_TEXTURE0);
}

void ViewPass::_describe_air()
{
    const SurfaceWeather& weather = _tree.keep<SurfaceWeather>();
    const PictureBuffer& scene = _buffers.scene;
    _block.clip_from_eye = _lens.clip_from_eye();
    _block.camera = four(_lens.place.place(), static_cast<float>(std::fmod(_tree.seconds(), 3600.0)));
    _block.camera_right = four(_lens.place.axis(0));
    _block.camera_up = four(_lens.place.axis(1));
    _block.camera_forward = four(_lens.place.forward());
    _block.lens = {(_lens.right - _lens.left) / 2, (_lens.top - _lens.bottom) / 2, (_lens.right + _lens.left) / 2,
        (_lens.top + _lens.bottom) / 2};
    _block.weather = {weather.wet, weather.snow, weather.wind, weather.track_time};
    const Daylight daylight(_air);
    const float clouds = _air.overcast * _air.overcast;
    const auto light_of = [&](Color c, float gloom) { // what closed clouds take from it
        return _air.is_outdoors ? daylight.developed(c.darkened(gloom * clouds)) : linear(c);
    };
    _block.sky_film = four(daylight.exposure, daylight.contrast);
    _block.sky_top = four(light_of(_air.sky_top, 0.45f));
    _block.sky_horizon = four(light_of(_air.sky_horizon, 0.6f));
    _block.sky_ground = four(linear(_air.ground));
    // Eyes get used to the dark and see it with little colour.
    const float grey = 0.3f * _air.ambient.r + 0.6f * _air.ambient.g + 0.1f * _air.ambient.b, night = _air.night;
    const Color ambient = _air.ambient.mixed({grey, grey, grey}, 0.15f * night);
    _block.ambient
        = as_written(ambient, _air.ambient_energy * (1.25f + 2.35f * night + 3.4f * night * night * night * night));
    const float density = _air.has_fog ? _air.fog_density * _settings.fog_factor : 0;
    // Thick fog is lit through and through, and white: what stands in it is darker.
    const float milky = _air.is_outdoors ? (1 - night) * smooth_step(0.003f, 0.015f, density) : 0;
    const Vector3 fog = light_of(_air.fog, 0.45f);
    _block.fog = four({fog.x * (1 + 0.62f * milky), fog.y * (1 + 0.54f * milky), fog.z * (1 + 0.3f * milky)}, density);
    _block.fog_glow = four(linear(_air.fog_glow), _air.fog_height > 0 ? 1 / _air.fog_height : 0);
    _block.light_grid = _lights.place;
    _block.picture = {static_cast<float>(scene.width), static_cast<float>(scene.height),
        1 / static_cast<float>(scene.width), 1 / static_cast<float>(scene.height)};
    _block.look = {_air.exposure, _air.glow, _air.night, _air.clouds};
}

// Without sun, too, things stand in their own shade.
void ViewPass::_describe_shade()
{
    const float from_all_over = std::max(_air.overcast, _air.night);
    _block.open_sky = _block.bright_side = {};
    if (_air.open_sky)
        _block.open_sky = {float(_air.open_sky_area.x), float(_air.open_sky_area.y),
            1 / float(_air.open_sky_area.width), float(mix(0.7, 1.05, from_all_over)) * (1 - 0.35f * _block.weather.y)};
    if (!_air.is_outdoors)
        return;
    // Closed clouds hide where the sun stands, but not on which side: else houses would have one tone all round.
    Vector3 side = normalized({_air.to_sun.x, 0, _air.to_sun.z});
    if (const DirectionalLight* moon = _lights.moon) {
        const Vector3 to_moon = -moon->world().forward();
        side = mix(side, normalized({to_moon.x, 0, to_moon.z}), _air.night * smooth_step(0.02f, 0.15f, moon->energy));
    }
    _block.bright_side = four(side * mix(0.12f, 0.33f, from_all_over), _air.overcast);
}

void ViewPass::_describe_sun()
{
    const DirectionalLight *sun = _lights.sun, *moon = _lights.moon;
    // Without sun and moon it is a little brighter where the next town lies.
    Vector3 brightest = _air.night > 0 ? Vector3{0.62f, 0.45f, 0.64f} : UP;
    _block.moon_direction = {0, -1, 0, _air.lit_windows};
    if (_air.is_outdoors) {
        if (sun && sun->is_moon)
            moon = std::exchange(sun, nullptr);
        const Daylight::Lights seen = Daylight(_air).lights(sun, moon, _block.weather.y);
        _block.ambient = four(seen.ambient);
        _block.sun_light = four(seen.sun * SUN_FACTOR, sun ? sun->highlights * (1 - _air.overcast) : 0);
        const Vector3 by_night = seen.night * MOON_FACTOR;
        _sunshine = seen.sun.y * SUN_FACTOR;
        if (seen.sun.x > 0.01f) {
            _block.moon_direction = four(seen.to_night, _air.lit_windows);
            _block.moon_light = four(by_night);
        } else { // one light is cheaper than two
            sun = nullptr;
            brightest = seen.to_night;
            _block.sun_light = four(by_night);
        }
    } else {
        if (moon) {
            const Vector3 to_moon = -normalized(moon->world().forward());
            _block.moon_direction = four(to_moon, _air.lit_windows);
            _block.moon_light = as_written(moon->color, moon->energy * MOON_FACTOR);
            brightest = normalized(mix(brightest, to_moon, std::min(8 * moon->energy, 0.9f)));
        }
        if (sun)
            _block.sun_light = four(linear(sun->color) * (sun->energy * SUN_FACTOR), sun->highlights);
    }
    _block.sun_direction = four(brightest);
    if (!sun) {
        _buffers.shadows.begin(0, _steps.shadow_size);
        return;
    }
    // Through clouds light comes from above: it is darker below trees, cars and eaves.
    Vector3 to_sun = -normalized(sun->world().forward());
    if (_air.is_outdoors)
        to_sun = normalized(mix(to_sun, UP, 0.5f * _air.overcast * clamp(8 * to_sun.y, 0.f, 1.f)));
    _block.sun_direction = four(to_sun);

    ShadowMaps& maps = _buffers.shadows;
    const bool has_shadow = _steps.shadow_maps && sun->has_shadow && sun->shadow_distance > 0 && sun->energy > 0.01f;
    const int count = has_shadow ? _steps.shadow_maps : 0;
    maps.begin(count, _steps.shadow_size);
    const float reach = count == 1 ? std::min(sun->shadow_distance, 50.f) : sun->shadow_distance;
    const float ends[3] = {count == 1 ? reach : reach * 0.11f, reach * 0.36f, reach};
    _block.sun_direction.w = static_cast<float>(count);
    _block.shadow_reach = {ends[0], ends[1], ends[2], 1 / static_cast<float>(std::max(_steps.shadow_size, 1))};
    for (int i = 0; i < count; ++i) {
        if (maps.renew(i, _lens, to_sun, i ? ends[i - 1] * 0.85f : 0, ends[i], reach)) {
            DrawList::Eye eye{_lens.place.place(), Frustum(maps[i].clip_from_world), _camera.layers, true};
            eye.outlook = _seen.eye.outlook;
            eye.to_sun = to_sun;
            if (count == 3) {
                eye.small_from = i ? ends[i - 1] * 0.7f : 0;
                eye.small_to = ends[i] * 1.05f;
            }
            _shadow_lists.push_back({i, DrawList(eye, _chip.meshes, _streams)});
        }
        const Transform rows = maps[i].texture_from_world * Transform::at(_lens.place.place());
        if (i == 0)
            _block.shadow_rows = rows;
        const Vector3 first = _block.shadow_rows.place(), own = rows.place();
        const float factor = maps[0].radius / maps[i].radius;
        _block.shadow_parts[i] = {factor, own.x - factor * first.x, own.y - factor * first.y, own.z - first.z};
        // Moved along the normal by some texels: no stripes on walls that the sun grazes. Further off a step towards
        // the sun does the rest.
        const float step = _block.shadow_reach.w * ends[i] * 5.6f + 0.015f;
        _block.shadow_steps[i] = {step, (step - _block.shadow_steps[0].x) * maps[i].depth_of_metre, 0, 0};
    }
    _block.shadow_steps[0].y = 0;
}

void ViewPass::_pack_for_pixels()
{
    const FourFloats &ambient = _block.ambient, &horizon = _block.sky_horizon;
    const float night = _block.look.z;
    auto around = [&](float from_all, float from_horizon, float w) -> FourFloats {
        return {ambient.x * from_all + horizon.x * from_horizon, ambient.y * from_all + horizon.y * from_horizon,
            ambient.z * from_all + horizon.z * from_horizon, w};
    };
    // Haze: of the light around, whatever the surface; else lawns are black in the shade and at night. The sky is
    // brighter towards sun and moon: else all walls in the shade are one.
    const bool has_sky = _air.background == Environment::SKY;
    const float glow = 0.06f + (has_sky ? 0.7f * night * (1 - night) : 0); // at dusk the land takes the sky's colour
    const float is_up = clamp(1 + 4 * _block.sun_direction.y, 0.f, 1.f);   // else the ground would darken at dusk
    // While the sun is low, the horizon lights what stands upright, the sky above what lies.
    const float low = _air.is_outdoors
        ? (1 - smooth_step(0.05f, 0.3f, _block.sun_direction.y)) * (1 - night) * (1 - _air.overcast)
        : 0;
    const float above = mix(has_sky ? 0.34f + 0.02f * night : 0.28f, 0.7f, low), from_horizon = glow + 0.9f * low,
                slant = has_sky ? is_up * (0.55f + 0.35f * night - 0.2f * _air.overcast * (1 - night)) * (1 - low) : 0;
    const float sky = 0.6f * (_block.sky_top.y + horizon.y) + 0.07f + (1 - night) * (1 - night) + 0.4f * _sunshine;
    const float limit = _air.is_outdoors ? 1 / sky : 0;
    const FourFloats rows[] = {_block.sun_light, _block.fog,
        around(1 - above, from_horizon, 0.025f + 0.03f * night * (1 - 0.7f * _air.overcast)),
        around(above, -from_horizon, slant), _block.sky_top, horizon, _block.sky_ground, _block.shadow_reach,
        _block.fog_glow, {limit, -0.75f * limit, _sunshine > 0.01f ? 0.f : 1.f, low}};
    for (std::size_t i = 0; i < std::size(rows); ++i)
        pack(_block.for_pixels + i * 2, rows[i]);
}

void ViewPass::_choose()
{
    if (_seen.eye.outlook)
        _buffers.outlook.gather(
            _tree, _seen.eye.place, _seen.eye.frustum, (_lens.top - _lens.bottom) * _block.picture.w);
    for (ShadowList& shadow : _shadow_lists) {
        shadow.list.choose(_buffers.things);
        shadow.list.finish();
    }
    if (_steps.has_lamp_shadows)
        _buffers.lamp_shadows.choose(_lights, _buffers.things, _seen.eye, _chip.meshes, _streams);
    _seen.choose(_buffers.things);
    _seen.finish();

    const bool is_wet = _air.background == Environment::SKY && _block.weather.x > 0.2f;
    _has_mirrors = _steps.detail > 0 && !_view
        && (is_wet || std::any_of(_seen.solid.begin(), _seen.solid.end(), [](const DrawList::Draw& draw) {
               return draw.material->is_mirror;
           }));

    std::vector<const Shared<Texture>*> textures;
    auto add = [&](const Shared<Texture>& texture) {
        if (texture)
            textures.push_back(&texture);
    };
    for (const std::vector<DrawList::Draw>* draws : {&_seen.solid, &_seen.blended})
        for (const DrawList::Draw& draw : *draws) {
            add(draw.material->picture);
            if (_steps.detail > 0) // else nothing shows it
                add(draw.material->normal_map);
            add(draw.material->emission_picture);
            for (const Material::Picture& picture : draw.material->pictures)
                add(picture.texture);
        }
    add(_air.open_sky);
    _chip.textures.prepare(textures);
    Chip::bind(Programs::OPEN_SKY, _chip.textures.id(_air.open_sky));
    // Of the sky's pictures many wait for the night. They are read when it is near.
    if (_air.sky && _tree.seconds() > 5 && _block.sun_direction.y < 0.2f)
        for (const Material::Picture& picture : _air.sky->pictures)
            if (picture.texture)
                _chip.textures.read_ahead(picture.texture);
}

// The nearest map is drawn anew in each frame, so only what this one sees of it counts: less than half.
static void keep_to_sight(const ShadowMaps& maps, const Lens& lens, float reach)
{
    constexpr float EDGE = 12; // pixels: softening looks beyond
    const Transform& in_texture = maps[0].texture_from_world;
    Box3 seen;
    seen.add(in_texture * lens.place.place());
    for (float x : {lens.left, lens.right})
        for (float y : {lens.bottom, lens.top})
            seen.add(in_texture * (lens.place * (Vector3{x, y, -1} * reach)));
    const float size = static_cast<float>(maps.size()), wide = size * static_cast<float>(maps.count());
    auto pixel = [size](float at) { return static_cast<int>(clamp(at, 0.f, size)); };
    const int left = pixel(seen.low.x * wide - EDGE), low = pixel(seen.low.y * size - EDGE);
    glScissor(left, low, pixel(seen.high.x * wide + EDGE) - left, pixel(seen.high.y * size + EDGE) - low);
}

void ViewPass::_draw_shadows()
{
    const ShadowMaps& maps = _buffers.shadows;
    Chip::bind(Programs::SHADOW, 0);
    for (const ShadowList& shadow : _shadow_lists) {
        maps.use(shadow.number);
        if (shadow.number == 0)
            keep_to_sight(maps, _lens, _block.shadow_reach.x);
        _chip.draw(shadow.list.solid, maps[shadow.number].clip_from_world, {}, {.is_depth_only = true});
    }
    glDisable(GL_SCISSOR_TEST);
    Chip::bind(Programs::SHADOW, maps.texture());
    if (_steps.has_lamp_shadows)
        _buffers.lamp_shadows.draw(_chip);
}

bool ViewPass::_has_soft_sky() const
{
    return _chip.is_software && _chip.has_bright_light && !_view && _air.background == Environment::SKY && _air.sky;
}

void ViewPass::_draw_sky(const PassStyle& style, const char* part)
{
    const Program& sky = _chip.programs.sky(_air.sky.get(), style, _air.fog_covers_sky, part);
    glUseProgram(sky.id);
    if (_air.sky)
        _chip.use(*_air.sky, sky);
    glDisable(GL_CULL_FACE);
    _chip.draw_whole(sky);
}

void ViewPass::_draw_scene()
{
    const double now = _tree.seconds();
    PassStyle style = _whole_style(_steps);
    if (_chip.is_software && !_settings.has_whole_programs)
        style = {.is_direct = style.is_direct,
            .detail = style.detail,
            .shadows = _buffers.shadows.count(),
            .has_moon = _block.moon_light.x > 0,
            .has_lamps = !_lights.lamps.empty(),
            .has_spots = _buffers.spots(_lights.has_spots, now),
            .has_lamp_shadows
            = _steps.has_lamp_shadows && _buffers.lamps_with_shadow(!_lights.with_shadow.empty(), now),
            .has_layers = _buffers.layers(_lights.has_layers, now),
            .is_dry = std::max(_block.weather.x, _block.weather.y) < 0.01f,
            .is_snowless = _block.weather.y < 0.01f};
    else if (_buffers.shadows.count())
        style.shadows = _buffers.shadows.count();
    style.is_patient = !_view && !_settings.lacks_nothing;
    if (_has_soft_sky()) {
        const int part = _steps.detail > 1 ? 2 : 3;
        _buffers.sky.fit(std::max(_buffers.scene.width / part, 1), std::max(_buffers.scene.height / part, 1),
            PictureBuffer::HALF_FLOATS);
        _buffers.sky.use();
        _draw_sky(style, "SOFT");
    }
    _buffers.scene.use();
    // A backdrop is a colour, not a light.
    const Vector3 back = _air.background == Environment::COLOR
        ? light_behind(linear(_air.background_color), _air.exposure)
        : Vector3{};
    if (_steps.has_bright_light)
        glClearColor(back.x, back.y, back.z, _air.background != Environment::TRANSPARENT);
    else
        glClearColor(_air.background_color.r, _air.background_color.g, _air.background_color.b,
            _air.background != Environment::TRANSPARENT);
    glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);

    _chip.draw(_seen.solid, _block.clip_from_eye, _seen.eye.place, style);
    _chip.end_stage("solid things");
    glDepthMask(false);
    if (_has_soft_sky()) {
        Chip::bind(Programs::ALBEDO, _buffers.sky.color);
        _draw_sky(style, "ENLARGED");
    } else if (_air.background == Environment::SKY) {
        _draw_sky(style);
    }
    _chip.end_stage("sky");
    _keep_depth();
    glEnable(GL_BLEND);
    _chip.draw(_seen.blended, _block.clip_from_eye, _seen.eye.place, style);
    glDisable(GL_BLEND);
    glDepthMask(true);
    _chip.end_stage("transparent things");
}

// For smoke and flashes, which fade where they meet solid things: what is drawn into can't be read.
void ViewPass::_keep_depth()
{
    const PictureBuffer &scene = _buffers.scene, &behind = _buffers.behind;
    if (std::none_of(_seen.blended.begin(), _seen.blended.end(),
            [](const DrawList::Draw& draw) { return mentions(draw.material->switches.c_str(), "ROUND_PLATE"); }))
        return;
    _buffers.behind.fit(scene.width, scene.height, PictureBuffer::BYTES, true);
    scene.copy_depth_to(behind);
    Chip::bind(Programs::BEHIND, behind.depth);
    scene.use();
}

void ViewPass::_find_corners()
{
    const PictureBuffer &scene = _buffers.scene, &rough = _buffers.corners[0], &even = _buffers.corners[1];
    for (PictureBuffer& corners : _buffers.corners)
        corners.fit((scene.width + 1) / 2, (scene.height + 1) / 2);
    _chip.step("CORNERS", rough, scene.depth);
    _chip.step("BLUR", even, rough.color);
    Chip::bind(Programs::NORMAL, even.color);
}

void ViewPass::_finish_picture()
{
    const PictureBuffer &scene = _buffers.scene, &finished = _buffers.finished;
    const bool fits = scene.width == finished.width && scene.height == finished.height;
    const PictureBuffer* colors = &scene;
    if (_steps.has_bright_light) {
        colors = fits && !_steps.smooths_edges ? &finished : &_buffers.toned;
        if (colors != &finished)
            _buffers.toned.fit(scene.width, scene.height);
        _light_to_colors(*colors);
    }
    if (_steps.smooths_edges) {
        if (!fits)
            _buffers.smoothed.fit(scene.width, scene.height);
        const PictureBuffer& smoothed = fits ? finished : _buffers.smoothed;
        _chip.step(fits ? "SMOOTH" : "SMOOTH SMALL", smoothed, colors->color);
        colors = &smoothed;
    }
    if (!fits)
        _chip.step(scene.width < finished.width ? "ENLARGE" : "COPY", finished, colors->color);
    else if (colors != &finished)
        scene.copy_to(finished);
}

void ViewPass::_light_to_colors(const PictureBuffer& to)
{
    const PictureBuffer& scene = _buffers.scene;
    PictureBuffer* glow = _buffers.glow;
    const bool glows = _air.has_glow && _air.glow > 0 && !_view;
    if (glows) {
        for (int i = 0; i < GLOW_STEPS; ++i) // from a quarter of the size on
            glow[i].fit(scene.width >> (i + 2), scene.height >> (i + 2), PictureBuffer::HALF_FLOATS);
        _chip.step("BRIGHT", glow[0], scene.color, texels(scene, 1, _air.glow_above));
        for (int i = 1; i < GLOW_STEPS; ++i)
            _chip.step("DOWN", glow[i], glow[i - 1].color, texels(glow[i], 0.5f));
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE);
        for (int i = GLOW_STEPS - 2; i >= 0; --i)
            _chip.step("UP", glow[i], glow[i + 1].color, texels(glow[i + 1], 0.7f, 0, 0.85f));
        glDisable(GL_BLEND);
    }
    std::string switches = glows ? "TONE_MAP GLOW" : "TONE_MAP";
    if (_steps.detail > 1 && !_view) {
        _find_corners();
        switches += " DARK_CORNERS";
    }
    if (_has_mirrors) {
        const PictureBuffer &sharp = _buffers.mirrors[0], &soft = _buffers.mirrors[1];
        for (PictureBuffer& mirrors : _buffers.mirrors)
            mirrors.fit((scene.width + 1) / 2, (scene.height + 1) / 2, PictureBuffer::HALF_FLOATS);
        Chip::bind(Programs::EMISSION, scene.depth);
        _chip.step("MIRRORS", sharp, scene.color);
        _chip.step("SOFT_MIRRORS", soft, sharp.color);
        Chip::bind(Programs::EMISSION, soft.color);
        switches += " MIRRORED";
    }
    _chip.step(switches.c_str(), to, scene.color, {}, glows ? glow[0].color : 0);
}

void ViewPass::_draw_labels()
{
    const int corners = _labels.prepare(_tree, _world, _block, _lights, _camera.layers);
    if (!corners)
        return;
    const PictureBuffer& to = _buffers.finished;
    const Program& program = _chip.programs.plain(Programs::LABEL, "");
    to.use();
    glUseProgram(program.id);
    Chip::bind(Programs::NOISE, _buffers.scene.depth);
    Chip::bind(Programs::ALBEDO, 0);
    _labels.bind();
    const FourFloats numbers{
        LetterField::WIDTH, LetterField::REACH, 1 / static_cast<float>(to.width), 1 / static_cast<float>(to.height)};
    glUniform4fv(program.location("numbers"), 1, &numbers.x);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDrawArrays(GL_TRIANGLES, 0, corners);
    glDisable(GL_BLEND);
    _chip.flush(corners / 3);
}

void ViewPass::_apply_filters()
{
    PictureBuffer &finished = _buffers.finished, &filtered = _buffers.filtered;
    for (ScreenFilter& filter : _tree.root().all(SCREEN_FILTERS)) {
        if (!filter.is_on || !filter.material.hook)
            continue;
        const Material& material = filter.material;
        const Program& program
            = _chip.programs.plain(Programs::POST, "FILTER " + material.switches, material.hook->surface);
        filtered.fit(finished.width, finished.height);
        filtered.use();
        glUseProgram(program.id);
        _chip.use(material, program);
        Chip::bind(Programs::ALBEDO, finished.color);
        _chip.draw_whole(program);
        finished.swap(filtered);
    }
}
