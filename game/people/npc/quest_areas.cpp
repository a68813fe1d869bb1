#include "game/people/npc/quest_areas.h"

#include "game/core/game_world.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/readable_sign.h"
#include "scene/tree.h"

namespace {

struct KnownAreas {
    QuestAreas areas;
    std::string map;
    int revision = -1;
};

class Collector {
public:
    Collector(const QuestManager& quests, std::vector<QuestGoalPlace>& places) : _quests(quests), _places(places) {}

    void add(const QuestDefinition& quest, const QuestStep& step)
    {
        _title = quest.title;
        for (const StepCondition& condition : step.wanted) {
            switch (condition.kind()) {
            case StepCondition::IN_AREA:
            case StepCondition::LIGHT_IN_AREA: _add_area(condition.area); break;
            case StepCondition::TALKED:
            case StepCondition::TALKED_AT_NIGHT:
                if (const auto* npc = dynamic_cast<const QuestNpc*>(world_of(_quests).find_npc(condition.npc));
                    npc && !npc->definition.is_hidden)
                    _places.push_back({npc->position, _title, ""});
                break;
            case StepCondition::SIGN_READ:
                for (const ReadableSign& sign : _quests.all(READABLE_SIGNS))
                    if (sign.id == condition.sign)
                        _places.push_back({sign.world_position(), _title, ""});
                break;
            default: break;
            }
        }
        for (const StepCondition& condition : step.failing)
            if (condition.kind() == StepCondition::OUTSIDE_AREA)
                _add_area(condition.area);
    }

private:
    void _add_area(const std::string& id)
    {
        const QuestAreas& areas = quest_areas(_quests);
        if (const auto found = areas.find(id); found != areas.end()) {
            const auto x = static_cast<float>(found->second.centre.x), z = static_cast<float>(found->second.centre.y);
            _places.push_back({{x, world_of(_quests).ground.height_at(x, z), z}, _title, id});
        }
    }

    const QuestManager& _quests;
    std::vector<QuestGoalPlace>& _places;
    std::string _title;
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

std::vector<QuestGoalPlace> quest_goal_places(const QuestManager& quests)
{
    std::vector<QuestGoalPlace> places;
    Collector collector(quests, places);
    for (const QuestDefinition* quest : quests.all_in({QuestState::ACTIVE}))
        if (const QuestStep* step = quests.current_step(*quest))
            collector.add(*quest, *step);
    return places;
}
