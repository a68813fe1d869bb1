#include "game/maps/village/village_meadow.h"

#include "base/calendar.h"
#include "base/random.h"
#include "base/text.h"
#include "game/core/graphics_settings.h"
#include "math/noise.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/workers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double GROWN_TO = 125, GONE_FROM = 150, CHECK_SECONDS = 0.25; // metres, further than one sees grass
constexpr int MAX_TASKS = 4;
constexpr double LAWN_PER_M2 = 7, GRASS_PER_M2 = 1.6, FLOWER_SHARE = 0.12, EDGE = 146.8; // inside the palisade
constexpr int OUTERMOST = int(VillageLand::HALF) / MeadowPlan::CELL + 1;                 // square
constexpr int PEBBLES = 12, PATH_STONES = 90;                                            // a square

constexpr struct {
    const char* kind;
    double radius;
} ROOM[] = {{"bank", 1.5}, {"barriere", 2.2}, {"brunnen", 3}, {"deckung", 1.6}, {"fackel", 0.5}, {"feld_gruen", 4.6},
    {"feld_weizen", 4.6}, {"feuer", 2.2}, {"fuhrwerk", 4.5}, {"haus", 6.5}, {"heu_eckig", 1.6}, {"heu_rund", 1.4},
    {"pfosten", 0.5}, {"podest", 4}, {"scheibe", 1}, {"scheune", 7.5}, {"schuppen", 5.5}, {"stand", 2.6},
    {"tafel", 3.6}, {"tafel_sage", 1.6}, {"traenke", 6}, {"vivianit", 1.2}, {"windfahne", 0.8}, {"zaun", 1.3}};

struct Range {
    double least, most;
};

} // namespace

void MeadowPlan::keep_free(const Record& object)
{
    const Vector2 place{object.number("x"), object.number("z")};
    std::string kind = object.text("typ", object.text("type"));
    if (kind == "area" && object.flag("cqb") && object.text("form", "rechteck") == "rechteck") {
        const Vector2 half{object.number("breite", 10) / 2 + 1, object.number("tiefe", 10) / 2 + 1};
        _yards.push_back({place.x - half.x, place.y - half.y, 2 * half.x, 2 * half.y});
    }
    if (kind.starts_with("zr_"))
        kind.erase(0, 3);
    for (const auto& row : ROOM)
        if (kind == row.kind)
            _taken.push_back({place, row.radius});
}

MeadowPlan::Grown MeadowPlan::grow(int x, int z) const
{
    using P = GrassPlants;
    Grown square;
    Random random(std::uint64_t(x * std::int64_t(73856093) ^ z * std::int64_t(19349663)));
    const Noise patches(21, 0.02);
    const Vector2 corner{double(x * CELL), double(z * CELL)}, middle = corner + Vector2{CELL / 2.0, CELL / 2.0};
    std::vector<Circle> near;
    for (const Circle& circle : _taken)
        if ((circle.centre - middle).length() < circle.radius + 12)
            near.push_back(circle);

    const auto somewhere = [&] {
        const double east = random.real(0, CELL), south = random.real(0, CELL);
        return corner + Vector2{east, south};
    };
    const auto is_free = [&](Vector2 at) {
        return std::max(std::abs(at.x), std::abs(at.y)) < EDGE
            && std::none_of(_yards.begin(), _yards.end(), [&](const Rect& yard) { return yard.contains(at); })
            && std::none_of(near.begin(), near.end(), [&](auto& c) { return (at - c.centre).length() <= c.radius; });
    };
    const auto has_grass = [&](Vector2 at) { // none where people walk
        const double away = land.path_value(at);
        return away >= 1.7 || (away > 0.95 && random.share() < (away - 0.95) / 0.75);
    };
    const auto add = [&](P::Plant kind, Vector2 at, Range sizes, double flat = 0, double sunk = 0.01) {
        const double size = random.real(sizes.least, sizes.most);
        const double height = size * (flat > 0 ? flat * random.real(0.7, 1.2) : random.real(0.9, 1.15));
        square.plants[kind].push_back(
            {.place = Transform::of(lifted(at, land.height_at(at.x, at.y) - sunk), {0, float(random.real(0, TAU)), 0},
                 {float(size), float(height), float(size)})});
    };

    for (int i = 0; i < int(LAWN_PER_M2 * density * CELL * CELL); ++i)
        if (const Vector2 at = somewhere(); is_free(at) && has_grass(at))
            add(random.chance(0.5) ? P::LAWN : P::LAWN_2, at, {0.85, 1.3});
    for (int i = 0; i < int(GRASS_PER_M2 * density * CELL * CELL); ++i) {
        const Vector2 at = somewhere();
        if (!is_free(at) || !has_grass(at) || random.share() > mix(0.45, 1, (patches.at(at.x, at.y) + 1) / 2))
            continue;
        if (random.chance(FLOWER_SHARE))
            add(random.chance(0.5) ? P::FLOWER : P::FLOWER_2, at, {0.8, 1.5});
        else
            add(P::Plant(P::TUFT + random.whole(0, 2)), at, {0.8, 1.5});
    }
    for (int i = 0; i < PEBBLES; ++i)
        if (const Vector2 at = somewhere(); is_free(at))
            add(P::PEBBLE, at, {0.05, 0.2}, 0.5, 0.015);
    for (int i = 0; i < PATH_STONES; ++i) {
        const Vector2 at = somewhere();
        const double away = land.path_value(at);
        if (away < 0.85 || away > 1.6 || !is_free(at))
            continue;
        if (random.chance(0.85))
            add(P::PEBBLE, at, {0.08, 0.3}, 0.5, 0.02);
        else
            add(random.chance(0.5) ? P::BOULDER : P::BOULDER_2, at, {0.3, 0.55}, 0.6, 0.05);
    }
    return square;
}

VillageMeadow::VillageMeadow(MeadowPlan plan) : Node3D("Wiese"), _plan(share<const MeadowPlan>(std::move(plan))) {}

void VillageMeadow::ready() { _follow_quality(); }

void VillageMeadow::_follow_quality()
{
    const auto quality = tree().keep<GraphicsSettings>().effective_quality();
    const bool is_low = quality == GraphicsSettings::LOW, is_medium = quality == GraphicsSettings::MEDIUM;
    _reach = is_low ? 0.45 : is_medium ? 0.75 : 1;
    const double density = is_low ? 0.25 : is_medium ? 0.6 : 1;
    if (density == _plan->density)
        return;
    auto plan = share<MeadowPlan>(*_plan);
    plan->density = density;
    _plan = plan;
    _squares.clear();
}

void VillageMeadow::frame(double seconds)
{
    const Camera* camera = current_camera(tree());
    if (_is_whole || !camera)
        return;
    if ((_until_check -= seconds) <= 0) {
        _until_check = CHECK_SECONDS;
        _follow_quality();
        const Vector3 eye = camera->world_position();
        _squares.slack = (GONE_FROM - GROWN_TO) * _reach;
        _squares.look({{eye.x, eye.z}}, GROWN_TO * _reach);
    }
    while (_growing < MAX_TASKS) {
        const std::optional<Square> square = _squares.next();
        if (!square)
            return;
        const auto [x, z] = *square;
        if (std::min(x, z) >= -OUTERMOST && std::max(x, z) < OUTERMOST)
            _grow(*square);
    }
}

void VillageMeadow::build_all()
{
    _is_whole = true;
    _squares.clear();
    const double start = passed_seconds();
    for (int x = -OUTERMOST; x < OUTERMOST; ++x)
        for (int z = -OUTERMOST; z < OUTERMOST; ++z)
            _place({x, z}, _plan->grow(x, z));
    const Size grown = size();
    print("Wiese komplett: %d Zellen, %d ms, Speicher +%.1f MB", grown.squares,
        static_cast<int>(1000 * (passed_seconds() - start)),
        static_cast<double>(grown.plants * sizeof(InstancedMesh::Instance)) / 1e6);
}

VillageMeadow::Size VillageMeadow::size() const
{
    Size size;
    for (const Node& square : children()) {
        ++size.squares;
        for (const Node& copies : square.children())
            size.plants += static_cast<const InstancedMesh&>(copies).count();
    }
    return size;
}

Task<> VillageMeadow::_grow(Square square)
{
    ++_growing;
    const Shared<const MeadowPlan> plan = _plan;
    Task<MeadowPlan::Grown> growing
        = Workers::of(*this).run([plan, square] { return plan->grow(square.first, square.second); });
    MeadowPlan::Grown grown = co_await growing;
    --_growing;
    if (plan == _plan) // else the quality has changed, and it grows anew
        _place(square, std::move(grown));
}

void VillageMeadow::_place(Square place, MeadowPlan::Grown grown)
{
    Node3D& square = add<Node3D>("");
    _squares.set(place, square);
    constexpr double LAWN_VIEW = 60, GRASS_VIEW = 110, STONE_VIEW = 77;
    const GrassPlants& plants = tree().keep<GrassPlants>();
    for (int kind = 0; kind < GrassPlants::COUNT; ++kind) {
        if (grown.plants[kind].empty())
            continue;
        auto& copies = square.add<InstancedMesh>("", plants.meshes[kind]);
        copies.set(std::move(grown.plants[kind]));
        copies.shadow = Visual::NONE;
        if (kind >= GrassPlants::PEBBLE)
            copies.material = plants.trodden_rock;
        const double view = kind < GrassPlants::TUFT ? LAWN_VIEW : kind < GrassPlants::PEBBLE ? GRASS_VIEW : STONE_VIEW;
        copies.to = float(view * _reach);
        copies.fade = copies.to * 0.15f;
    }
}
