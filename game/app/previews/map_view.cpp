#include "game/app/previews/map_view.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather_view.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cstdio>

static Vector3 read_place(const CommandLine& line, const char* key, Vector3 otherwise)
{
    std::sscanf(line.text(key).c_str(), "%f,%f,%f", &otherwise.x, &otherwise.y, &otherwise.z);
    return otherwise;
}

void MapView::enter_world()
{
    GameWorld::enter_world();
    _camera = add<Camera>();
    _camera->make_current();
    if (Weather* weather = part<Weather>(); weather && weather->view())
        weather->view()->show_at_once(tree().keep<CommandLine>());
}

void MapView::ready()
{
    GameWorld::ready();
    if (!tree().keep<CommandLine>().has("people"))
        return;
    part<QuestManager>()->server.start();
    if (const DungeonWorld* dungeon = part<DungeonWorld>()) {
        dungeon->run->begin();
        dungeon->run->state.is_boss_gate_open = dungeon->run->state.is_portal_open
            = tree().keep<CommandLine>().has("open");
    }
}

void MapView::frame(double)
{
    const CommandLine& line = tree().keep<CommandLine>();
    Vector3 at{0, 60, 60}, target;
    if (const DungeonWorld* dungeon = part<DungeonWorld>()) {
        double arc = line.number("arc");
        at = dungeon->path.arc_point(arc) + Vector3{0, 1.7f, 0};
        target = dungeon->path.arc_point(arc + 8) + Vector3{0, 1.5f, 0};
    }
    at = read_place(line, "at", at);
    if (DayCycle* day = find<DayCycle>(); day && line.has("hour"))
        day->freeze_at(line.number("hour") * 3600);
    _camera->position = at;
    _camera->look_at(read_place(line, "look", target));
}
