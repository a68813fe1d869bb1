#include "game/people/npc/quest_marks.h"

#include "game/core/pve_zones.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/chat/map_marks.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"

#include <algorithm>

QuestNpc::Marker marker_for(const QuestManager& quests, const QuestNpc& npc)
{
    const std::vector<QuestDefinition>& own = npc.definition.quests;
    const bool is_through = !own.empty() && std::all_of(own.begin(), own.end(), [&](const QuestDefinition& quest) {
        return quests.raw_state_of(quest.id) == QuestState::DONE || quests.times_done(quest.id) > 0;
    });
    if (npc.definition.symbol == NpcDefinition::ONCE && is_through)
        return QuestNpc::NONE;
    const PlayerCharacter* player = quests.first(LOCAL_PLAYER);
    QuestNpc::Marker best = QuestNpc::NONE;
    for (const QuestDefinition* quest : quests.quests_at(npc)) {
        QuestNpc::Marker marker = QuestNpc::NONE;
        switch (quests.state_of(quest->id)) {
        case QuestState::READY:
            marker = quest->is_turned_in_at(npc.definition.id) ? QuestNpc::READY : QuestNpc::IN_PROGRESS;
            break;
        case QuestState::ACTIVE: marker = QuestNpc::IN_PROGRESS; break;
        case QuestState::NONE:
            if (player && quest->npc == npc.definition.id && quest->allows(player->team))
                marker = quests.is_available(*quest) ? QuestNpc::AVAILABLE
                    : quests.shows_locked(*quest)    ? QuestNpc::LOCKED
                                                     : QuestNpc::NONE;
            break;
        case QuestState::DONE: break;
        }
        best = std::max(best, marker);
    }
    return best;
}

// Has something for newcomers of that faction.
static bool begins_with(const QuestNpc& npc, int faction)
{
    return std::ranges::any_of(npc.definition.quests, [&](const QuestDefinition& quest) {
        return quest.needs_one.empty() && !quest.factions.empty() && quest.allows(faction);
    });
}

std::vector<MapMark> quest_marks(const QuestManager& quests)
{
    std::vector<MapMark> marks;
    const PlayerCharacter* player = quests.first(LOCAL_PLAYER);
    bool leads = player && quests.has_taken_none(); // has never taken a quest: the first who has one shows the way
    for (const QuestNpc& npc : quests.all(QUEST_NPCS)) {
        if (!npc.is_here() || npc.is_gone())
            continue;
        if (npc.marker() == QuestNpc::READY)
            marks.push_back({.kind = MapMark::READY, .place = npc.position, .is_local = true});
        else if (npc.marker() == QuestNpc::AVAILABLE)
            marks.push_back({.kind = MapMark::AVAILABLE, .place = npc.position, .is_local = true});
        if (leads && begins_with(npc, player->team)) {
            marks.push_back({.kind = MapMark::TARGET,
                .place = npc.position,
                .name = npc.definition.name,
                .near_enough = npc.reach() + 3});
            leads = false;
        }
    }
    for (const StreetPickup& pickup : quests.all(PICKUPS))
        if (pickup.wanted_by_quest())
            marks.push_back({MapMark::LOOT, pickup.position});
    const auto add_area = [&marks](const MapArea& area, Color color) {
        marks.push_back({.kind = MapMark::ZONE,
            .place = lifted(area.middle(), 0),
            .color = color,
            .border = area.border(3),
            .is_round = area.is_round()});
    };
    for (const std::string& id : wanted_areas(quests))
        add_area(quest_areas(quests).at(id), QUEST_COLOR);
    for (const MapArea& zone : pve_zones(quests).cqb_zones())
        add_area(zone, CLOSE_QUARTERS);
    return marks;
}
