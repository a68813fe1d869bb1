#include "game/app/previews/vegetation_preview.h"

#include "base/calendar.h"
#include "base/random.h"
#include "base/text.h"
#include "game/app/previews/walker.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/maps/zedivavezid/worn_ground.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

constexpr int SIDE = 128, CELL = 16; // metres
constexpr double HALF = SIDE / 2.0;
constexpr double STEEPEST = 0.82; // upright part of the normal; nothing grows on steeper ground
constexpr double CONTRAST = 1.5;  // such noise seldom reaches the values between which plants begin
constexpr int ROCKS = 46, LOGS = 16, TRIES = 2000, ROUNDS = 4;

} // namespace

struct VegetationPreview::Kind {
    const char* name;
    GrassPlants::Plant first;
    int models;
    double per_m2;
    double frequency, from, to; // of the noise that says where it grows, and the values between which it begins
    double smallest, largest;
    double view; // how far it is seen, as a share of what the player chose
    std::uint32_t seed;
};
const VegetationPreview::Kind VegetationPreview::KINDS[] = {
    {"rasen", GrassPlants::LAWN, 2, 14, 0.045, -1.3, -0.95, 0.85, 1.3, 0.2, 10},
    {"gras", GrassPlants::TUFT, 3, 5, 0.045, -1.3, -0.95, 0.8, 1.5, 0.45, 11},
    {"gras_bluete", GrassPlants::FLOWER, 2, 0.8, 0.045, -0.1, 0.3, 0.8, 1.3, 0.45, 12},
    {"farn", GrassPlants::FERN, 2, 1.1, 0.1, 0.5, 0.62, 0.8, 1.45, 0.8, 13},
    {"pestwurz", GrassPlants::BUTTERBUR, 2, 1.3, 0.12, 0.55, 0.66, 0.8, 1.3, 0.7, 14},
};

VegetationPreview::VegetationPreview() : Node3D("Vegetationstest"), _plants(add<Node3D>("Pflanzen")) {}

void VegetationPreview::ready()
{
    if (!has_display())
        return;
    const CommandLine& line = tree().keep<CommandLine>();
    const auto quality = tree().keep<GraphicsSettings>().effective_quality();
    _density = quality == GraphicsSettings::LOW ? 0.3 : quality == GraphicsSettings::MEDIUM ? 0.6 : 1;
    _density = line.number("density", _density);
    _make_air();
    _lay_ground();
    _strew_things();
    _plant();
    _add_walker();
    _blow(!line.has("nowind"));
    if (line.has("shot"))
        print("Punkte:%s", _points);
    print("Vegetationstest: %d Pflanzen, Dichte %.2f, Sichtweite %.0f m", int(_count), _density,
        tree().keep<GraphicsSettings>().vegetation_distance);
    tree().keep<Display>().names_shot = true;
    if (line.has("shot"))
        _measure(line.whole("wait", ROUNDS));
}

// A fixed hour, so that two pictures can be compared.
void VegetationPreview::_make_air()
{
    Environment& air = add<Environment>();
    air.sky_top = {0.32, 0.5, 0.82};
    air.sky_horizon = {0.7, 0.78, 0.86};
    air.ground = {0.25, 0.3, 0.22};
    air.clouds = 0;
    air.ambient = air.sky_top.mixed(air.sky_horizon, 0.5);
    air.ambient_energy = 0.55f;
    air.has_fog = false;
    DirectionalLight& sun = add<DirectionalLight>("Sonne");
    sun.rotation = {float(radians(-42)), float(radians(38)), 0};
    sun.color = {1.0, 0.96, 0.88};
    sun.energy = 0.95f;
    sun.shadow_distance = 80;
}

// Ground

double VegetationPreview::_height_at(double x, double z) const { return 5 * _hills.at(x, z) + 0.3 * _bumps.at(x, z); }

Vector3 VegetationPreview::_normal_at(double x, double z) const
{
    constexpr double STEP = 0.6;
    return normalized({float(_height_at(x - STEP, z) - _height_at(x + STEP, z)), float(2 * STEP),
        float(_height_at(x, z - STEP) - _height_at(x, z + STEP))});
}

void VegetationPreview::_lay_ground()
{
    std::vector<float> heights;
    for (int row = 0; row <= SIDE; ++row)
        for (int column = 0; column <= SIDE; ++column)
            heights.push_back(float(_height_at(column - HALF, row - HALF)));
    Triangles field, ground;
    field.add_height_field(heights, SIDE + 1, 1);
    ground.add(field, Transform::at({float(-HALF), 0, float(-HALF)}));
    add<StaticBody>(Shape(ground, Shape::OPEN), WORLD, "BodenKollision");

    constexpr int PICTURE = 256;
    const Noise patches(100, 0.05, 4);
    Pixels bare(PICTURE, PICTURE);
    for (int y = 0; y < PICTURE; ++y)
        for (int x = 0; x < PICTURE; ++x) {
            const double worn = smooth_step(0.25, 0.5, patches.at(x * 0.5, y * 0.5)) * 0.8;
            bare.set(x, y, {worn, worn, worn});
        }
    Surface surface;
    surface.places = ground.corners;
    surface.indices.assign(ground.faces.begin(), ground.faces.end());
    surface.material = worn_ground(share<Texture>(std::move(bare)), {-HALF, -HALF, double(SIDE), double(SIDE)}, 0.1);
    add<MeshInstance>("Boden", share<Mesh>(std::move(surface)));
}

bool VegetationPreview::_is_taken(Vector2 place) const
{
    return std::any_of(_taken.begin(), _taken.end(),
        [&](const Circle& circle) { return (place - circle.centre).length() < circle.radius; });
}

void VegetationPreview::_strew_things()
{
    Random random(4242);
    _strew(random, GrassPlants::PEBBLE, 3, ROCKS, true);
    _strew(random, GrassPlants::LOG, 2, LOGS, false);
}

void VegetationPreview::_strew(Random& random, GrassPlants::Plant first, int models, int count, bool are_rocks)
{
    const Noise clusters(77, 0.03);
    const GrassPlants& plants = tree().keep<GrassPlants>();
    for (int tries = 0, handed = 0; tries < TRIES && handed < count; ++tries) {
        const double x = random.real(-0.45, 0.45) * SIDE, z = random.real(-0.45, 0.45) * SIDE;
        if (Vector2{x, z}.length() < 5 || (are_rocks && clusters.at(x, z) < -0.05))
            continue;
        const double size = are_rocks ? random.real(1.2, 3.2) : random.real(0.9, 1.3);
        const int model = random.whole(0, models - 1);
        ++handed;
        if (_is_taken({x, z}))
            continue;
        const Vector3 up = _normal_at(x, z), ahead = normalized(cross({1, 0, 0}, up));
        const Transform leaning
            = Transform::from_axes(cross(up, ahead), up, ahead, {float(x), float(_height_at(x, z)), float(z)});
        const Transform place
            = leaning * Transform::of({}, {0, float(random.real(0, TAU)), 0}, Vector3{1, 1, 1} * float(size));
        const Shared<Mesh>& mesh = plants.meshes[first + model];
        add<MeshInstance>(are_rocks ? "Fels" : "Totholz", mesh).set_local(place);
        Triangles solid, there;
        solid.add_hull(mesh->surfaces[0].places);
        there.add(solid, place);
        add<StaticBody>(Shape(there), WORLD, "Hindernis");
        _taken.push_back({{x, z}, are_rocks ? 0.55 * size * size : 1.2 * size});
        _remember((are_rocks ? "fels_" : "totholz_") + std::to_string(model + 1), {x, z});
    }
}

// Plants

void VegetationPreview::_plant()
{
    for (const Kind& kind : KINDS)
        for (int row = 0; row < SIDE / CELL; ++row)
            for (int column = 0; column < SIDE / CELL; ++column)
                _plant(kind, column, row);
}

void VegetationPreview::_plant(const Kind& kind, int column, int row)
{
    const GrassPlants& plants = tree().keep<GrassPlants>();
    const Noise where(kind.seed, kind.frequency, 2);
    Random random(
        std::uint64_t(column) * 73856093 ^ std::uint64_t(row) * 19349663 ^ std::uint64_t(kind.seed) * 83492791);
    std::vector<std::vector<InstancedMesh::Instance>> copies(std::size_t(kind.models));
    for (int i = 0; i < int(kind.per_m2 * CELL * CELL * _density); ++i) {
        const double x = -HALF + CELL * (column + random.share()), z = -HALF + CELL * (row + random.share());
        if (random.share() > smooth_step(kind.from, kind.to, CONTRAST * where.at(x, z)) || _normal_at(x, z).y < STEEPEST
            || _is_taken({x, z}))
            continue;
        if (std::abs(x) > 6)
            _remember(kind.name, {x, z});
        const int model = random.whole(0, kind.models - 1);
        const double size = random.real(kind.smallest, kind.largest), turn = random.real(0, TAU),
                     stretch = random.real(0.85, 1.2);
        copies[std::size_t(model)].push_back(
            {.place = Transform::of({float(x), float(_height_at(x, z) - 0.02), float(z)}, {0, float(turn), 0},
                 {float(size), float(size * stretch), float(size)})});
    }
    for (int model = 0; model < kind.models; ++model) {
        if (copies[std::size_t(model)].empty())
            continue;
        auto& mesh = _plants.add<InstancedMesh>("", plants.meshes[kind.first + model]);
        mesh.set(std::move(copies[std::size_t(model)]));
        mesh.shadow = Visual::NONE;
        GraphicsSettings::mark_vegetation(mesh, kind.view);
        _count += mesh.count();
    }
}

// Where --cam= finds one.
void VegetationPreview::_remember(const std::string& thing, Vector2 place)
{
    if (_points.find(" " + thing + " ") == std::string::npos)
        _points += format(" %s %.0f,%.0f;", thing, place.x, place.y);
}

void VegetationPreview::_blow(bool on)
{
    _has_wind = on;
    tree().keep<GrassPlants>().leaf->set("calm", on ? 0.f : 1.f);
}

// Who looks at it

void VegetationPreview::_add_walker()
{
    _walker = &add<Walker>(Walker::Manner{.walking = 3.4,
        .sprinting = 7,
        .flying_speed = 6.8,
        .flying_sprint = 14,
        .rounds_before_shot = ROUNDS,
        .widest = HALF - 1,
        .is_ghost = false});
    _walker->radius = 0.35f;
    _walker->height = 1.75f;
    _walker->shows = Walker::NO_PLACE;
    _walker->help
        = "WASD gehen  Shift rennen  Leertaste springen  G fliegen  F1 Wind  F2 Pflanzen an/aus  Esc Maus frei";
    _walker->put({0, float(_height_at(0, 0) + 0.3), 0}, 0);
    _walker->on_key(Keys::F1, [this] { _blow(!_has_wind); });
    _walker->on_key(Keys::F2, [this] { _plants.is_shown = !_plants.is_shown; });
    _walker->read_switches();
    if (tree().keep<CommandLine>().has("cam")) // told from the ground
        _walker->position.y += float(_height_at(_walker->position.x, _walker->position.z));
}

void VegetationPreview::frame(double)
{
    if (_walker)
        _walker->title = format("Vegetationstest   %d FPS   %d Pflanzen   Wind %s   Pflanzen %s",
            int(tree().keep<Display>().frames_per_second), int(_count), _has_wind ? "an" : "aus",
            _plants.is_shown ? "an" : "aus");
}

// In real time, whatever the game's own clock does while pictures are taken.
Task<> VegetationPreview::_measure(int rounds)
{
    constexpr int FIRST = 10; // until everything is on the graphics chip
    co_await after_frames(FIRST - 1);
    const double start = passed_seconds();
    const int pictures = std::max(rounds - FIRST, 1);
    co_await after_frames(pictures);
    const double seconds = std::max(passed_seconds() - start, 0.001);
    print("Mittlere Bildrate: %.0f FPS (%d Bilder in %.1f s)", pictures / seconds, pictures, seconds);
}
