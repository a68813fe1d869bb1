#include "game/people/npc/npc_files.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/ini.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_npc.h"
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
static int leave_out_known_quests(const NpcDefinition& npc, Record sections, std::map<std::string, std::string>& givers)
{
    int kept = 0;
    for (const QuestDefinition& quest : npc.quests) {
        const auto [giver, is_new] = givers.emplace(quest.id, npc.id);
        kept += is_new;
        if (is_new)
            continue;
        warn("Quest-ID \"%s\" gibt es schon bei NPC %s, wird uebersprungen.", quest.id, giver->second);
        sections.remove("quest." + quest.id);
    }
    return kept;
}

void place_npcs(GameWorld& world)
{
    std::vector<Record> benches = map_objects(world);
    benches.insert(benches.end(), world.ground.seats.begin(), world.ground.seats.end());
    NpcSeats seats(benches);
    const std::vector<MapFile> files = map_files(world.tree().keep<CommandLine>(), "npc", map_profile(world).current);
    std::map<std::string, std::string> givers; // by quest
    for (const MapFile& file : files) {
        IniFile content = read_ini(file.path);
        std::vector<std::string> warnings;
        if (!content)
            warnings.push_back(
                format("Datei nicht lesbar (Fehler %d). Fehlen Anfuehrungszeichen um einen Text?", content.problem));
        else if (!content.sections.has("npc"))
            warnings.push_back("Abschnitt [npc] fehlt.");
        const NpcDefinition npc = NpcDefinition::read(file.id, content.sections, &warnings);
        for (const std::string& warning : warnings)
            warn("NPC-Datei %s: %s", file.path, warning);
        if (!content.sections.has("npc"))
            continue;
        leave_out_strangers(file.id, content.sections, files);
        const int quests = leave_out_known_quests(npc, content.sections, givers);
        print("NPC geladen: %s (%s) mit %d Quest(s) aus %s", npc.name, npc.id, quests, file.path);
        const NpcPlace place
            = npc.pose == NpcPose::SITS_ON_BENCH ? seat_of(world, npc, seats, content.sections) : place_of(world, npc);
        world.spawn(world.npcs, QuestNpc::spawn_record(file.id, content.sections, place.place, place.yaw));
    }
}
