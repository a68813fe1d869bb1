#include "game/people/npc/quest_areas.h"

#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/people/npc/quest_manager.h"
#include "scene/tree.h"

namespace {

struct KnownAreas {
    QuestAreas areas;
    std::string map;
    int revision = -1;
};

} // namespace

const QuestAreas& quest_areas(const Node& node)
{
    KnownAreas& known = node.tree().keep<KnownAreas>();
    const std::string& map = map_profile(node).current;
    const int revision = map_object_list(node).server_revision();
    if (known.map == map && known.revision == revision) // a server may have sent others
        return known.areas;
    known = {{}, map, revision};
    for (const Record& object : map_objects(node))
        if (const std::string id = object.text("id"); !id.empty() && object.text("type") == MapArea::TYPE)
            known.areas.insert_or_assign(id, MapArea(object));
    return known.areas;
}

std::set<std::string> wanted_areas(const QuestManager& quests)
{
    std::set<std::string> wanted;
    const auto add = [&](const std::string& id) {
        if (quest_areas(quests).contains(id))
            wanted.insert(id);
    };
    for (const QuestDefinition* quest : quests.all_in({QuestState::ACTIVE})) {
        const QuestStep* step = quests.current_step(*quest);
        if (!step)
            continue;
        for (const StepCondition& condition : step->wanted)
            if (condition.kind() == StepCondition::IN_AREA || condition.kind() == StepCondition::LIGHT_IN_AREA)
                add(condition.area);
        for (const StepCondition& condition : step->failing)
            if (condition.kind() == StepCondition::OUTSIDE_AREA)
                add(condition.area);
    }
    return wanted;
}
