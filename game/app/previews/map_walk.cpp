#include "game/app/previews/map_walk.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/chat/map_marks.h"
#include "game/screen/windows/sky_tester.h"
#include "gui/layer.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

constexpr double SIDE = 240, MARGIN = 14, DOT = 7; // pixels

class WholeMap : public Kind<WholeMap> {
public:
    explicit WholeMap(const Node3D& walker) : _walker(walker) { size(SIDE, SIDE); }

    void draw(Painter& p) override
    {
        const MapPicture& picture = tree().keep<MapPicture>();
        const Image* image = picture.image();
        if (!image || picture.area.width <= 0)
            return;
        p.picture(*image, {0, 0, SIDE, SIDE});
        const double x = (_walker.position.x - picture.area.x) / picture.area.width,
                     z = (_walker.position.z - picture.area.y) / picture.area.height;
        p.fill({x * SIDE - DOT / 2, z * SIDE - DOT / 2, DOT, DOT}, {1.0, 0.25, 0.2});
    }

private:
    const Node3D& _walker;
};

} // namespace

void MapWalk::enter_world()
{
    if (_map)
        map_profile(*this).current = _map;
    GameWorld::enter_world();
    _walker = &add<Walker>(_manner);
    add<SkyTester>(70); // below the walker's lines
}

void MapWalk::ready()
{
    GameWorld::ready();
    if (tree().keep<CommandLine>().has("people"))
        _settle();
    begin();
    _walker->read_switches();
    if (DayCycle* day = part<DayCycle>(); day && tree().keep<CommandLine>().has("hour"))
        day->freeze_at(tree().keep<CommandLine>().number("hour") * 3600);
}

void MapWalk::_settle()
{
    part<QuestManager>()->server.start();
    if (const DungeonWorld* dungeon = part<DungeonWorld>()) {
        dungeon->run->begin();
        dungeon->run->state.is_boss_gate_open = dungeon->run->state.is_portal_open
            = tree().keep<CommandLine>().has("open");
    }
}

void MapWalk::add_minimap() { add<Layer>(0).add<WholeMap>(*_walker).pin({1, 0}, -MARGIN, MARGIN); }

void MapWalk::add_spawn_keys(int first)
{
    for (int team : {Teams::RED, Teams::BLUE, Teams::GREEN, Teams::YELLOW})
        _walker->on_key(first++, [this, team] { _walker->teleport(team_spawn(*this, team)); });
}
