#include "base/letters.h"
#include "files/content.h"
#include "files/ini.h"
#include "files/json.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "game/people/npc/quest_definition.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/loot_point.h"
#include "math/placing.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

// Enemies called to a safe place stand round it, and nobody gets the fight that the quest promises.
TEST(QuestContent, CallsEnemiesWhereOneCanBeAttacked)
{
    Tree tree;
    map_profile(tree.root()).current = MapProfile::HOME;
    PveZones zones;
    zones.load(map_objects(tree.root()));
    std::map<std::string, MapArea> places;
    for (const Record& object : map_objects(tree.root()))
        if (object.text("type") == MapArea::TYPE)
            places.emplace(object.text("id"), object);
    int calls = 0;
    for (const MapFile& file : map_files(tree.keep<CommandLine>(), "npc", MapProfile::HOME))
        for (const QuestDefinition& quest : NpcDefinition::read(file.id, read_ini(file.path).sections).quests)
            for (const QuestStep& step : quest.steps)
                for (const StepAction& action : step.then)
                    if (action.kind == StepAction::SPAWN_ENEMIES && !action.area.empty()) {
                        ++calls;
                        const MapArea& place = places.at(action.area);
                        Outline points = place.border(2);
                        points.push_back(place.centre);
                        for (Vector2 point : points)
                            if (const PveZone* zone = zones.zone_at(lifted(point, 1)); zone && zone->is_safe)
                                FAIL() << quest.id << ": " << action.area << " reaches into " << zone->name;
                    }
    EXPECT_GT(calls, 10);
}

// Whoever misspells a name in a quest makes it impossible to finish, and nobody notices until a player is stuck.
TEST(QuestContent, NamesOnlyWhatExists)
{
    Tree tree;
    const CommandLine& line = tree.keep<CommandLine>();
    ItemCatalog& items = ItemCatalog::of(tree.root());
    items.load(line);
    for (const char* map :
        {MapProfile::HOME, MapProfile::BUNKER, MapProfile::ZEITREISE, MapProfile::DUNGEON, MapProfile::ZEDIVAVEZID}) {
        map_profile(tree.root()).current = map;
        std::set<std::string> areas, glitter, signs, npcs, quests;
        for (const Record& object : map_objects(tree.root())) {
            signs.insert(object.text("tafel"));
            if (object.text("type") == "area")
                areas.insert(object.text("id"));
            else if (object.text("type") == "glitter")
                glitter.insert(object.text("id"));
        }
        if (std::string_view(map) == MapProfile::ZEITREISE)
            for (const Record& thing :
                read_json(content_path("data/zeitreise_platzierung.json")).array("objekte").records())
                signs.insert(thing.text("name"));
        std::vector<NpcDefinition> people;
        for (const MapFile& file : map_files(line, "npc", map)) {
            std::vector<std::string> warnings;
            people.push_back(NpcDefinition::read(file.id, read_ini(file.path).sections, &warnings));
            npcs.insert(file.id);
            for (const std::string& warning : warnings)
                ADD_FAILURE() << file.path << ": " << warning;
        }
        for (const NpcDefinition& npc : people)
            for (const QuestDefinition& quest : npc.quests)
                EXPECT_TRUE(quests.insert(quest.id).second) << quest.id << " exists twice";

        const auto expect = [](const std::set<std::string>& known, const std::string& name, const std::string& where) {
            EXPECT_TRUE(name.empty() || known.count(name)) << where << ": " << name;
        };
        const auto expect_item = [&](const std::string& item, const std::string& where) {
            EXPECT_TRUE(item.empty() || items.has_type(item)) << where << ": " << item;
        };
        for (const NpcDefinition& npc : people)
            for (const QuestDefinition& quest : npc.quests) {
                for (const std::string& id : quest.turn_in_npcs)
                    expect(npcs, id, quest.id);
                for (const auto* list : {&quest.needs_one, &quest.needs_all, &quest.excludes})
                    for (const std::string& id : *list)
                        if (!id.starts_with("zr_")) // done in 1862
                            expect(quests, id, quest.id);
                for (const auto* list : {&quest.items, &quest.tools, &quest.taken})
                    for (const std::string& item : *list)
                        expect_item(item, quest.id);
                for (const std::string& tokens : {quest.reward, quest.given})
                    for (const QuestDefinition::Token& token : QuestDefinition::tokens(tokens))
                        expect_item(token.item, quest.id);
                for (const QuestStep& step : quest.steps) {
                    const std::string where = quest.id + ", " + step.title;
                    expect(glitter, step.glitter, where);
                    for (const auto* conditions : {&step.wanted, &step.failing})
                        for (const StepCondition& condition : *conditions) {
                            expect(areas, condition.area, where);
                            expect(signs, condition.sign, where);
                            expect(npcs, condition.npc, where);
                            expect_item(condition.item, where);
                        }
                    for (const auto* actions : {&step.then, &step.otherwise})
                        for (const StepAction& action : *actions) {
                            expect(areas, action.area, where);
                            expect(npcs, action.npc, where);
                            expect(quests, action.quest, where);
                            expect_item(action.item, where);
                            EXPECT_TRUE(action.model.empty() || has_content("characters/" + action.model))
                                << where << ": " << action.model;
                        }
                }
            }
        for (const LootPoint& point : load_loot(line, items, map))
            for (const std::string& id : split_list(point.quest))
                expect(quests, id, point.id);
    }
}
