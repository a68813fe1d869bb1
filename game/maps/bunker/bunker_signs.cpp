#include "game/maps/bunker/bunker_signs.h"

#include "base/letters.h"
#include "game/maps/bunker/bunker_plan.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "math/placing.h"
#include "render/label3d.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Color WAY_OUT{0.3, 1.0, 0.45}, STENCIL{0.93, 0.92, 0.86};
constexpr float SHELL = 0.5f, WALL = 0.11f; // from a room's border to the wall's far face

float yaw_of(Vector2 reader) { return float(std::atan2(reader.x, reader.y)); }

void name_door(const BunkerRoom& room, const std::vector<BunkerRoom>& rooms, DungeonKit& kit)
{
    const BunkerRoom::Door& door = room.way_out();
    const Vector2 out = BunkerRoom::direction(door.side);
    const auto at = [&](double way, float height) {
        const Vector2 point = door.at + out * way;
        return lifted(point, room.floor() + height);
    };
    const bool is_inner = std::any_of(rooms.begin(), rooms.end(),
        [&](const BunkerRoom& other) { return other.holds(door.at + out * 0.2, room.floor()); });
    if (!room.name.empty())
        kit.label(upper_case(room.name), at((is_inner ? WALL : SHELL) + 0.08, 2.55f), yaw_of(out), 0.26f);
    kit.label("AUSGANG", at(-WALL - 0.08, 2.5f), yaw_of(out * -1), 0.2f, WAY_OUT);
}

// Large on a wall of the shell, without a plate.
void stencil(DungeonKit& kit, const char* text, Vector3 at, Vector2 reader, float size, Color color = STENCIL)
{
    if (Label3D* label = kit.label(text, at, yaw_of(reader), size, color, false)) {
        label->outline = 0;
        label->is_lit = color == STENCIL;
    }
}

} // namespace

void add_bunker_signs(Node3D& bunker, const std::vector<BunkerRoom>& rooms)
{
    DungeonKit kit(bunker);
    for (const BunkerRoom& room : rooms)
        if (!room.doors.empty())
            name_door(room, rooms, kit);

    constexpr Paint PIPES[] = {{{0.25, 0.45, 0.3}, 0.8f}, {{0.75, 0.5, 0.12}, 0.8f}, {{0.6, 0.14, 0.1}, 0.8f}};
    constexpr Paint DUCT{{0.6, 0.62, 0.62}, 0.8f}, CABLE{{0.1, 0.1, 0.11}, 0.8f};
    constexpr const char* NAMES[] = {"EBENE 0", "EBENE –1", "EBENE –2"};
    for (int i = 0; i < 3; ++i) {
        const float line = i ? 10.0f : 15.0f, floor = -STOREY * float(i);
        kit.layers = BunkerRoom::shell_layer(-i);
        for (BunkerRoom::Side side : {BunkerRoom::NORTH, BunkerRoom::SOUTH, BunkerRoom::WEST, BunkerRoom::EAST}) {
            const Vector2 out = BunkerRoom::direction(side), along{-out.y, out.x};
            const auto at = [&](double way, double from_wall, float height) {
                const Vector2 point = out * (line - from_wall) + along * way;
                return lifted(point, floor + height);
            };
            for (double way : {-0.6, 0.6})
                stencil(kit, NAMES[i], at(way * line, 0.03, 2.1f), out * -1, i ? 0.7f : 0.9f);
            if (i == 0)
                kit.pipe(at(-line + 1, 1, 3.65f), at(line - 1, 1, 3.65f), 0.24f, DUCT);
            if (i == 0 && side == BunkerRoom::NORTH) // the way out is written there
                continue;
            kit.pipe(at(-line, 0.2, 3.3f), at(line, 0.2, 3.3f), 0.09f, PIPES[i]);
            kit.pipe(at(-line, 0.1, 3.1f), at(line, 0.1, 3.1f), 0.035f, CABLE);
        }
    }
    stencil(kit, "AUSGANG", {0, 3.2f, -14.95f}, {0, 1}, 0.48f, WAY_OUT);
    // Where the stairs end.
    stencil(kit, "AUSGANG\nEBENE 0 →", {-9.97f, 1.9f - STOREY, -1.5f}, {1, 0}, 0.34f, WAY_OUT);
    stencil(kit, "AUSGANG\nEBENE –1 →", {9.97f, 1.9f - 2 * STOREY, -3.0f}, {-1, 0}, 0.34f, WAY_OUT);
    kit.place();
}
