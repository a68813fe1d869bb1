#include "game/maps/dungeon/dungeon_layout.h"

#include "base/random.h"
#include "game/maps/dungeon/dungeon_path.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int FIXED_SEED = 20261119;
constexpr float HALF = DungeonPath::WIDTH / 2;
constexpr float MOST_SLOPE = 0.1f;

constexpr double COVER_STEP = 7;
struct CoverShape {
    int side; // 1 stands against the left wall, -1 against the right one
    float length, height;
};
constexpr CoverShape COVER_PATTERN[] = {{1, 3.0f, 1.2f}, {-1, 4.0f, 2.0f}, {0, 2.0f, 1.5f}, {-1, 3.0f, 1.0f},
    {1, 4.0f, 5.0f}, {0, 3.0f, 1.2f}, {-1, 3.0f, 5.0f}, {1, 3.0f, 2.0f}, {0, 2.0f, 2.0f}};
constexpr int PATTERNS = std::size(COVER_PATTERN);

const std::vector<ArcSpan> FIXED_GALLERIES
    = {{575, 627, 1}, {685, 737, -1}, {810, 862, 1}, {955, 1007, -1}, {1400, 1452, 1}};
const std::vector<ArcSpan> GALLERY_SECTIONS = {{570, 641}, {669, 746}, {782, 878}, {948, 1028}, {1398, 1456}};

struct PropKind {
    const char* model;
    bool lies_along_x; // its long side; turned to run along the wall
    int weight;
    int most;
};
constexpr PropKind PROPS[] = {
    {"objects/zeitreise/gebaeude/Barrel.gltf", false, 4, 3},
    {"objects/zeitreise/gebaeude/Crate_Wooden.gltf", false, 4, 2},
    {"objects/zeitreise/gebaeude/Bench.gltf", true, 2, 1},
    {"objects/zeitreise/gebaeude/Prop_Wagon.gltf", false, 1, 1},
    {"objects/zeitreise/gebaeude/Stall_Cart_Empty.gltf", true, 1, 1},
    {"objects/zeitreise/dinge/Heuballen_eckig.gltf", true, 2, 2},
    {"objects/airsoftshop/puppe_militaer.glb", false, 2, 2},
    {"objects/airsoftshop/zielscheiben_wand.glb", true, 1, 1},
    {"objects/zeitreise/Barriere.glb", true, 2, 1},
};
constexpr int ALL_WEIGHTS = 19;
constexpr double PROP_STEP = 5, PROP_CHANCE = 0.85;
constexpr float WALL_GAP = 0.25f;

struct Vehicle {
    const char* model;
    double wanted_arc;
    int side;
};
constexpr Vehicle VEHICLES[] = {
    {"objects/Fahrzeuge/ducato_koffer.glb", 250, 1},
    {"objects/Fahrzeuge/jumper.glb", 880, -1},
};

int draw_side(Random& random) { return random.share() < 0.5 ? 1 : -1; }

} // namespace

int DungeonLayout::generator_seed(int layout_seed) { return layout_seed == 0 ? FIXED_SEED : layout_seed; }

const std::vector<ArcSpan>& DungeonLayout::cover_zones()
{
    static const std::vector<ArcSpan> ZONES = {{105, 132}, {158, 198}, {296, 338}, {396, 428}, {486, 530}, {870, 940},
        {1110, 1180}, {1220, 1260}, {1460, 1510}, {1540, 1580}};
    return ZONES;
}

DungeonLayout::DungeonLayout(const DungeonPath& path, int seed, const BoxOf& box_of)
{
    Random random(static_cast<std::uint64_t>(generator_seed(seed)));
    if (seed == 0)
        galleries = FIXED_GALLERIES;
    else
        _choose_galleries(random);
    _place_covers(path, random, seed != 0);
    _place_vehicles(path, box_of);
    _place_props(path, random, box_of);
}

bool DungeonLayout::in_gallery(double arc) const
{
    return std::any_of(galleries.begin(), galleries.end(),
        [&](const ArcSpan& gallery) { return arc >= gallery.from - 3 && arc <= gallery.to + 3; });
}

bool DungeonLayout::in_cover_zone(double arc, double margin)
{
    return std::any_of(cover_zones().begin(), cover_zones().end(),
        [&](const ArcSpan& zone) { return arc >= zone.from - margin && arc <= zone.to + margin; });
}

void DungeonLayout::_choose_galleries(Random& random)
{
    constexpr int MOST_DRAWS = 12;
    std::vector<ArcSpan> sections = GALLERY_SECTIONS;
    for (int i = static_cast<int>(sections.size()) - 1; i > 0; --i)
        std::swap(sections[static_cast<std::size_t>(i)], sections[static_cast<std::size_t>(random.whole(0, i))]);
    sections.resize(static_cast<std::size_t>(random.whole(3, 5)));
    for (const ArcSpan& section : sections) {
        auto draw = [&] {
            double start = random.real(section.from, section.to - GALLERY_LENGTH);
            return ArcSpan{start, start + GALLERY_LENGTH, draw_side(random)};
        };
        ArcSpan gallery = draw();
        int draws = 0;
        for (; draws < MOST_DRAWS && DungeonZones::overlaps_keep_free(gallery); ++draws)
            gallery = draw();
        if (draws < MOST_DRAWS)
            galleries.push_back(gallery);
    }
}

void DungeonLayout::_place_covers(const DungeonPath& path, Random& random, bool has_extras)
{
    struct Slot {
        double arc;
        int pattern;
    };
    for (const ArcSpan& zone : cover_zones()) {
        std::vector<Slot> slots;
        for (double arc = zone.from; arc <= zone.to; arc += COVER_STEP)
            slots.push_back({arc, static_cast<int>(slots.size()) % PATTERNS});
        if (has_extras) {
            std::vector<double> free;
            for (std::size_t i = 0; i + 1 < slots.size(); ++i)
                free.push_back(slots[i].arc + COVER_STEP / 2);
            for (int extras = random.whole(1, 3); extras > 0 && !free.empty(); --extras) {
                int place = random.whole(0, static_cast<int>(free.size()) - 1);
                slots.push_back({free[static_cast<std::size_t>(place)], random.whole(0, PATTERNS - 1)});
                free.erase(free.begin() + place);
            }
        }
        for (const Slot& slot : slots) {
            int sample = path.index_at(slot.arc);
            if (in_gallery(slot.arc) || path.slope_at(sample) > MOST_SLOPE)
                continue;
            const CoverShape& shape = COVER_PATTERN[slot.pattern];
            Vector3 side = path.side(sample);
            float across = static_cast<float>(shape.side) * (HALF - shape.length / 2 + 0.05f); // a little into the wall
            cover_points.push_back(
                {path.beside(sample, across), std::atan2(side.x, side.z), slot.arc, shape.height, shape.length});
        }
    }
}

bool DungeonLayout::_is_near_vehicle(double arc, double distance) const
{
    return std::any_of(vehicle_arcs.begin(), vehicle_arcs.end(),
        [&](double other) { return other >= 0 && std::abs(other - arc) < distance; });
}

bool DungeonLayout::_is_free_stretch(const DungeonPath& path, double arc) const
{
    if (arc < 100 || arc > path.length() - 80)
        return false;
    for (double test = arc - 7; test <= arc + 7; test += 2)
        if (in_gallery(test) || DungeonZones::in_dark_section(test) || in_cover_zone(test, 4)
            || DungeonZones::in_keep_free(test) || path.slope_at(path.index_at(test)) > 0.05f
            || dot(path.tangent_at(test), path.tangent_at(arc)) < 0.985f)
            return false;
    return true;
}

void DungeonLayout::_place_vehicles(const DungeonPath& path, const BoxOf& box_of)
{
    for (const Vehicle& vehicle : VEHICLES) {
        const double end = path.length() - 100;
        auto is_taken = [&](double arc) { return !_is_free_stretch(path, arc) || _is_near_vehicle(arc, 100); };
        double arc = vehicle.wanted_arc;
        while (arc < end && is_taken(arc))
            arc += 2;
        if (arc >= end)
            for (arc = vehicle.wanted_arc - 2; arc > 150 && is_taken(arc);)
                arc -= 2;
        bool has_place = arc > 150 && arc < end;
        vehicle_arcs.push_back(has_place ? arc : -1);
        if (!has_place)
            continue;
        const Box3* box = box_of(vehicle.model);
        if (!box)
            continue;
        int sample = path.index_at(arc);
        auto side = static_cast<float>(vehicle.side);
        float across = side * (HALF - box->size().x / 2 - WALL_GAP);
        props.push_back({vehicle.model, path.beside(sample, across), yaw_facing(path.tangent_at(arc) * side), *box});
    }
}

void DungeonLayout::_place_props(const DungeonPath& path, Random& random, const BoxOf& box_of)
{
    for (double arc = 70; arc < path.length() - 70;) {
        arc += PROP_STEP * random.real(0.7, 1.4);
        int pick = random.whole(0, ALL_WEIGHTS - 1);
        const PropKind* kind = PROPS;
        for (int sum = kind->weight; sum <= pick; sum += kind->weight)
            ++kind;
        int side = draw_side(random), count = random.whole(1, kind->most);
        if (random.share() > PROP_CHANCE || in_gallery(arc) || in_cover_zone(arc, 3) || DungeonZones::in_keep_free(arc)
            || _is_near_vehicle(arc, 9))
            continue;
        const Box3* box = box_of(kind->model);
        if (!box)
            continue;
        float depth = kind->lies_along_x ? box->size().z : box->size().x;
        for (int n = 0; n < count; ++n) {
            double place = arc + n * 1.3;
            int sample = path.index_at(place);
            if (path.slope_at(sample) > MOST_SLOPE || in_gallery(place) || DungeonZones::in_keep_free(place))
                continue;
            auto gap = static_cast<float>(random.real(0, 0.5)), turn = static_cast<float>(random.real(-0.12, 0.12));
            float across = static_cast<float>(side) * (HALF - depth / 2 - WALL_GAP - gap);
            float yaw = yaw_facing(path.tangent_at(place)) + (kind->lies_along_x ? 1.5707964f : 0) + turn;
            props.push_back({kind->model, path.beside(sample, across), yaw, *box});
        }
    }
}
