#include "game/app/previews/gallery.h"

#include "base/text.h"
#include "gui/gui.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/offscreen_view.h"
#include "render/particles.h"
#include "render/screen_filter.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>

const std::vector<Gallery::Page> Gallery::PAGES = {
    {"materials", &Gallery::_materials},
    {"blending", &Gallery::_blending},
    {"lights", &Gallery::_lights},
    {"shadows", &Gallery::_lamp_shadows},
    {"particles", &Gallery::_particles},
    {"text", &Gallery::_text},
    {"instances", &Gallery::_instances},
    {"views", &Gallery::_views},
    {"weather", &Gallery::_weather},
    {"controls", &Gallery::_controls},
};

static const SurfaceHook LAVA{"lava", "", R"(
void surface(inout Surface s)
{
    vec4 n = noise(v_place.xy * 0.4 + vec2(0.0, seconds() * 0.02));
    float hot = smoothstep(0.45, 0.7, n.r * 0.6 + n.g * 0.5);
    s.albedo = vec3(0.05, 0.04, 0.04);
    s.emission = mix(vec3(0.0), vec3(5.0, 1.2, 0.1), hot);
})"};
static const SurfaceHook SWAY{"sway", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    world.x += sin(seconds() * 2.0 + local.y * 5.0) * 0.12;
})",
    ""};
static const SurfaceHook BENT_SCREEN{"bent", "", R"(
vec3 filtered(vec2 at)
{
    vec2 off = at - 0.5;
    float edge = dot(off, off);
    vec3 c = screen(at + off * edge * 0.15).rgb;
    return mix(c, vec3(dot(c, vec3(0.3, 0.6, 0.1))) * vec3(0.5, 1.0, 0.5), 0.8) * (1.0 - edge * 1.2);
})"};

static Shared<Material> material(Color albedo, float roughness = 0.6f)
{
    auto made = share<Material>();
    made->albedo = albedo;
    made->roughness = roughness;
    return made;
}

static Shared<Material> material(Color albedo, const Function<void(Material&)>& change)
{
    Shared<Material> made = material(albedo);
    change(*made);
    return made;
}

Gallery::Gallery() : Node3D("Galerie") {}

void Gallery::ready()
{
    const std::string wanted = tree().keep<CommandLine>().text("page");
    for (const Page& page : PAGES)
        if (wanted == page.name)
            return _show(page);
    if (!wanted.empty())
        for (const Page& page : PAGES)
            print("--page=%s", page.name);
    _show_next();
    call_every(4, [this] { _show_next(); });
}

void Gallery::_show_next() { _show(PAGES[static_cast<std::size_t>(_page++) % PAGES.size()]); }

void Gallery::_show(const Page& page)
{
    remove_children();
    tree().keep<SurfaceWeather>() = {};
    _exhibits = 0;
    _columns = 6;
    _distance = 1.6f;
    (this->*page.build)();
}

void Gallery::_light_day()
{
    add<Environment>();
    DirectionalLight& sun = add<DirectionalLight>("Sun");
    sun.rotation = {-0.8f, 0.6f, 0};
    sun.color = {1, 0.96, 0.88};
}

void Gallery::_light_night()
{
    Environment& air = add<Environment>();
    air.night = 1;
    air.sky_top = {0.02, 0.03, 0.08};
    air.sky_horizon = {0.06, 0.08, 0.14};
    air.ambient = {0.3, 0.36, 0.55};
    air.ambient_energy = 0.12f;
    air.fog = air.ground = air.sky_horizon;
    air.glow = 0.18f;
}

void Gallery::_add_floor(Color color)
{
    Surface floor = make_floor(2000, 2000, 500);
    floor.material = material(color, 0.9f);
    floor.material->order = 1;
    add<MeshInstance>("Boden", share<Mesh>(std::move(floor)));
}

Camera& Gallery::_look_from(Vector3 place, Vector3 at, float field_of_view)
{
    Camera& camera = add<Camera>();
    camera.position = place;
    camera.look_at(at);
    camera.field_of_view = field_of_view;
    camera.make_current();
    return camera;
}

void Gallery::_exhibit(std::string_view name, Owned<Visual> thing)
{
    const int column = _exhibits % _columns, row = _exhibits / _columns;
    ++_exhibits;
    const Vector3 place{(static_cast<float>(column) - static_cast<float>(_columns - 1) / 2) * _distance, 0.5f,
        static_cast<float>(row) * -_distance * 1.25f};
    thing->position += place;
    adopt(std::move(thing));
    Label3D& label = add<Label3D>("Name", std::string(name));
    label.position = place + Vector3{0, -0.38f, 0.62f};
    label.metres_per_pixel = 0.0036f;
    label.outline = 8;
}

void Gallery::_exhibit(std::string_view name, Surface shape, Shared<Material> look)
{
    auto thing = make<MeshInstance>("Stück", share<Mesh>(std::move(shape)));
    thing->material = std::move(look);
    _exhibit(name, std::move(thing));
}

void Gallery::_materials()
{
    _light_day();
    _add_floor({0.45, 0.46, 0.44});
    _look_from({0, 6.5f, 7.2f}, {0, 0, -1.9f}, 35);
    const Shared<Texture> planks = Texture::load("textures/bretter.jpg"),
                          plank_normals = Texture::load("textures/bretter_n.jpg"),
                          tiles = Texture::load("textures/dachziegel.jpg"),
                          tile_normals = Texture::load("textures/dachziegel_n.jpg");
    const Surface ball = make_sphere(0.5f, 32, 16);
    const Color white{0.9, 0.9, 0.9}, red{0.75, 0.15, 0.1}, gold{1, 0.77, 0.34};

    _exhibit("rau", ball, material(red, 1));
    _exhibit("glatt", ball, material(red, 0.15f));
    _exhibit("metallisch, rau", ball, material(gold, [](Material& m) { m.metallic = 1, m.roughness = 0.55f; }));
    _exhibit("metallisch, glatt", ball, material(gold, [](Material& m) { m.metallic = 1, m.roughness = 0.15f; }));
    _exhibit("leuchtet", ball, material({0.1, 0.1, 0.1}, [](Material& m) {
        m.emission = {1, 0.5, 0.1}, m.emission_energy = 4;
    }));
    _exhibit("unbeleuchtet", ball, material({0.2, 0.7, 0.4}, [](Material& m) { m.is_unshaded = true; }));

    _exhibit("Bild", make_box({0.9f, 0.9f, 0.9f}), material(white, [&](Material& m) { m.picture = planks; }));
    _exhibit("Bild und Relief", make_box({0.9f, 0.9f, 0.9f}),
        material(white, [&](Material& m) { m.picture = planks, m.normal_map = plank_normals; }));
    _exhibit("wiederholt", make_box({0.9f, 0.9f, 0.9f}), material(white, [&](Material& m) {
        m.picture = tiles, m.normal_map = tile_normals, m.picture_scale = {3, 3};
    }));
    _exhibit("von drei Seiten", ball,
        material(white, [&](Material& m) { m.picture = planks, m.mapping = Material::FROM_WORLD_AXES; }));
    _exhibit("eigene Achsen", ball, material(white, [&](Material& m) {
        m.picture = planks, m.mapping = Material::FROM_OWN_AXES, m.repeats_per_metre = 2;
    }));
    _exhibit("ohne Schatten", ball, material(white, [](Material& m) { m.receives_shadows = false; }));

    Surface open = make_cylinder(0.4f, 0.5f, 0.9f, 24, false);
    _exhibit("Vorderseiten", open, material(red, [](Material& m) { m.sides = Material::FRONT; }));
    _exhibit("Rückseiten", open, material(red, [](Material& m) { m.sides = Material::BACK; }));
    _exhibit("beide Seiten", open, material(red, [](Material& m) { m.sides = Material::BOTH; }));
    _exhibit("eigene Oberfläche", ball, material(white, [](Material& m) { m.hook = &LAVA; }));
    _exhibit("eigene Ecken", make_cylinder(0.3f, 0.3f, 1, 24),
        material({0.3, 0.5, 0.8}, [](Material& m) { m.hook = &SWAY; }));
    Surface colours = ball;
    for (std::size_t i = 0; i < colours.places.size(); ++i)
        colours.colors.push_back(
            Color(colours.places[i].x + 0.5, colours.places[i].y + 0.5, colours.places[i].z + 0.5));
    _exhibit("Eckenfarben", colours, material(WHITE));
}

void Gallery::_blending()
{
    _light_day();
    _add_floor({0.35, 0.42, 0.33});
    _look_from({0, 5, 7.4f}, {0, 0.1f, -0.9f}, 35);
    const Shared<Texture> disc = Texture::radial(64, {{0, 1}, {0.55f, 0.9f}, {1, 0}});
    const Surface ball = make_sphere(0.5f, 32, 16), plate = make_plate(1, 1);

    _exhibit("durchsichtig", ball,
        material({0.3, 0.6, 1, 0.4}, [](Material& m) { m.blend = Material::ALPHA, m.roughness = 0.1f; }));
    _exhibit(
        "addiert", ball, material({0.6, 0.3, 0.1}, [](Material& m) { m.blend = Material::ADD, m.is_unshaded = true; }));
    _exhibit("multipliziert", ball,
        material({0.9, 0.5, 0.5}, [](Material& m) { m.blend = Material::MULTIPLY, m.is_unshaded = true; }));
    _exhibit("ausgeschnitten", make_box({0.9f, 0.9f, 0.9f}), material({0.8, 0.7, 0.5}, [&](Material& m) {
        m.blend = Material::CUT_OUT, m.picture = disc, m.sides = Material::BOTH, m.cut_below = 0.95f;
    }));
    _exhibit("zur Kamera", plate, material({1, 0.8, 0.2}, [&](Material& m) {
        m.blend = Material::ALPHA, m.picture = disc, m.facing = Material::TO_CAMERA, m.is_unshaded = true;
    }));
    _exhibit("aufrecht zur Kamera", plate,
        material({0.4, 0.8, 1}, [&](Material& m) { m.facing = Material::UPRIGHT_TO_CAMERA, m.is_unshaded = true; }));

    _exhibit("durch Wände", make_sphere(0.3f), material({1, 0.2, 0.6, 0.7}, [](Material& m) {
        m.blend = Material::ALPHA, m.tests_depth = false, m.is_unshaded = true;
    }));
    auto faded = make<MeshInstance>("Stück", share<Mesh>(ball));
    faded->material = material({0.8, 0.3, 0.3});
    faded->opacity = 0.5f;
    _exhibit("halb da", std::move(faded));
    auto covered = make<MeshInstance>("Stück", share<Mesh>(ball));
    covered->material = material({0.5, 0.5, 0.5});
    covered->overlay = material({0, 1, 0.3, 0.5}, [](Material& m) { m.blend = Material::ALPHA, m.is_unshaded = true; });
    _exhibit("überzogen", std::move(covered));
    auto shadow = make<MeshInstance>("Stück", share<Mesh>(ball));
    shadow->shadow = Visual::ONLY;
    _exhibit("nur Schatten", std::move(shadow));
    auto light = make<MeshInstance>("Stück", share<Mesh>(ball));
    light->shadow = Visual::NONE;
    _exhibit("wirft keinen", std::move(light));
    auto tinted = make<MeshInstance>("Stück", share<Mesh>(ball));
    tinted->tint = {0.3, 0.9, 0.9};
    _exhibit("getönt", std::move(tinted));
}

void Gallery::_lights()
{
    _light_night();
    _add_floor({0.4, 0.4, 0.4});
    _look_from({0, 9, 22}, {0, 0, -4}, 50);
    const auto post = share<Mesh>(make_cylinder(0.08f, 0.06f, 2.4f, 8));
    const auto bulb = share<Mesh>(make_sphere(0.16f, 12, 6));
    for (int i = 0; i < 120; ++i) {
        const Vector3 place{static_cast<float>(i % 15 - 7) * 3.2f, 0, static_cast<float>(i / 15) * -4.f + 6};
        const double hue = i * 0.61803;
        const Color color{0.55 + 0.45 * std::sin(hue * 6.3), 0.55 + 0.45 * std::sin(hue * 6.3 + 2.1),
            0.55 + 0.45 * std::sin(hue * 6.3 + 4.2)};
        add<MeshInstance>("Pfosten", post).position = place + Vector3{0, 1.2f, 0};
        MeshInstance& head = add<MeshInstance>("Birne", bulb);
        head.position = place + Vector3{0, 2.5f, 0};
        head.material = material({0, 0, 0}, [&](Material& m) { m.emission = color, m.emission_energy = 4; });
        PointLight& lamp = add<PointLight>("Lampe");
        lamp.position = place + Vector3{0, 2.2f, 0};
        lamp.color = color;
        lamp.range = 4;
        lamp.energy = 0.6f;
    }
    for (int i = -1; i <= 1; ++i) {
        SpotLight& spot = add<SpotLight>("Strahler");
        spot.position = {static_cast<float>(i) * 6, 5, 12};
        spot.look_at({static_cast<float>(i) * 6, 0, 10});
        spot.range = 12;
        spot.energy = 2;
        spot.angle = 0.35f;
        spot.layers = i ? ~0u : 2; // the middle one leaves the floor dark
    }
}

// Four rooms without a roof and a front. The last lamp casts no shadows and shines into its neighbour's room.
void Gallery::_lamp_shadows()
{
    _light_night();
    _add_floor({0.4, 0.4, 0.4});
    _look_from({0, 7.5f, 12}, {0, 0.8f, -0.5f}, 42);
    const Shared<Material> plaster = material({0.75, 0.72, 0.68}, 0.9f), wood = material({0.5, 0.33, 0.2});
    auto box = [&](Vector3 size, Vector3 middle, const Shared<Material>& look) -> MeshInstance& {
        MeshInstance& made = add<MeshInstance>("Quader", share<Mesh>(make_box(size)));
        made.position = middle;
        made.material = look;
        return made;
    };
    constexpr float WIDE = 3.6f, DEEP = 4, HIGH = 2.5f, DOOR = 1;
    static const Color COLORS[] = {{1, 0.2, 0.15}, {1, 0.85, 0.6}, {0.4, 0.6, 1}, {0.4, 1, 0.5}};
    box({WIDE * 4, HIGH, 0.12f}, {0, HIGH / 2, -DEEP / 2}, plaster);
    for (int i = 0; i <= 4; ++i) {
        const float x = static_cast<float>(i - 2) * WIDE, behind = (DEEP - DOOR) / 2;
        box({0.12f, HIGH, behind}, {x, HIGH / 2, -DEEP / 2 + behind / 2}, plaster);
        box({0.12f, HIGH, behind}, {x, HIGH / 2, DEEP / 2 - behind / 2}, plaster);
        if (i == 4)
            break;
        const float middle = x + WIDE / 2;
        box({1, 0.06f, 0.7f}, {middle - 0.6f, 0.75f, -0.9f}, wood);
        for (int leg = 0; leg < 4; ++leg)
            box({0.06f, 0.75f, 0.06f},
                {middle - 0.6f + (leg & 1 ? 0.45f : -0.45f), 0.375f, -0.9f + (leg & 2 ? 0.3f : -0.3f)}, wood);
        MeshInstance& ball = add<MeshInstance>("Kugel", share<Mesh>(make_sphere(0.25f, 24, 12)));
        ball.position = {middle + 0.8f, 0.6f, 0.5f};
        ball.material = plaster;
        ball.tween(
            60, [&ball](double share) { ball.position.y = 0.6f + 0.3f * static_cast<float>(std::sin(share * 120)); });
        PointLight& lamp = add<PointLight>("Lampe");
        lamp.position = {middle, HIGH - 0.3f, 0};
        lamp.color = COLORS[i];
        lamp.range = 7;
        lamp.energy = 1.2f;
        lamp.has_shadow = i < 3;
    }
}

void Gallery::_particles()
{
    _light_day();
    _add_floor({0.25, 0.27, 0.3});
    _look_from({0, 3.6f, 9}, {0, 1, -1});
    _columns = 4;
    _distance = 2.4f;
    const Shared<Texture> puff = Texture::radial(64, {{0, 1}, {0.3f, 0.6f}, {1, 0}});
    auto look = [&](Material::Blend blend) {
        return material(WHITE, [&](Material& m) {
            m.picture = puff, m.blend = blend, m.is_unshaded = true, m.facing = Material::TO_CAMERA;
        });
    };
    auto emitter = [](int amount, double lifetime) {
        auto made = make<Particles>("Partikel", amount, lifetime);
        made->pre_run = lifetime;
        return made;
    };

    auto smoke = emitter(80, 3);
    smoke->from = {Particles::SPHERE, {0.15f, 0.1f, 0.15f}};
    smoke->speed = {0.4f, 0.8f};
    smoke->spread = 0.3f;
    smoke->plate = {0.5, 0.5};
    smoke->size_over_life = {{{0, 0.4f}, {1, 1.8f}}};
    smoke->color_over_life = {{{0, {0.4, 0.4, 0.4, 0}}, {0.15f, {0.5, 0.5, 0.5, 0.5}}, {1, {0.8, 0.8, 0.8, 0}}}};
    smoke->material = look(Material::ALPHA);
    _exhibit("Rauch", std::move(smoke));

    auto fire = emitter(60, 0.8);
    fire->from = {Particles::SPHERE, {0.2f, 0.05f, 0.2f}};
    fire->speed = {0.8f, 1.6f};
    fire->spread = 0.15f;
    fire->plate = {0.35, 0.35};
    fire->size_over_life = {{{0, 1}, {1, 0.2f}}};
    fire->color_over_life = {{{0, {1, 0.7, 0.25}}, {0.6f, {1, 0.25, 0.05}}, {1, {0.2, 0, 0, 0}}}};
    fire->material = look(Material::ADD);
    _exhibit("Feuer", std::move(fire));

    auto fountain = emitter(200, 1.4);
    fountain->speed = {3, 4};
    fountain->spread = 0.25f;
    fountain->acceleration = {0, -6, 0};
    fountain->plate = {0.07, 0.07};
    fountain->first_colors = {{1, 0.3, 0.3}, {0.3, 1, 0.4}, {0.4, 0.5, 1}, {1, 0.9, 0.3}};
    fountain->material = look(Material::ADD);
    _exhibit("Fontäne, Palette", std::move(fountain));

    auto halo = emitter(60, 2);
    halo->from = {Particles::RING, {}, 0.6f, 0.55f, 0.1f};
    halo->speed = {0.1f, 0.4f};
    halo->plate = {0.12, 0.12};
    halo->color_over_life = {{{0, {1, 0.9, 0.5, 0}}, {0.3f, {1, 0.9, 0.5}}, {1, {1, 0.6, 0.1, 0}}}};
    halo->material = look(Material::ADD);
    _exhibit("Ring", std::move(halo));

    auto snow = emitter(300, 3);
    snow->position = {0, 1.8f, 0};
    snow->from = {Particles::BOX, {0.9f, 0.1f, 0.9f}};
    snow->direction = -UP;
    snow->speed = {0.6f, 0.9f};
    snow->spread = 0.2f;
    snow->plate = {0.05, 0.05};
    snow->material = look(Material::ALPHA);
    _exhibit("Schnee aus einem Kasten", std::move(snow));

    auto burst = emitter(160, 1.2);
    burst->position = {0, 0.9f, 0};
    burst->is_one_shot = true;
    burst->explosiveness = 1;
    burst->pre_run = 0.45;
    burst->spread = static_cast<float>(PI);
    burst->speed = {2, 3};
    burst->damping = {2, 3};
    burst->plate = {0.06, 0.06};
    burst->material = look(Material::ADD);
    _exhibit("Knall, gebremst", std::move(burst));

    auto cubes = emitter(40, 2);
    cubes->mesh = share<Mesh>(make_box({0.12f, 0.12f, 0.12f}));
    cubes->speed = {2, 3};
    cubes->spread = 0.5f;
    cubes->acceleration = {0, -4, 0};
    cubes->shadow = Visual::CASTS;
    cubes->first_colors = {{0.8, 0.5, 0.3}, {0.5, 0.35, 0.2}};
    _exhibit("eigene Form", std::move(cubes));
}

void Gallery::_text()
{
    _light_day();
    _add_floor({0.4, 0.45, 0.4});
    _look_from({0, 1.8f, 6}, {0, 1.5f, 0}, 50);
    auto label = [&](Vector3 place, std::string text) -> Label3D& {
        Label3D& made = add<Label3D>("Schrift", std::move(text));
        made.position = place;
        return made;
    };
    Label3D& name = label({-2.2f, 2.7f, 0}, "Käthe Müßigbrodt");
    name.outline = 10;
    name.outline_color = {0, 0, 0, 0.8};
    Label3D& lines = label({0.4f, 2.6f, 0}, "Zwei Zeilen,\nmittig gesetzt");
    lines.size = 30;
    lines.color = {1, 0.85, 0.3};
    Label3D& sign = label({2.6f, 2.5f, 0}, "!");
    sign.size = 220;
    sign.outline = 36;
    sign.color = {1, 0.8, 0.1};
    sign.outline_color = {0.25, 0.12, 0};
    Label3D& symbols = label({-2, 2.1f, 0}, "★ ✔ ✈ → Größe · 12,5 %");
    symbols.size = 32;

    Surface board = make_box({2.4f, 0.5f, 0.05f});
    board.material = material({0.1, 0.25, 0.6});
    MeshInstance& plate = add<MeshInstance>("Schild", share<Mesh>(std::move(board)));
    plate.position = {-1.6f, 1.3f, 0};
    plate.rotation.y = 0.5f;
    Label3D& street = plate.add<Label3D>("Straße", "Dusterfallstraße");
    street.position.z = 0.03f;
    street.facing = Label3D::FIXED;
    street.is_lit = true;
    street.is_bold = true;
    street.size = 56;
    Surface wall = make_box({1.4f, 1.6f, 0.1f});
    wall.material = material({0.7, 0.65, 0.6});
    add<MeshInstance>("Wand", share<Mesh>(std::move(wall))).position = {1.6f, 0.8f, 0.5f};
    label({1.6f, 1.1f, -1}, "hinter der Wand").tests_depth = false;
    label({1.6f, 0.7f, -1}, "verdeckt");
    Label3D& constant = label({0.2f, 0.4f, 1}, "immer gleich groß");
    constant.keeps_screen_size = true;
    constant.metres_per_pixel = 0.0016f;
    constant.outline = 8;
}

void Gallery::_instances()
{
    _light_day();
    _add_floor({0.35, 0.45, 0.25});
    _look_from({0, 6, 24}, {0, 0, -20}, 55);
    auto cube = share<Mesh>(make_box({0.5f, 0.5f, 0.5f}));
    cube->far_versions = {{30, share<Mesh>(make_sphere(0.25f, 6, 3))}};
    InstancedMesh& field = add<InstancedMesh>("Feld", cube);
    std::vector<InstancedMesh::Instance> copies;
    for (int i = 0; i < 5000; ++i) {
        const float x = static_cast<float>(i % 100) - 50, z = static_cast<float>(i / 100) * -1.2f + 10;
        const float wave = std::sin(x * 0.3f) * std::cos(z * 0.3f);
        copies.push_back({Transform::of({x, 0.3f + wave * 0.6f + 0.6f, z}, {0, wave, 0}, {1, 1 + wave * 0.5f, 1}),
            Color(0.5 + 0.5 * wave, 0.4, 0.6 - 0.4 * wave), {}});
    }
    field.set(std::move(copies));
    field.to = 60;
    field.fade = 15;
}

void Gallery::_views()
{
    _light_day();
    _add_floor({0.5, 0.5, 0.5});
    _look_from({0, 1.7f, 5}, {0, 1.2f, 0}, 50);
    MeshInstance& ball = add<MeshInstance>("Kugel", share<Mesh>(make_sphere(0.4f)));
    ball.position = {-1, 0.4f, 1.5f};
    ball.material = material({0.9, 0.3, 0.2}, 0.3f);

    // A camera in the same world.
    OffscreenView& watch = add<OffscreenView>("Überwachung", 320, 240);
    watch.has_own_world = false;
    Camera& above = add<Camera>("Oben");
    above.position = {0, 6, 2.5f};
    above.look_at({0, 0, 1});
    watch.camera = above;
    // A world of its own, without a background.
    OffscreenView& studio = add<OffscreenView>("Studio", 320, 320);
    studio.add<Environment>().background = Environment::TRANSPARENT;
    DirectionalLight& light = studio.add<DirectionalLight>("Licht");
    light.rotation = {-0.6f, -0.7f, 0};
    if (auto model = Model::load("objects/anti_drohne.glb"))
        studio.adopt(build_model(*model)).rotation.y = 0.5f;
    Camera& portrait = studio.add<Camera>();
    portrait.position = {0, 0.25f, 0.6f};
    portrait.look_at({0, 0, 0});
    studio.camera = portrait;

    int number = 0;
    for (OffscreenView* view : {&watch, &studio}) {
        MeshInstance& screen = add<MeshInstance>("Bildschirm", share<Mesh>(make_plate(1.6f, number ? 1.6f : 1.2f)));
        screen.position = {number ? 1.2f : -0.9f, 1.5f, 0};
        screen.material = material(WHITE, [&](Material& m) {
            m.picture = view->picture(), m.is_unshaded = true, m.blend = number ? Material::ALPHA : Material::SOLID;
        });
        ++number;
    }
    add<ScreenFilter>("Filter", BENT_SCREEN);
}

void Gallery::_weather()
{
    _light_day();
    SurfaceWeather& weather = tree().keep<SurfaceWeather>();
    weather = {0.8f, 0.3f, 0.5f, 0};
    static const SurfaceHook GROUND{"gallery_ground", "", R"(
void surface(inout Surface s)
{
    vec4 a = noise(v_place.xz * 0.04), b = noise(v_place.xz * 0.3);
    float wet = weather_wet() * (1.0 - weather_snow());
    s.albedo = vec3(0.16, 0.15, 0.13) * (0.7 + 0.6 * b.g) * (1.0 - 0.45 * wet);
    s.rough = mix(0.9, mix(0.5, 0.1, smoothstep(0.45, 0.55, a.r)), wet);
    float snow = smoothstep(0.0, 0.3, weather_snow() * 1.4 - a.b);
    s.albedo = mix(s.albedo, vec3(0.64, 0.67, 0.75), snow);
    s.rough = mix(s.rough, 0.95, snow);
})"};
    Surface floor = make_floor(200, 200);
    floor.material = material(WHITE, [](Material& m) { m.hook = &GROUND, m.order = 1; });
    add<MeshInstance>("Boden", share<Mesh>(std::move(floor)));
    _look_from({0, 2, 8}, {0, 1, 0}, 60);
    Particles& rain = add<Particles>("Regen", 3000, 0.9);
    rain.position = {0, 7, 2};
    rain.from = {Particles::BOX, {14, 0.3f, 14}};
    rain.direction = -UP;
    rain.speed = {15, 18};
    rain.pre_run = 0.9;
    rain.plate = {0.008, 0.4};
    rain.material = material({0.82, 0.87, 0.95, 0.35},
        [](Material& m) { m.blend = Material::ALPHA, m.is_unshaded = true, m.facing = Material::UPRIGHT_TO_CAMERA; });
    if (auto well = Model::load("objects/zeitreise/gebaeude/Well.gltf"))
        adopt(build_model(*well));
}

void Gallery::_controls()
{
    _light_day();
    _look_from({0, 2, 8}, {0, 1, 0});
    Layer& layer = add<Layer>(1);
    Panel& panel = layer.add<Panel>(16).pin(At::CENTRE);
    panel.add<Label>("Bedienelemente").font(26).bold().color(layer.theme().title);
    Row& columns = panel.add<Row>(40);

    static bool ticked = true;
    static double share = 0.6;
    static int chosen = 1;
    Form& form = columns.add<Form>().width(420);
    form.heading("Werte");
    form.slider("Schieber", 0, 1, share);
    form.choice("Auswahl", {"Aus", "Schwach", "Stark"}, chosen);
    form.row("Zahl").add<NumberField>(0, 100, 42, " %");
    form.row("Farbe").add<ColorButton>(hex(0x8a5a2b));
    form.row("Text").add<TextField>("Käthe").longest(20);
    form.row("Suche").add<TextField>("Keller").placeholder("Suchen …").clearable();
    form.row("Leere Suche").add<TextField>().placeholder("Suchen …").clearable();
    form.row("Passwort").add<TextField>("geheim").masked();
    form.check("Angekreuzt", ticked);

    Column& buttons = columns.add<Column>().width(260);
    buttons.add<Label>("Knöpfe und Zeiger").font(19).bold().color(layer.theme().heading);
    buttons.add<Button>("Weiter").look(Theme::PRIMARY);
    buttons.add<Button>("Gewöhnlich");
    buttons.add<Button>("Gedrückt").down(true);
    buttons.add<Button>("Abgeschaltet").enabled(false);
    buttons.add<Button>("Leise").look(Theme::QUIET);
    buttons.add<Label>("Hand").centre().mouse(Mouse::TAKES).pointer(Pointer::HAND).look(Theme::CARD);
    buttons.add<Label>("Ziehen").centre().mouse(Mouse::TAKES).pointer(Pointer::MOVE).look(Theme::CARD);
}
