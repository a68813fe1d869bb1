#include "game/people/npc/ways_here.h"

#include "files/content.h"
#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/people/npc/quest_definition.h"
#include "scene/tree.h"
#include "system/command_line.h"

std::vector<std::string> ways_here(const GameWorld& world)
{
    const MapProfile& map = map_profile(world);
    std::vector<std::string> quests;
    if (map.is_home())
        return quests;
    for (const MapFile& file : map_files(world.tree().keep<CommandLine>(), "npc"))
        for (const QuestDefinition& quest : NpcDefinition::read(file.id, read_ini(file.path).sections).quests)
            if (quest.map == map.current)
                quests.push_back(quest.id);
    if (map.is_bunker()) { // one walks there
        quests.push_back(BUNKER_SEEN);
        for (const Record& object : read_json(content_path("data/map_objects.json")).array("objects").records())
            if (object.text("type") == "bunker_eingang")
                quests.push_back(object.text("quest"));
    }
    return quests;
}
