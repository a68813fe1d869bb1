#include "render/renderer.h"

#include "math/scalar.h"
#include "models/material.h"
#include "models/skeleton.h"
#include "render/camera.h"
#include "render/draw_list.h"
#include "render/environment.h"
#include "render/frame_block.h"
#include "render/gpu_textures.h"
#include "render/light_list.h"
#include "render/offscreen_view.h"
#include "render/picture_buffer.h"
#include "render/programs.h"
#include "scene/tree.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <epoxy/gl.h>
#include <unordered_map>

namespace {

constexpr float SUN_FACTOR = 2.1f, MOON_FACTOR = 2.4f; // what an energy of 1 means

struct Steps { // what a quality costs
    int shadows, shadow_size, detail;
    bool has_light_beyond_white, smooths_edges;
};
Steps steps_of(const RenderSettings& settings)
{
    switch (settings.quality) {
    case RenderSettings::LOW: return {0, 0, 0, false, false};
    case RenderSettings::MEDIUM: return {1, 1024, 1, true, false};
    default: return {3, 1024, 2, true, true};
    }
}

FourFloats linear4(Color color, float w = 0) { return four(linear(color), w); }
FourFloats as_written(Color c, float energy) { return {c.r * energy, c.g * energy, c.b * energy, 0}; }

void send(unsigned kind, unsigned buffer, const void* data, std::size_t size)
{
    glBindBuffer(kind, buffer);
    glBufferData(kind, static_cast<GLsizeiptr>(std::max<std::size_t>(size, 16)), nullptr, GL_STREAM_DRAW);
    if (size)
        glBufferSubData(kind, 0, static_cast<GLsizeiptr>(size), data);
}

unsigned new_buffer()
{
    unsigned id = 0;
    glGenBuffers(1, &id);
    return id;
}

unsigned table_texture()
{
    unsigned id = 0;
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    return id;
}

void bind(int unit, unsigned texture)
{
    glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
}

} // namespace

// The buffers of one picture.
struct Renderer::View {
    PictureBuffer scene, toned, finished, glow[6];
};

struct Renderer::Work {
    Work()
    {
        const char* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        is_software = name && std::strstr(name, "llvmpipe");
        textures.is_software = is_software;
        glGenVertexArrays(1, &no_corners);
        grid = table_texture();
        bones = table_texture();
    }
    ~Work()
    {
        for (unsigned* buffer : {&instances, &frame, &lamps})
            glDeleteBuffers(1, buffer);
        for (unsigned* texture : {&grid, &bones, &shadow_map})
            if (*texture)
                glDeleteTextures(1, texture);
        if (shadow_buffer)
            glDeleteFramebuffers(1, &shadow_buffer);
        glDeleteVertexArrays(1, &no_corners);
    }

    void fit_shadows(int maps, int size);
    void draw(const std::vector<DrawList::Draw>& draws, const Matrix4& clip_from_world, const PassStyle& pass);
    void draw_instances(const DrawList::Draw& draw);
    void use(const Material& material, const Program& program, const PassStyle& pass);
    void whole(const Program& program, const PictureBuffer& to, unsigned a, FourFloats numbers, unsigned b = 0);
    void flush(int triangles);
    void stage(const char* name);

    unsigned instances = new_buffer(), frame = new_buffer(), lamps = new_buffer();
    unsigned no_corners = 0, grid = 0, bones = 0;
    unsigned shadow_map = 0, shadow_buffer = 0;
    int shadow_maps = 0, shadow_size = 0;

    Programs programs;
    GpuMeshes meshes{instances};
    GpuTextures textures;
    View window;
    std::unordered_map<const OffscreenView*, Owned<View>> views;
    SceneList scene;
    LightList lights;
    FrameStreams streams;
    std::vector<DrawList::Draw> last_solid;
    bool is_software = false;
    int waiting_triangles = 0;
    RenderFigures figures;
    int pictures = 0;
};

// The software rasteriser's threads start only at a flush. On a phone a flush inside a pass is very dear.
void Renderer::Work::flush(int triangles)
{
    figures.triangles += triangles;
    ++figures.draws;
    if (is_software && (waiting_triangles += triangles) > 8000) {
        glFlush();
        waiting_triangles = 0;
    }
}

void Renderer::Work::fit_shadows(int maps, int size)
{
    if (!maps || (shadow_maps == maps && shadow_size == size))
        return;
    if (!shadow_map) {
        glGenTextures(1, &shadow_map);
        glGenFramebuffers(1, &shadow_buffer);
    }
    shadow_maps = maps;
    shadow_size = size;
    bind(Programs::SHADOW, shadow_map);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size * maps, size, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    for (unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glBindFramebuffer(GL_FRAMEBUFFER, shadow_buffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadow_map, 0);
    const unsigned none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
}

void Renderer::Work::use(const Material& m, const Program& program, const PassStyle& pass)
{
    auto set = [&](const char* name, const FourFloats& value) { glUniform4fv(program.location(name), 1, &value.x); };
    const Vector2 scale = m.picture_scale, offset = m.picture_offset;
    set("m_picture", {float(scale.x), float(scale.y), float(offset.x), float(offset.y)});
    set("m_albedo", linear4(m.albedo, m.albedo.a));
    set("m_surface", {m.roughness, m.metallic, m.specular, m.repeats_per_metre});
    set("m_emission", four(linear(m.emission) * m.emission_energy, m.cut_below));
    if (m.picture)
        bind(Programs::ALBEDO, textures.id(m.picture));
    if (m.normal_map && !pass.is_depth_only)
        bind(Programs::NORMAL, textures.id(m.normal_map));
    if (m.emission_picture && !pass.is_depth_only)
        bind(Programs::EMISSION, textures.id(m.emission_picture));
    for (const Material::Value& value : m.values)
        if (int place = program.location(value.name); place >= 0)
            glUniform4fv(place, static_cast<int>(value.numbers.size() / 4), value.numbers.data());
    int unit = Programs::FIRST_OF_HOOK;
    for (const Material::Picture& picture : m.pictures)
        if (int place = program.location(picture.name); place >= 0) {
            bind(unit, textures.id(picture.texture));
            glUniform1i(place, unit++);
        }
}

void Renderer::Work::draw_instances(const DrawList::Draw& draw)
{
    const GpuSurface& surface = *draw.surface;
    const int one = surface.index_count / 3;
    // Software: a large draw in pieces, so that all threads get to work.
    const int at_once = is_software ? std::max(1, 12000 / one) : draw.count;
    glBindVertexArray(surface.vertex_array);
    for (int done = 0; done < draw.count; done += at_once) {
        const int count = std::min(at_once, draw.count - done);
        point_at_instances(instances, draw.first + done);
        glDrawElementsInstanced(GL_TRIANGLES, surface.index_count, GL_UNSIGNED_INT, nullptr, count);
        flush(one * count);
    }
}

void Renderer::Work::draw(const std::vector<DrawList::Draw>& draws, const Matrix4& clip_from_world, const PassStyle& pass)
{
    const Program* program = nullptr;
    const Material* material = nullptr;
    for (const DrawList::Draw& draw : draws) {
        const Material& m = *draw.material;
        const Program& wanted
            = programs.surface(m, pass, {draw.surface->influences, draw.is_faded, draw.surface->has_extra});
        if (&wanted != program) {
            program = &wanted;
            glUseProgram(program->id);
            glUniformMatrix4fv(program->location("clip_from_world"), 1, false, clip_from_world.m);
            material = nullptr;
        }
        if (&m != material) {
            material = &m;
            use(m, *program, pass);
            if (m.sides == Material::BOTH || m.facing != Material::AS_BUILT) {
                glDisable(GL_CULL_FACE);
            } else {
                glEnable(GL_CULL_FACE);
                glCullFace(m.sides == Material::FRONT ? GL_BACK : GL_FRONT);
            }
            if (!pass.is_depth_only) {
                (m.tests_depth ? glEnable : glDisable)(GL_DEPTH_TEST);
                if (m.blend == Material::ADD)
                    glBlendFunc(GL_SRC_ALPHA, GL_ONE);
                else if (m.blend == Material::MULTIPLY)
                    glBlendFunc(GL_DST_COLOR, GL_ZERO);
                else if (m.blend == Material::ALPHA)
                    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                else
                    glBlendFunc(GL_ONE, GL_ZERO);
            }
        }
        glFrontFace(draw.is_mirrored ? GL_CCW : GL_CW);
        draw_instances(draw);
    }
    glFrontFace(GL_CW);
}

void Renderer::Work::whole(const Program& program, const PictureBuffer& to, unsigned a, FourFloats numbers, unsigned b)
{
    to.use();
    glUseProgram(program.id);
    glUniform4fv(program.location("numbers"), 1, &numbers.x);
    if (b)
        bind(Programs::NOISE, b);
    bind(Programs::ALBEDO, a);
    glBindVertexArray(no_corners);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++figures.draws;
}

namespace {

// Where a camera stands and how wide it sees.
struct Lens {
    Transform place; // without its scale
    float left, right, bottom, top; // one metre ahead
    float nearest, farthest;

    Lens(const Camera& camera, float aspect, float farthest_of_all) : nearest(camera.nearest), farthest(camera.farthest)
    {
        const Transform world = camera.world();
        place = Transform::from_axes(
            normalized(world.axis(0)), normalized(world.axis(1)), normalized(world.axis(2)), world.place());
        if (farthest_of_all > 0)
            farthest = std::min(farthest, farthest_of_all);
        farthest = std::max(farthest, nearest * 2);
        float half = std::tan(static_cast<float>(radians(camera.field_of_view)) / 2), x = 0, y = 0;
        if (camera.off_axis.height > 0) {
            half = camera.off_axis.height / 2 / nearest;
            x = static_cast<float>(camera.off_axis.offset.x) / nearest;
            y = static_cast<float>(camera.off_axis.offset.y) / nearest;
        }
        left = x - half * aspect;
        right = x + half * aspect;
        bottom = y - half;
        top = y + half;
    }
    Matrix4 clip_from_world() const
    {
        return Matrix4::perspective(left, right, bottom, top, nearest, farthest) * Matrix4::from(place.inverse());
    }
    float half_diagonal() const { return std::hypot((right - left) / 2, (top - bottom) / 2); }
};

struct ShadowMap {
    Matrix4 clip_from_world, map_from_world;
};

// A ball round a part of the view, seen from the sun and moved by whole pixels only, so that shadows don't crawl.
ShadowMap shadow_map(const Lens& lens, Vector3 to_sun, float from, float to, int number, int count, int size)
{
    const Vector3 ahead = lens.place.forward();
    float radius = std::hypot((to - from) / 2, to * lens.half_diagonal()), middle = (from + to) / 2;
    radius = std::min(to, radius);
    if (count == 1) {
        radius = to * 0.62f;
        middle = to * 0.55f;
    }
    const Vector3 up = std::fabs(to_sun.y) > 0.99f ? Vector3{1, 0, 0} : UP;
    const Transform sun_from_world = Transform::looking({}, -to_sun, up).inverse();
    Vector3 centre = sun_from_world * (lens.place.place() + ahead * middle);
    const float pixel = 2 * radius / static_cast<float>(size);
    centre.x = std::floor(centre.x / pixel) * pixel;
    centre.y = std::floor(centre.y / pixel) * pixel;
    ShadowMap out;
    out.clip_from_world = Matrix4::parallel(centre.x - radius, centre.x + radius, centre.y - radius, centre.y + radius,
                              -centre.z - radius - 150, -centre.z + radius)
        * Matrix4::from(sun_from_world);
    Matrix4 into_map;
    const float share = 1.f / static_cast<float>(count);
    into_map.m[0] = 0.5f * share;
    into_map.m[5] = into_map.m[10] = 0.5f;
    into_map.m[12] = (static_cast<float>(number) + 0.5f) * share;
    into_map.m[13] = into_map.m[14] = 0.5f;
    out.map_from_world = into_map * out.clip_from_world;
    return out;
}

} // namespace

Renderer::Renderer() : _work(make<Work>()) {}
Renderer::~Renderer() = default;

unsigned Renderer::frame_buffer() const { return _work->window.finished.frame_buffer; }

void Renderer::draw(Tree& tree, int width, int height)
{
    const auto start = std::chrono::steady_clock::now();
    Work& work = *_work;
    work.figures = {};
    for (OffscreenView& view : tree.root().all(OFFSCREEN_VIEWS)) {
        if (view.update == OffscreenView::NEVER || !view.camera)
            continue;
        Owned<View>& buffers = work.views[&view];
        if (!buffers)
            buffers = make<View>();
        buffers->finished.fit(view.width, view.height);
        _draw_view(tree, *buffers, view.has_own_world ? &view : nullptr, view.camera.get());
        work.textures.set_id(view.picture(), buffers->finished.color);
        if (view.update == OffscreenView::ONCE)
            view.update = OffscreenView::NEVER;
    }
    work.window.finished.fit(width, height);
    _draw_view(tree, work.window, nullptr, current_camera(tree));
    if (++work.pictures % 256 == 0) {
        work.meshes.forget_unused();
        work.textures.forget_unused();
    }
    work.figures.programs = work.programs.made();
    work.figures.milliseconds
        = std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - start).count();
    tree.keep<RenderFigures>() = work.figures;
}

void Renderer::_draw_view(Tree& tree, View& view, const OffscreenView* world, const Camera* camera)
{
    Work& work = *_work;
    const RenderSettings& settings = tree.keep<RenderSettings>();
    const bool is_window = &view == &work.window;
    const int width = view.finished.width, height = view.finished.height;
    if (!camera) {
        view.finished.use();
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        return;
    }

    static const Environment DEFAULT;
    const Environment* air = camera->environment.get();
    if (!air) {
        air = &DEFAULT;
        for (Environment& environment : tree.root().all(ENVIRONMENTS))
            if (environment._view(environment) == world)
                air = &environment;
    }

    Steps steps = steps_of(settings);
    if (!is_window)
        steps.shadows = std::min(steps.shadows, 1);
    const float scale = is_window ? clamp(settings.scale, 0.1f, 1.f) : 1;
    view.scene.fit(static_cast<int>(std::lround(static_cast<float>(width) * scale)),
        static_cast<int>(std::lround(static_cast<float>(height) * scale)),
        steps.has_light_beyond_white ? PictureBuffer::HALF_FLOATS : PictureBuffer::BYTES, true);
    const Lens lens(*camera, static_cast<float>(width) / static_cast<float>(std::max(height, 1)), settings.farthest);
    const Vector3 eye = lens.place.place();

    work.scene.gather(tree, world);
    work.lights.gather(tree, world, eye, settings.light_distance);
    work.streams.instances.clear();
    work.streams.figures.clear();

    // --- What all programs read ---
    FrameBlock block;
    const SurfaceWeather& weather = tree.keep<SurfaceWeather>();
    block.view_projection = lens.clip_from_world();
    block.camera = four(eye, static_cast<float>(std::fmod(tree.seconds(), 3600.0)));
    block.camera_right = four(lens.place.axis(0));
    block.camera_up = four(lens.place.axis(1));
    block.camera_forward = four(lens.place.forward());
    block.lens = {(lens.right - lens.left) / 2, (lens.top - lens.bottom) / 2, (lens.right + lens.left) / 2,
        (lens.top + lens.bottom) / 2};
    block.weather = {weather.wet, weather.snow, weather.wind, weather.track_time};
    block.sky_top = linear4(air->sky_top);
    block.sky_horizon = linear4(air->sky_horizon);
    block.sky_ground = linear4(air->ground);
    // Ambient and moonlight as written: made linear, shade and night turn blue-black.
    block.ambient = as_written(air->ambient, air->ambient_energy * (1.1f + 1.3f * air->night));
    block.fog = linear4(air->fog, air->has_fog ? air->fog_density * settings.fog_factor : 0);
    block.light_grid = work.lights.place;
    block.picture = {static_cast<float>(view.scene.width), static_cast<float>(view.scene.height),
        1 / static_cast<float>(view.scene.width), 1 / static_cast<float>(view.scene.height)};
    block.look = {air->exposure, air->glow, air->night, air->clouds};
    block.sun_direction = {0, 1, 0, 0};
    block.moon_direction = {0, -1, 0, 0};
    const DirectionalLight* sun = work.lights.sun;
    if (sun) {
        block.sun_direction = four(-normalized(sun->world().forward()));
        block.sun_light = four(linear(sun->color) * (sun->energy * SUN_FACTOR), sun->has_highlights);
    }
    if (const DirectionalLight* moon = work.lights.moon) {
        block.moon_direction = four(-normalized(moon->world().forward()));
        block.moon_light = as_written(moon->color, moon->energy * MOON_FACTOR);
    }

    // --- Who is seen by the sun and by the camera ---
    int maps = sun && sun->has_shadow && sun->shadow_distance > 0 ? steps.shadows : 0;
    if (sun && sun->has_single_map)
        maps = std::min(maps, 1);
    work.fit_shadows(maps, steps.shadow_size);
    std::vector<DrawList> shadow_lists;
    ShadowMap shadows[3];
    if (maps) {
        float reach = sun->shadow_distance;
        if (settings.quality == RenderSettings::MEDIUM)
            reach = std::min(reach, 50.f);
        const float ends[3] = {maps == 1 ? reach : reach * 0.11f, reach * 0.36f, reach};
        block.shadow_reach = {ends[0], ends[1], ends[2], 1 / static_cast<float>(steps.shadow_size)};
        block.sun_direction.w = static_cast<float>(maps);
        const Vector3 to_sun{block.sun_direction.x, block.sun_direction.y, block.sun_direction.z};
        for (int i = 0; i < maps; ++i) {
            shadows[i] = shadow_map(lens, to_sun, i ? ends[i - 1] * 0.85f : 0, ends[i], i, maps, steps.shadow_size);
            block.shadow_from_world[i] = shadows[i].map_from_world;
            DrawList::Eye from_sun{eye, Frustum(shadows[i].clip_from_world), camera->layers, true};
            if (maps == 3) {
                from_sun.small_until = ends[i] * 1.05f;
                from_sun.smallest_near = i ? ends[i - 1] * 0.7f : 0;
            }
            shadow_lists.emplace_back(from_sun, work.meshes, work.streams);
            shadow_lists.back().choose(work.scene);
            shadow_lists.back().finish();
        }
    }
    DrawList seen({eye, Frustum(block.view_projection), camera->layers, false, lens.farthest}, work.meshes, work.streams);
    seen.choose(work.scene);
    seen.finish();

    // --- To the chip ---
    std::vector<const Shared<Texture>*> textures;
    for (const std::vector<DrawList::Draw>* draws : {&seen.solid, &seen.blended})
        for (const DrawList::Draw& draw : *draws) {
            for (const Shared<Texture>* texture :
                {&draw.material->picture, &draw.material->normal_map, &draw.material->emission_picture})
                if (*texture)
                    textures.push_back(texture);
            for (const Material::Picture& picture : draw.material->pictures)
                if (picture.texture)
                    textures.push_back(&picture.texture);
        }
    std::sort(textures.begin(), textures.end(), [](auto* a, auto* b) { return a->get() < b->get(); });
    textures.erase(std::unique(textures.begin(), textures.end(), [](auto* a, auto* b) { return *a == *b; }), textures.end());
    work.textures.prepare(textures);
    send(GL_ARRAY_BUFFER, work.instances, work.streams.instances.data(), work.streams.instances.size() * sizeof(GpuInstance));
    send(GL_UNIFORM_BUFFER, work.frame, &block, sizeof block);
    work.lights.lamps.resize(LightList::MOST * 3);
    send(GL_UNIFORM_BUFFER, work.lamps, work.lights.lamps.data(), work.lights.lamps.size() * sizeof(FourFloats));
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, work.frame);
    glBindBufferBase(GL_UNIFORM_BUFFER, 1, work.lamps);
    bind(Programs::GRID, work.grid);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8UI, LightList::CELLS * 2, LightList::CELLS, 0, GL_RGBA_INTEGER,
        GL_UNSIGNED_BYTE, work.lights.grid.data());
    bind(Programs::BONES, work.bones);
    if (!work.streams.figures.empty()) {
        std::size_t joints = 1;
        for (const FrameStreams::Figure& figure : work.streams.figures)
            joints = std::max(joints, figure.bones.size());
        std::vector<Transform> rows(joints * work.streams.figures.size());
        for (std::size_t i = 0; i < work.streams.figures.size(); ++i)
            std::copy(work.streams.figures[i].bones.begin(), work.streams.figures[i].bones.end(),
                rows.begin() + static_cast<std::ptrdiff_t>(i * joints));
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, static_cast<int>(joints * 3),
            static_cast<int>(work.streams.figures.size()), 0, GL_RGBA, GL_FLOAT, rows.data());
    }
    bind(Programs::NOISE, work.textures.noise());

    // --- Shadows, then the scene ---
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    glFrontFace(GL_CW);
    PassStyle style;
    if (maps) {
        glBindFramebuffer(GL_FRAMEBUFFER, work.shadow_buffer);
        bind(Programs::SHADOW, 0);
        style.is_depth_only = true;
        glViewport(0, 0, work.shadow_size * maps, work.shadow_size);
        glClear(GL_DEPTH_BUFFER_BIT);
        for (int i = 0; i < maps; ++i) {
            glViewport(i * work.shadow_size, 0, work.shadow_size, work.shadow_size);
            glEnable(GL_SCISSOR_TEST); // the software rasteriser draws over the edge of a viewport otherwise
            glScissor(i * work.shadow_size, 0, work.shadow_size, work.shadow_size);
            work.draw(shadow_lists[static_cast<std::size_t>(i)].solid, shadows[i].clip_from_world, style);
        }
        glDisable(GL_SCISSOR_TEST);
    }
    bind(Programs::SHADOW, work.shadow_map);
    style = {false, !steps.has_light_beyond_white, steps.detail, maps, work.lights.has_spots};

    view.scene.use();
    const FourFloats back = air->background == Environment::COLOR ? linear4(air->background_color, 1) : FourFloats{};
    if (steps.has_light_beyond_white || air->background != Environment::COLOR)
        glClearColor(back.x, back.y, back.z, air->background == Environment::TRANSPARENT ? 0 : 1);
    else
        glClearColor(air->background_color.r, air->background_color.g, air->background_color.b, 1);
    glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
    work.draw(seen.solid, block.view_projection, style);
    glEnable(GL_DEPTH_TEST);
    if (air->background == Environment::SKY) {
        const Program& program = work.programs.sky(air->sky.get(), style, air->fog_covers_sky);
        glUseProgram(program.id);
        if (air->sky)
            work.use(*air->sky, program, style);
        glDisable(GL_CULL_FACE);
        glDepthMask(false);
        glBindVertexArray(work.no_corners);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    if (!seen.blended.empty()) {
        glDepthMask(false);
        glEnable(GL_BLEND);
        work.draw(seen.blended, block.view_projection, style);
        glDisable(GL_BLEND);
    }
    glDepthMask(true);
    if (is_window)
        work.last_solid = seen.solid;

    // --- From light to a picture ---
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    const PictureBuffer& scene = view.scene;
    const bool fits = scene.width == width && scene.height == height;
    unsigned picture = scene.color;
    auto texel = [](const PictureBuffer& of, float by, float z = 0, float w = 0) {
        return FourFloats{by / static_cast<float>(of.width), by / static_cast<float>(of.height), z, w};
    };
    if (steps.has_light_beyond_white) {
        const bool glows = air->has_glow && is_window;
        if (glows) {
            for (int i = 0; i < 6; ++i)
                view.glow[i].fit(scene.width >> (i + 1), scene.height >> (i + 1), PictureBuffer::SMALL_FLOATS);
            work.whole(work.programs.plain(Programs::POST, "BRIGHT"), view.glow[0], scene.color, texel(scene, 1, air->glow_above));
            for (int i = 1; i < 6; ++i)
                work.whole(work.programs.plain(Programs::POST, "DOWN"), view.glow[i], view.glow[i - 1].color,
                    texel(view.glow[i], 0.5f));
            glEnable(GL_BLEND);
            glBlendFunc(GL_ONE, GL_ONE);
            for (int i = 4; i >= 0; --i)
                work.whole(work.programs.plain(Programs::POST, "UP"), view.glow[i], view.glow[i + 1].color,
                    texel(view.glow[i + 1], 0.7f, 0, 0.85f));
            glDisable(GL_BLEND);
        }
        const bool is_last = fits && !(steps.smooths_edges && is_window);
        if (!is_last)
            view.toned.fit(scene.width, scene.height);
        const PictureBuffer& to = is_last ? view.finished : view.toned;
        std::string switches = glows ? "TONE_MAP GLOW" : "TONE_MAP";
        if (!is_window)
            switches += " KEEP_ALPHA";
        work.whole(work.programs.plain(Programs::POST, switches), to, scene.color, {}, glows ? view.glow[0].color : 0);
        picture = is_last ? 0 : to.color;
    }
    if (picture)
        work.whole(work.programs.plain(Programs::POST, steps.smooths_edges && is_window ? "SMOOTH" : "COPY"), view.finished,
            picture, texel(scene, 1));
    glActiveTexture(GL_TEXTURE0);
}

void Renderer::draw_flat() {}

Pixels Renderer::read() const
{
    const PictureBuffer& from = _work->window.finished;
    Pixels out(from.width, from.height);
    std::vector<unsigned char> rows(out.rgba.size());
    glBindFramebuffer(GL_FRAMEBUFFER, from.frame_buffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, from.width, from.height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    const std::size_t row = static_cast<std::size_t>(from.width) * 4;
    for (int y = 0; y < from.height; ++y)
        std::copy_n(&rows[static_cast<std::size_t>(from.height - 1 - y) * row], row, &out.rgba[static_cast<std::size_t>(y) * row]);
    return out;
}
