#include "game/maps/dungeon/dungeon_furniture.h"

#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "math/scalar.h"

namespace {

constexpr auto SOLID = DungeonKit::SOLID;
constexpr Paint METAL{{0.5, 0.53, 0.52}, 0.6f, 0.15f}, DARK{{0.2, 0.22, 0.23}, 0.6f, 0.3f},
    WOOD{{0.38, 0.27, 0.16}, 0.8f}, CRATE{{0.4, 0.34, 0.2}, 0.85f}, GREEN{{0.24, 0.34, 0.27}, 0.8f},
    ORANGE{{0.85, 0.45, 0.1}, 0.7f}, WHITE_PAINT{{0.88, 0.88, 0.85}, 0.8f}, RED{{0.7, 0.12, 0.1}, 0.7f},
    CRATE_BLUE{{0.2, 0.3, 0.45}, 0.6f, 0.3f};
constexpr Paint RED_LAMP = DungeonKit::glow({1.0, 0.2, 0.1}, 3), GREEN_LAMP = DungeonKit::glow({0.2, 1.0, 0.3}, 3),
                AMBER_STRIP = DungeonKit::glow({1.0, 0.7, 0.1}, 2.4f),
                GREEN_STRIP = DungeonKit::glow({0.2, 1.0, 0.4}, 2.4f);

// A table: its top lies on two boards.
void table(DungeonKit& kit, Vector3 top, Vector3 size, float board = 0.05f)
{
    kit.box(size, top, WOOD, SOLID);
    for (float side : {-1.0f, 1.0f})
        kit.box({board, top.y, size.z - 0.1f}, {top.x + side * (size.x / 2 - 0.05f), top.y / 2, top.z}, METAL);
}

void storage(DungeonKit& kit)
{
    for (float x : {-3.6f, -1.2f, 1.2f, 3.6f}) {
        for (float side : {-0.5f, 0.5f})
            kit.box({0.1f, 2.4f, 6}, {x + side, 1.2f, 6.5f}, METAL);
        kit.solid_box({1.1f, 2.4f, 6}, {x, 1.2f, 6.5f}); // one doesn't walk through crates
        for (int level = 0; level < 3; ++level) {
            float height = 0.5f + 0.8f * static_cast<float>(level);
            kit.box({1, 0.05f, 6}, {x, height, 6.5f}, ORANGE);
            for (int k = 0; k < 3; ++k)
                kit.box({0.8f, 0.45f, 1.5f}, {x, height + 0.28f, 4.4f + 2 * static_cast<float>(k)}, CRATE);
        }
    }
    for (int i = 0; i < 3; ++i)
        kit.box({0.6f, 0.9f, 0.6f}, {-4.4f, 0.45f, 1.5f + 0.8f * static_cast<float>(i)}, CRATE_BLUE, SOLID);
}

void plant(DungeonKit& kit)
{
    constexpr Paint GENERATOR{{0.18, 0.32, 0.25}, 0.6f, 0.3f}, PIPE{{0.55, 0.12, 0.1}, 0.6f, 0.3f};
    kit.box({3.2f, 1.7f, 1.6f}, {-2.2f, 0.85f, 8.5f}, GENERATOR, SOLID);
    kit.box({1, 0.6f, 1}, {-2.2f, 2, 8.5f}, DARK);
    kit.pipe({-3.4f, 1, 7.6f}, {-3.4f, 3.4f, 7.6f}, 0.12f, PIPE);
    for (int i = 0; i < 4; ++i) {
        float x = 0.8f + static_cast<float>(i);
        kit.box({0.9f, 2, 0.5f}, {x, 1, 11.6f}, METAL, SOLID);
        for (int k = 0; k < 5; ++k)
            kit.box({0.06f, 0.06f, 0.04f},
                {x - 0.3f + 0.15f * static_cast<float>(k), 1.5f + 0.1f * static_cast<float>(k % 2), 11.34f},
                k % 3 == 0 ? RED_LAMP : GREEN_LAMP);
    }
    kit.hazard({-2.2f, 0.01f, 8.5f}, {3.6f, 0.02f, 0.35f});
    kit.box({1.4f, 0.9f, 1}, {3.2f, 0.45f, 4.5f}, DARK, SOLID);
}

void office(DungeonKit& kit)
{
    for (float z : {3.0f, 6.6f}) {
        table(kit, {-1.5f, 0.78f, z}, {1.8f, 0.05f, 0.9f}, 0.06f);
        kit.box({0.5f, 0.35f, 0.05f}, {-1.5f, 1.05f, z + 0.3f}, DungeonKit::glow({0.4, 0.6, 1.0}, 1.6f));
        kit.box({0.45f, 0.05f, 0.45f}, {-1.5f, 0.5f, z - 0.9f}, DARK);
        kit.box({0.45f, 0.5f, 0.05f}, {-1.5f, 0.78f, z - 1.12f}, DARK);
    }
    for (int i = 0; i < 3; ++i)
        kit.box({0.5f, 1.7f, 0.6f}, {4.4f, 0.85f, 3 + 0.7f * static_cast<float>(i)}, METAL, SOLID);
    kit.box({2.6f, 1.4f, 0.05f}, {2, 1.7f, 11.75f}, WHITE_PAINT);
    kit.label("OPERATION\nZARUVIRUDIVE", {2, 1.7f, 11.7f}, static_cast<float>(PI), 0.24f, {0.1, 0.1, 0.12}, false);
}

void sick_bay(DungeonKit& kit)
{
    for (float z : {2.6f, 5.0f, 7.4f}) {
        kit.box({0.9f, 0.08f, 2}, {-3.5f, 0.5f, z}, METAL, SOLID);
        kit.box({0.84f, 0.12f, 1.9f}, {-3.5f, 0.6f, z}, WHITE_PAINT);
        for (float x : {-3.9f, -3.1f})
            for (float end : {-0.95f, 0.95f})
                kit.box({0.05f, 0.5f, 0.05f}, {x, 0.25f, z + end}, METAL);
    }
    kit.box({1.4f, 1.9f, 0.5f}, {3.4f, 0.95f, 3}, WHITE_PAINT, SOLID);
    kit.box({0.5f, 0.5f, 0.04f}, {3.4f, 1.4f, 2.73f}, RED);
    kit.box({0.1f, 0.34f, 0.05f}, {3.4f, 1.4f, 2.7f}, WHITE_PAINT);
    kit.box({0.34f, 0.1f, 0.05f}, {3.4f, 1.4f, 2.7f}, WHITE_PAINT);
    kit.box({1, 0.9f, 0.5f}, {3.4f, 0.45f, 7}, METAL, SOLID);
}

void radio_room(DungeonKit& kit)
{
    for (int i = 0; i < 3; ++i) {
        float x = -3.2f + static_cast<float>(i);
        kit.box({0.8f, 2.2f, 0.7f}, {x, 1.1f, 3}, DARK, SOLID);
        for (int k = 0; k < 6; ++k)
            kit.box({0.5f, 0.06f, 0.03f}, {x, 0.6f + 0.3f * static_cast<float>(k), 2.63f},
                k % 2 ? GREEN_STRIP : AMBER_STRIP);
    }
    table(kit, {2.4f, 0.78f, 3.2f}, {2.6f, 0.05f, 0.9f});
    kit.box({0.4f, 0.3f, 0.3f}, {2, 0.95f, 3.2f}, DARK);
    kit.box({0.5f, 0.4f, 0.04f}, {2.9f, 1.1f, 3.5f}, DungeonKit::glow({0.3, 0.9, 0.5}, 1.8f));
    kit.pipe({-3, 3.8f, 3}, {-3, 3.8f, 11}, 0.03f, DARK);
}

void dormitory(DungeonKit& kit)
{
    for (float z : {2.6f, 5.8f, 9.0f})
        for (float x : {-3.4f, 3.4f}) {
            for (float height : {0.45f, 1.45f}) {
                kit.box({0.9f, 0.08f, 2}, {x, height, z}, METAL, SOLID);
                kit.box({0.84f, 0.14f, 1.9f}, {x, height + 0.11f, z}, GREEN);
            }
            for (float dx : {-0.42f, 0.42f})
                for (float dz : {-0.98f, 0.98f})
                    kit.box({0.06f, 1.9f, 0.06f}, {x + dx, 0.95f, z + dz}, METAL);
        }
    table(kit, {0, 0.76f, 8}, {1.6f, 0.05f, 0.9f});
    for (int i = 0; i < 4; ++i)
        kit.box({0.45f, 1.9f, 0.5f}, {-1.8f + 1.2f * static_cast<float>(i), 0.95f, 11.5f}, METAL, SOLID);
}

struct Theme {
    std::string_view name;
    void (*furnish)(DungeonKit&);
};
constexpr Theme THEMES[] = {{"buero", office}, {"funk", radio_room}, {"lager", storage}, {"sanitaet", sick_bay},
    {"schlaf", dormitory}, {"technik", plant}};

} // namespace

void furnish_dungeon_room(std::string_view theme, DungeonKit& kit)
{
    for (const Theme& row : THEMES)
        if (row.name == theme)
            row.furnish(kit);
    // Where the questgiver stands.
    kit.box({2.2f, 0.06f, 0.9f}, {0, 0.8f, 10.4f}, {{0.34, 0.24, 0.14}, 0.8f}, SOLID);
    for (float side : {-1.05f, 1.05f})
        kit.box({0.06f, 0.8f, 0.8f}, {side, 0.4f, 10.4f}, {{0.45, 0.48, 0.47}, 0.6f, 0.2f});
    kit.box({0.18f, 0.06f, 0.18f}, {-0.8f, 0.96f, 10.4f}, DungeonKit::glow({0.75, 0.88, 1.0}, 2.6f));
}

void furnish_dungeon_start(DungeonKit& kit)
{
    constexpr float EAST = 15, SOUTH = 10, HIGH = 6, DOOR = -7.5f, DOOR_HALF = 5;
    constexpr Paint DADO{{0.2, 0.26, 0.24}, 0.7f}, BAND{{0.2, 0.42, 0.28}, 0.6f}, RIB = DungeonKit::DARK_STEEL;
    const auto turned = static_cast<float>(PI);

    const auto clad = [&](float from, float to, float z) {
        const float middle = (from + to) / 2, length = to - from;
        kit.box({length, 1.25f, 0.04f}, {middle, 0.63f, z}, DADO);
        kit.box({length, 0.2f, 0.05f}, {middle, 1.36f, z}, BAND);
    };
    clad(-EAST, EAST, SOUTH);
    clad(-EAST, DOOR - DOOR_HALF, -SOUTH);
    clad(DOOR + DOOR_HALF, EAST, -SOUTH);
    for (float x : {-EAST, EAST}) {
        kit.box({0.04f, 1.25f, 2 * SOUTH}, {x, 0.63f, 0}, DADO);
        kit.box({0.05f, 0.2f, 2 * SOUTH}, {x, 1.36f, 0}, BAND);
    }
    for (float x : {-14.8f, -2.2f, 3.6f, 9.4f, 14.8f}) {
        kit.box({0.4f, 0.45f, 2 * SOUTH}, {x, HIGH - 0.22f, 0}, RIB);
        for (float z : {-SOUTH, SOUTH})
            kit.box({0.4f, HIGH, 0.5f}, {x, HIGH / 2, z}, RIB, SOLID);
    }
    kit.pipe({-EAST, 5.2f, 8.2f}, {EAST, 5.2f, 8.2f}, 0.2f, RIB);
    kit.pipe({-EAST, 5.1f, 8.7f}, {EAST, 5.1f, 8.7f}, 0.08f, RED);

    // The way down.
    kit.hazard({DOOR, 0.01f, -9.4f}, {2 * DOOR_HALF, 0.02f, 0.4f}, 0.5f);
    for (float side : {-1.0f, 1.0f})
        kit.hazard({DOOR + side * (DOOR_HALF + 0.15f), 2.5f, -9.96f}, {0.3f, 5, 0.08f}, 0.5f);
    kit.label("OPERATION ZARUVIRUDIVE", {DOOR, 5.42f, -9.9f}, 0, 0.5f);

    // The armourers' stores, behind them.
    kit.label("AUSRÜSTUNG", {0.7f, 3.1f, -9.9f}, 0, 0.4f);
    kit.box({4.6f, 0.08f, 0.8f}, {0.7f, 0.95f, -9.4f}, WOOD);
    kit.solid_box({4.6f, 1, 0.8f}, {0.7f, 0.5f, -9.4f});
    for (float x : {-1.5f, 0.7f, 2.9f})
        kit.box({0.08f, 0.95f, 0.7f}, {x, 0.47f, -9.4f}, METAL);
    kit.box({4.4f, 1.1f, 0.05f}, {0.7f, 2.1f, -9.93f}, DARK);
    for (int i = 0; i < 7; ++i) { // rifles on the wall
        const float x = -1.2f + 0.62f * static_cast<float>(i);
        kit.box({0.05f, 0.85f, 0.07f}, {x, 2.1f, -9.84f}, DungeonKit::BLACK_PAINT);
        kit.box({0.07f, 0.3f, 0.1f}, {x, 1.9f, -9.84f}, i % 3 ? GREEN : CRATE);
        kit.box({0.05f, 0.06f, 0.22f}, {x, 1.95f, -9.74f}, DungeonKit::BLACK_PAINT);
    }
    for (int i = 0; i < 5; ++i)
        kit.box({0.5f, 0.3f, 0.4f}, {-1.1f + 0.9f * static_cast<float>(i), 1.14f, -9.45f}, i % 2 ? CRATE : GREEN);
    for (float x : {4.6f, 5.9f, 7.2f, 8.4f}) {
        const bool is_high = x < 7;
        kit.box({1.1f, 0.7f, 0.9f}, {x, 0.35f, -9.3f}, CRATE, SOLID);
        if (is_high)
            kit.box({0.95f, 0.6f, 0.8f}, {x + 0.1f, 1, -9.35f}, x < 5 ? GREEN : CRATE_BLUE, SOLID);
    }

    // Each faction's corner: lockers, a bench and its colour, behind where it arrives.
    for (int team = 0; team < Teams::COUNT; ++team) {
        const float x = -10 + 6 * static_cast<float>(team);
        const Paint color{Teams::COLORS[team].darkened(0.25), 0.8f};
        kit.box({1.5f, 2.6f, 0.04f}, {x, 3.9f, 9.93f}, color);
        kit.label(Teams::team_name(team), {x, 4.5f, 9.88f}, turned, 0.42f, WHITE, false);
        for (int i = 0; i < 4; ++i) {
            const float at = x - 0.9f + 0.6f * static_cast<float>(i);
            kit.box({0.56f, 1.9f, 0.5f}, {at, 0.95f, 9.7f}, RIB, SOLID);
            kit.box({0.4f, 0.08f, 0.02f}, {at, 1.6f, 9.44f}, color);
        }
        kit.box({2.2f, 0.07f, 0.4f}, {x, 0.45f, 8.7f}, WOOD, SOLID);
        for (float side : {-0.9f, 0.9f})
            kit.box({0.07f, 0.45f, 0.35f}, {x + side, 0.22f, 8.7f}, METAL);
    }
    kit.label("NACH WENDELMOOR", {14.93f, 4, -5}, -turned / 2, 0.4f, {0.7, 0.9, 1.0});
}
