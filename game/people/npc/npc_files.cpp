#include "game/people/npc/npc_files.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/ini.h"
#include "game/core/enemy_kinds.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/sound/sfx.h"
#include "game/looks/clothing/andenken.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/pickup_supply.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <map>

// A quest can only be handed in to somebody who exists.
static void leave_out_strangers(const std::string& giver, const Record& sections, const std::vector<MapFile>& files)
{
    for (const auto& [name, section] : sections) {
        std::vector<std::string> npcs = split_list(section.record().text("abgabe_npc"));
        const auto is_stranger = [&](const std::string& npc) {
            const bool is_known
                = std::any_of(files.begin(), files.end(), [&](const MapFile& file) { return file.id == npc; });
            if (!is_known)
                warn("NPC-Datei %s: [%s]: abgabe_npc \"%s\" gibt es nicht, wird ignoriert.", giver, name, npc);
            return !is_known;
        };
        if (std::erase_if(npcs, is_stranger) > 0)
            section.record().set("abgabe_npc", joined(npcs, ","));
    }
}

// Whoever stands first in the order of the files keeps a quest that two have. Answers how many are left.
static int leave_out_known_quests(
    const NpcDefinition& npc, const std::string& path, Record sections, std::map<std::string, std::string>& givers)
{
    int kept = 0;
    for (const QuestDefinition& quest : npc.quests) {
        const auto [giver, is_new] = givers.emplace(quest.id, npc.id);
        kept += is_new;
        if (is_new)
            continue;
        warn("NPC-Datei %s: Quest-ID \"%s\" gibt es schon bei NPC %s, wird uebersprungen.", path, quest.id,
            giver->second);
        sections.remove("quest." + quest.id);
    }
    return kept;
}

// Without the things that it names a quest can't be done, or pays nothing.
static void find_missing(const GameWorld& world, const QuestDefinition& quest, const std::vector<MapFile>& files,
    std::vector<std::string>& warnings)
{
    const auto need = [&](const char* kind, const std::string& name, bool is_known) {
        const std::string warning = format("[quest.%s]: %s \"%s\" gibt es nicht.", quest.id, kind, name);
        if (!name.empty() && !is_known && std::find(warnings.begin(), warnings.end(), warning) == warnings.end())
            warnings.push_back(warning);
    };
    const ItemCatalog& items = ItemCatalog::of(world); // empty where nobody carries anything
    const auto need_item = [&](const std::string& id) { need("Item", id, items.size() == 0 || items.has_type(id)); };
    const auto need_place = [&](const std::string& area, const std::string& npc) {
        need("Bereich", area, quest_areas(world).count(area) > 0);
        need("NPC", npc, std::any_of(files.begin(), files.end(), [&](const MapFile& file) { return file.id == npc; }));
    };
    for (const std::string& list : {quest.reward, quest.given})
        for (const QuestDefinition::Token& token : QuestDefinition::tokens(list))
            need_item(token.item);
    for (const std::string& item : quest.items)
        need_item(item);
    need("Andenken", quest.badge, Andenken::of(world).find(quest.badge));
    std::vector<std::string> called;
    for (const EnemyKind& kind : enemy_kinds())
        if (kind.comes_when_called)
            called.push_back(kind.kind);
    for (const QuestStep& step : quest.steps) {
        if (step.wanted.empty())
            warnings.push_back(format("[quest.%s]: \"%s\" hat kein \"wenn\" und endet nie.", quest.id, step.title));
        for (const auto* conditions : {&step.wanted, &step.failing})
            for (const StepCondition& condition : *conditions) {
                need_item(condition.item);
                need_place(condition.area, condition.npc);
            }
        for (const auto* actions : {&step.then, &step.otherwise})
            for (const StepAction& action : *actions) {
                need_item(action.item);
                need_place(action.area, action.npc);
                if (action.kind == StepAction::SPAWN_ENEMIES)
                    need(format("Gegnertyp (moeglich: %s)", joined(called, ", ")).c_str(), action.enemy,
                        std::ranges::find(called, action.enemy) != called.end());
                if (action.kind == StepAction::SOUND)
                    need("Geraeusch", action.sound, SFX::has_sound(action.sound));
            }
    }
    for (const LootPoint& loot : world.part<PickupSupply>()->points())
        for (const std::string& id : split_list(loot.quest))
            if (id == quest.id && !quest.wants(loot.item))
                warnings.push_back(
                    format("[quest.%s]: item = \"%s\" fehlt, sonst hebt niemand %s auf.", id, loot.item, loot.id));
}

void place_npcs(GameWorld& world)
{
    if (map_profile(world).is_bunker())
        return; // nobody lives down there
    std::vector<Record> benches = map_objects(world);
    benches.insert(benches.end(), world.ground.seats.begin(), world.ground.seats.end());
    NpcSeats seats(benches);
    const std::vector<MapFile> files = map_files(world.tree().keep<CommandLine>(), "npc", map_profile(world).current);
    std::vector<MapFile> known = files; // who won't be there can't be handed anything
    std::erase_if(known, [](const MapFile& file) {
        const IniFile content = read_ini(file.path);
        return !content || !content.sections.has("npc");
    });
    std::map<std::string, std::string> givers; // by quest
    for (const MapFile& file : files) {
        IniFile content = read_ini(file.path);
        if (!content || !content.sections.has("npc")) {
            warn("NPC-Datei %s: %s", file.path,
                content ? "Abschnitt [npc] fehlt."
                        : format("Datei nicht lesbar (Fehler %d). Fehlen Anfuehrungszeichen um einen Text?",
                            content.problem));
            continue;
        }
        std::vector<std::string> warnings;
        const NpcDefinition npc = NpcDefinition::read(file.id, content.sections, &warnings);
        for (const QuestDefinition& quest : npc.quests)
            find_missing(world, quest, known, warnings);
        for (const std::string& warning : warnings)
            warn("NPC-Datei %s: %s", file.path, warning);
        leave_out_strangers(file.id, content.sections, known);
        const int quests = leave_out_known_quests(npc, file.path, content.sections, givers);
        print("NPC geladen: %s (%s) mit %d Quest(s) aus %s", npc.name, npc.id, quests, file.path);
        const NpcPlace place
            = npc.pose == NpcPose::SITS_ON_BENCH ? seat_of(world, npc, seats, content.sections) : place_of(world, npc);
        world.spawn(world.npcs, QuestNpc::spawn_record(file.id, content.sections, place.place, place.yaw));
    }
}
