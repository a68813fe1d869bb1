#include "game/maps/bunker/bunker_furniture.h"

#include "base/random.h"
#include "game/maps/bunker/bunker_plan.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "render/label3d.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

constexpr auto SOLID = DungeonKit::SOLID;
constexpr float ROUGH = 0.8f; // one for all: each would be a mesh of its own
constexpr Paint METAL{{0.42, 0.44, 0.43}, ROUGH}, DARK{{0.16, 0.17, 0.18}, ROUGH}, WOOD{{0.42, 0.29, 0.17}, ROUGH},
    CARTON{{0.47, 0.38, 0.26}, ROUGH}, OLIVE{{0.27, 0.32, 0.18}, ROUGH}, BLANKET{{0.22, 0.3, 0.42}, ROUGH},
    PALE{{0.72, 0.72, 0.67}, ROUGH}, RED{{0.5, 0.13, 0.1}, ROUGH}, RUST{{0.44, 0.21, 0.1}, ROUGH},
    BOARD{{0.55, 0.36, 0.2}, ROUGH}, TIN{{0.6, 0.62, 0.6}, ROUGH};
constexpr Paint RED_LAMP = DungeonKit::glow({1.0, 0.2, 0.1}), GREEN_LAMP = DungeonKit::glow({0.2, 1.0, 0.3}),
                SCREEN = DungeonKit::glow({0.2, 0.55, 0.3}), SLIME = DungeonKit::glow({0.35, 0.9, 0.1}),
                PINK_SLIME = DungeonKit::glow({0.9, 0.15, 0.6});

void shelf(DungeonKit& kit)
{
    for (float x : {-1.05f, 1.05f})
        kit.box({0.06f, 2.1f, 0.5f}, {x, 1.05f, 0.27f}, METAL, SOLID);
    for (float height : {0.3f, 1.0f, 1.7f})
        kit.box({2.1f, 0.04f, 0.5f}, {0, height, 0.27f}, BOARD, SOLID);
    kit.box({0.8f, 0.42f, 0.4f}, {-0.55f, 0.53f, 0.27f}, CARTON);
    kit.box({0.6f, 0.3f, 0.4f}, {0.5f, 0.47f, 0.27f}, OLIVE);
    kit.box({0.5f, 0.4f, 0.4f}, {-0.1f, 1.22f, 0.27f}, CARTON);
    kit.box({0.4f, 0.3f, 0.36f}, {0.7f, 1.17f, 0.27f}, RED);
    kit.box({0.9f, 0.25f, 0.4f}, {-0.4f, 1.85f, 0.27f}, OLIVE);
}

void crates(DungeonKit& kit)
{
    kit.box({0.9f, 0.6f, 0.5f}, {-0.55f, 0.3f, 0.27f}, OLIVE, SOLID);
    kit.box({0.8f, 0.5f, 0.5f}, {0.45f, 0.25f, 0.27f}, WOOD, SOLID);
    kit.box({0.7f, 0.4f, 0.45f}, {-0.45f, 0.8f, 0.26f}, CARTON, SOLID);
    kit.box({0.92f, 0.05f, 0.51f}, {-0.55f, 0.45f, 0.27f}, DARK);
}

void barrels_of(DungeonKit& kit, const Paint& paint, const Paint& content)
{
    for (float x : {-0.75f, -0.15f, 0.6f}) {
        kit.cylinder(0.26f, 0.85f, {x, 0.425f, 0.28f}, paint, SOLID, 10);
        kit.cylinder(0.22f, 0.03f, {x, 0.85f, 0.28f}, content, DungeonKit::THIN_AIR, 10);
    }
}
void barrels(DungeonKit& kit) { barrels_of(kit, RUST, DARK); }
void slime(DungeonKit& kit) { barrels_of(kit, DARK, SLIME); }
void pink_slime(DungeonKit& kit) { barrels_of(kit, DARK, PINK_SLIME); }

void bunk(DungeonKit& kit)
{
    for (float height : {0.4f, 1.4f}) {
        kit.box({2, 0.07f, 0.54f}, {0, height, 0.28f}, METAL, SOLID);
        kit.box({1.94f, 0.12f, 0.5f}, {0, height + 0.1f, 0.28f}, BLANKET);
        kit.box({0.4f, 0.1f, 0.4f}, {-0.75f, height + 0.2f, 0.28f}, PALE);
    }
    for (float x : {-1.0f, 1.0f})
        kit.box({0.06f, 1.8f, 0.54f}, {x, 0.9f, 0.28f}, METAL, SOLID);
}

void lockers(DungeonKit& kit)
{
    kit.box({2, 1.9f, 0.45f}, {0, 0.95f, 0.24f}, METAL, SOLID);
    for (float x : {-0.5f, 0.0f, 0.5f})
        kit.box({0.03f, 1.8f, 0.02f}, {x, 0.95f, 0.47f}, DARK);
    for (float x : {-0.6f, -0.1f, 0.4f, 0.9f})
        kit.box({0.04f, 0.14f, 0.04f}, {x, 1.0f, 0.48f}, DARK);
}

void switchboard(DungeonKit& kit)
{
    kit.box({2, 2, 0.4f}, {0, 1, 0.21f}, TIN, SOLID);
    kit.box({2.02f, 0.1f, 0.42f}, {0, 0.05f, 0.21f}, DARK);
    for (int i = 0; i < 8; ++i)
        kit.box({0.08f, 0.08f, 0.03f}, {-0.84f + 0.24f * float(i), 1.6f, 0.42f}, i % 3 ? GREEN_LAMP : RED_LAMP);
    for (float x : {-0.5f, 0.5f})
        kit.box({0.5f, 0.6f, 0.03f}, {x, 1.1f, 0.42f}, DARK);
    kit.pipe({0, 2, 0.2f}, {0, 3, 0.2f}, 0.06f, DARK);
}

void pipes(DungeonKit& kit)
{
    for (int i = 0; i < 4; ++i) {
        const float x = -0.75f + 0.5f * float(i);
        kit.pipe({x, 0, 0.16f}, {x, 3, 0.16f}, i % 2 ? 0.06f : 0.11f, i == 2 ? RED : i ? TIN : RUST);
    }
    kit.pipe({-1.2f, 0.5f, 0.3f}, {1.2f, 0.5f, 0.3f}, 0.07f, TIN);
    kit.pipe({0.25f, 1.2f, 0.26f}, {0.25f, 1.2f, 0.34f}, 0.2f, RED); // its wheel
}

void boiler(DungeonKit& kit)
{
    kit.cylinder(0.27f, 1.7f, {-0.5f, 0.95f, 0.28f}, RUST, SOLID, 12);
    kit.box({0.7f, 0.1f, 0.54f}, {-0.5f, 0.05f, 0.28f}, DARK, SOLID);
    kit.pipe({-0.5f, 1.8f, 0.28f}, {-0.5f, 3, 0.28f}, 0.08f, TIN);
    kit.box({0.9f, 0.9f, 0.5f}, {0.5f, 0.45f, 0.27f}, OLIVE, SOLID);
    kit.box({0.3f, 0.12f, 0.03f}, {0.5f, 0.7f, 0.53f}, RED_LAMP);
}

void stretcher(DungeonKit& kit)
{
    kit.box({1.9f, 0.08f, 0.54f}, {0, 0.6f, 0.28f}, METAL, SOLID);
    kit.box({1.84f, 0.1f, 0.5f}, {0, 0.69f, 0.28f}, PALE);
    for (float x : {-0.85f, 0.85f})
        kit.box({0.05f, 0.6f, 0.5f}, {x, 0.3f, 0.28f}, METAL);
}

void medicine(DungeonKit& kit)
{
    kit.box({1.2f, 1.8f, 0.4f}, {0, 0.9f, 0.21f}, PALE, SOLID);
    kit.box({0.36f, 0.12f, 0.02f}, {0, 1.35f, 0.42f}, RED);
    kit.box({0.12f, 0.36f, 0.02f}, {0, 1.35f, 0.42f}, RED);
    kit.box({0.02f, 1.7f, 0.02f}, {0.3f, 0.9f, 0.42f}, METAL);
}

void desk(DungeonKit& kit)
{
    kit.box({1.7f, 0.05f, 0.54f}, {0, 0.76f, 0.28f}, WOOD, SOLID);
    for (float x : {-0.8f, 0.8f})
        kit.box({0.05f, 0.74f, 0.5f}, {x, 0.37f, 0.28f}, METAL, SOLID);
    kit.box({0.5f, 0.4f, 0.3f}, {-0.3f, 0.99f, 0.22f}, DARK);
    kit.box({0.4f, 0.3f, 0.02f}, {-0.3f, 0.99f, 0.38f}, SCREEN);
    kit.box({0.3f, 0.05f, 0.22f}, {0.45f, 0.81f, 0.3f}, PALE);
}

void stove(DungeonKit& kit)
{
    kit.box({2.1f, 0.85f, 0.5f}, {0, 0.425f, 0.27f}, TIN, SOLID);
    kit.box({2.14f, 0.05f, 0.54f}, {0, 0.87f, 0.28f}, DARK);
    kit.cylinder(0.17f, 0.3f, {-0.6f, 1.05f, 0.28f}, METAL, DungeonKit::THIN_AIR, 10);
    kit.cylinder(0.13f, 0.18f, {-0.1f, 0.98f, 0.28f}, RED, DungeonKit::THIN_AIR, 10);
    kit.box({2, 0.04f, 0.3f}, {0, 1.7f, 0.16f}, WOOD);
    for (int i = 0; i < 6; ++i)
        kit.box({0.14f, 0.2f, 0.14f}, {-0.8f + 0.3f * float(i), 1.82f, 0.16f}, i % 2 ? RED : OLIVE);
}

// Islands

void table(DungeonKit& kit, const Paint& top)
{
    kit.box({1.6f, 0.06f, 0.8f}, {0, 0.75f, 0}, top, SOLID);
    for (float x : {-0.7f, 0.7f})
        kit.box({0.08f, 0.72f, 0.6f}, {x, 0.36f, 0}, METAL, SOLID);
}

void mess_table(DungeonKit& kit)
{
    table(kit, BOARD);
    for (float x : {-0.5f, 0.1f, 0.55f})
        kit.cylinder(0.1f, 0.03f, {x, 0.79f, x * 0.3f}, TIN, DungeonKit::THIN_AIR, 10);
    kit.cylinder(0.05f, 0.12f, {-0.15f, 0.84f, 0.2f}, RED, DungeonKit::THIN_AIR, 8);
}

void map_table(DungeonKit& kit)
{
    table(kit, WOOD);
    kit.box({1.2f, 0.01f, 0.62f}, {0, 0.79f, 0}, PALE);
    kit.box({0.5f, 0.012f, 0.3f}, {-0.2f, 0.792f, 0.05f}, OLIVE);
    for (float x : {-0.3f, 0.05f, 0.4f}) // where the front was
        kit.box({0.05f, 0.07f, 0.05f}, {x, 0.83f, x * 0.4f - 0.05f}, RED);
}

void card_table(DungeonKit& kit)
{
    table(kit, WOOD);
    for (float x : {-0.45f, -0.3f, 0.35f, 0.5f})
        kit.box({0.1f, 0.01f, 0.15f}, {x, 0.785f, x > 0 ? 0.2f : -0.15f}, PALE);
    for (float side : {-1.0f, 1.0f})
        kit.cylinder(0.18f, 0.45f, {side * 0.35f, 0.225f, side * 0.65f}, OLIVE, SOLID, 10);
}

void pallet(DungeonKit& kit)
{
    kit.box({1.2f, 0.14f, 0.9f}, {0, 0.07f, 0}, BOARD, SOLID);
    kit.box({0.56f, 0.5f, 0.8f}, {-0.29f, 0.39f, 0}, CARTON, SOLID);
    kit.box({0.54f, 0.5f, 0.8f}, {0.29f, 0.39f, 0}, CARTON, SOLID);
    kit.box({0.6f, 0.4f, 0.7f}, {-0.1f, 0.84f, 0}, OLIVE, SOLID, 0.2f);
}

void pump(DungeonKit& kit)
{
    kit.box({1.5f, 0.2f, 0.9f}, {0, 0.1f, 0}, DARK, SOLID);
    kit.box({0.7f, 0.7f, 0.6f}, {-0.3f, 0.55f, 0}, OLIVE, SOLID);
    kit.pipe({0.05f, 0.55f, 0}, {0.6f, 0.55f, 0}, 0.22f, RUST);
    kit.pipe({0.45f, 0.55f, 0}, {0.45f, 3, 0}, 0.08f, TIN);
    kit.box({0.1f, 0.1f, 0.02f}, {-0.4f, 0.75f, 0.31f}, GREEN_LAMP);
}

void bed(DungeonKit& kit)
{
    kit.frame = kit.frame * Transform::at({0, 0, -0.28f});
    stretcher(kit);
    kit.pipe({0.8f, 0, 0.65f}, {0.8f, 1.8f, 0.65f}, 0.02f, TIN);
    kit.box({0.12f, 0.2f, 0.05f}, {0.8f, 1.7f, 0.6f}, RED);
}

void puddle(DungeonKit& kit)
{
    kit.cylinder(0.7f, 0.012f, {0, 0.006f, 0}, SLIME, DungeonKit::THIN_AIR, 14);
    kit.cylinder(0.26f, 0.85f, {0.4f, 0.425f, 0.2f}, DARK, DungeonKit::THIN_AIR, 10);
}

constexpr BunkerUse USES[] = {
    {"buero", "wall_brown", "carpet", {desk, lockers, desk, shelf}, map_table, "DIENSTPLAN\nMo–So: warten"},
    {"keller", "wall", "floor", {slime, pink_slime, crates, slime}, puddle, "NICHT TRINKEN\nAUCH NICHT KURZ"},
    {"kueche", "wall_yellow", "tiles", {stove, shelf, stove, crates}, mess_table, "HEUTE: DOSE\nMORGEN: DOSE"},
    {"lager", "wall_ochre", "floor", {shelf, crates, shelf, barrels}, pallet,
        "INVENTUR\nTag 1: 900 Dosen\nTag 412: 3 Dosen"},
    {"quartier", "wall_blue", "carpet", {bunk, lockers, bunk, crates}, card_table, "NACHTRUHE\n22 UHR BIS\nENTWARNUNG"},
    {"sanitaet", "wall_mint", "tiles", {stretcher, medicine, stretcher, shelf}, bed,
        "HÄNDE WASCHEN\nSOLANGE WASSER DA IST"},
    {"technik", "wall_red", "plates", {switchboard, pipes, boiler, pipes}, pump,
        "BRUMMT ES: GUT\nBRUMMT ES NICHT:\nLAUFEN"},
};
constexpr BunkerUse EMPTY{"", "wall", "carpet", {}, nullptr, nullptr};

void notice(DungeonKit& kit, const char* text)
{
    kit.box({1.5f, 1.0f, 0.03f}, {0, 1.6f, 0.02f}, PALE);
    kit.box({1.5f, 0.12f, 0.04f}, {0, 2.1f, 0.02f}, RED);
    if (Label3D* label = kit.label(text, {0, 1.58f, 0.05f}, 0, 0.13f, {0.12, 0.12, 0.14}, false)) {
        label->outline = 0;
        label->is_lit = true;
        label->to = 20;
    }
}

} // namespace

const BunkerUse& BunkerUse::of(const BunkerRoom& room)
{
    const auto* use = std::find_if(
        std::begin(USES), std::end(USES), [&](const BunkerUse& candidate) { return candidate.name == room.use; });
    return use == std::end(USES) ? EMPTY : *use;
}

void furnish_bunker_room(const BunkerRoom& room, const BunkerPlan& plan, DungeonKit& kit)
{
    const BunkerUse& use = BunkerUse::of(room);
    if (!use.notice)
        return;
    constexpr int PERCENT = 65;
    constexpr double CELL = BunkerRoom::CELL, FACE = 0.11; // of a wall, from its middle
    Random random(static_cast<std::uint64_t>(static_cast<std::uint32_t>(room.seed + 37)));
    std::set<std::pair<int, int>> taken; // one piece a cell, so that none stand in each other
    const auto cell_at = [&](Vector2 point) {
        const Vector2 in_room = (point - room.rect.position()) / CELL;
        return std::pair{int(in_room.x), int(in_room.y)};
    };
    for (const BunkerRoom::Door& door : room.doors)
        taken.insert(cell_at(door.at - BunkerRoom::direction(door.side) * (CELL / 2)));

    int count = 0;
    // `out` leads from the wall's middle into the cell.
    const auto place = [&](Vector2 wall, Vector2 out) {
        if (random.whole(0, 99) >= PERCENT || !taken.insert(cell_at(wall + out * (CELL / 2))).second)
            return;
        const Vector2 at = wall + out * FACE;
        kit.frame = upright_facing(lifted(out, 0), lifted(at, room.floor()));
        if (count++ == 1)
            notice(kit, use.notice);
        else
            use.pieces[random.whole(0, 3)](kit);
    };
    for (const BunkerPlan::Wall& wall : plan.walls) {
        if (wall.kind != BunkerPlan::SOLID)
            continue;
        const auto [from, to] = BunkerPlan::line_of(room, wall);
        const double way = random.whole(0, 1) ? 1 : -1;
        place((from + to) / 2, wall.side == 0 ? Vector2{way, 0} : Vector2{0, way});
    }
    for (BunkerRoom::Side side : {BunkerRoom::NORTH, BunkerRoom::SOUTH, BunkerRoom::WEST, BunkerRoom::EAST}) {
        const Vector2 out = BunkerRoom::direction(side);
        const bool is_along_x = out.x == 0;
        const Vector2 middle = room.rect.centre() + out * (room.rect.size() / 2);
        const int cells = is_along_x ? room.cells_x : room.cells_z;
        for (int i = 0; i < cells; ++i) {
            const double along = (i + 0.5 - cells / 2.0) * CELL;
            place(middle + (is_along_x ? Vector2{along, 0} : Vector2{0, along}), out * -1);
        }
    }
    // Where nothing else is near, so that everybody gets round them.
    constexpr int ISLANDS = 45;
    for (int x = 1; x < room.cells_x - 1; ++x)
        for (int z = 1; z < room.cells_z - 1; ++z) {
            const bool is_open = !plan.has_wall(x, z, 0) && !plan.has_wall(x - 1, z, 0) && !plan.has_wall(x, z, 1)
                && !plan.has_wall(x, z - 1, 1);
            if (!is_open || taken.contains({x, z}) || random.whole(0, 99) >= ISLANDS)
                continue;
            taken.insert({x + 1, z}); // not one beside the other
            taken.insert({x, z + 1});
            const Vector2 at = room.rect.position() + Vector2{x + 0.5, z + 0.5} * CELL;
            kit.frame = Transform::of(lifted(at, room.floor()), {0, float(random.whole(0, 3)) * float(PI / 2), 0});
            use.island(kit);
        }
    kit.frame = {};
}
