#include "game/app/previews/map_view.h"

#include "game/app/previews/stage.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "math/transform.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cstdio>

static Vector3 read_place(const CommandLine& line, const char* key, Vector3 otherwise)
{
    std::sscanf(line.text(key).c_str(), "%f,%f,%f", &otherwise.x, &otherwise.y, &otherwise.z);
    return otherwise;
}

MapView::MapView() : MapWalk(nullptr, {.flying_speed = 28, .farthest = 1500, .rounds_before_shot = 2}) {}

void MapView::begin()
{
    const CommandLine& line = tree().keep<CommandLine>();
    Vector3 at{0, 60, 60}, target;
    if (const DungeonWorld* dungeon = part<DungeonWorld>()) {
        const double arc = line.number("arc");
        at = dungeon->path.arc_point(arc) + Vector3{0, 1.7f, 0};
        target = dungeon->path.arc_point(arc + 8) + Vector3{0, 1.5f, 0};
    }
    at = read_place(line, "at", at);
    const Vector3 way = read_place(line, "look", target) - at;
    walker().put(at - UP * walker().camera().position.y, yaw_of(way), pitch_of(way));
    walker().fly(true, true);
    Stage::open(*this, at, at + way);
}
