#include "game/people/npc/quest_definition.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/people/npc/quest_progress.h"
#include "math/scalar.h"

#include <algorithm>

namespace {

template<class T>
struct Word {
    const char* word;
    T value;
};

constexpr Word<QuestGoal> GOALS[] = {{"enemy_kill", QuestGoal::KILLS}, {"sammeln", QuestGoal::COLLECT},
    {"gespraech", QuestGoal::TALK}, {"rotes_haus", QuestGoal::RED_HOUSE}, {"schritte", QuestGoal::STEPS}};
constexpr Word<QuestRepeat> REPEATS[] = {{"pro_runde", QuestRepeat::EACH_ROUND}, {"einmalig", QuestRepeat::ONCE},
    {"zeitplan", QuestRepeat::SCHEDULED}, {"immer", QuestRepeat::ALWAYS}};
constexpr Word<NpcDefinition::Symbol> SYMBOLS[]
    = {{"immer", NpcDefinition::ALWAYS}, {"einmal", NpcDefinition::ONCE}, {"nie", NpcDefinition::NEVER}};
constexpr std::string_view ANCHORS[]
    = {"mitte", "spawn_blau", "spawn_rot", "spawn_gelb", "spawn_gruen", "dungeon_raum_1", "dungeon_raum_2",
        "dungeon_raum_3", "dungeon_raum_4", "dungeon_raum_5", "dungeon_raum_6", "dungeon_eingang_1",
        "dungeon_eingang_2", "dungeon_eingang_3", "dungeon_eingang_4", "dungeon_eingang_5", "dungeon_eingang_6"};
constexpr std::string_view JOURNEYS[]
    = {MapProfile::ZEITREISE, MapProfile::BUNKER, MapProfile::DUNGEON, MapProfile::ZEDIVAVEZID};
constexpr Word<int> FACTIONS[] = {{"blau", 0}, {"rot", 1}, {"gelb", 2}, {"gruen", 3}, {"grün", 3}};

constexpr Word<NpcPose> POSES[] = {{"steht", NpcPose::STANDS}, {"kauert", NpcPose::CROUCHES},
    {"sitzt", NpcPose::SITS_ON_BENCH}, {"sitzt_frei", NpcPose::SITS}, {"kniet", NpcPose::KNEELS},
    {"kniet_hand", NpcPose::KNEELS_HAND_UP}, {"liegt", NpcPose::LIES}};
constexpr Word<NpcMovement> MOVEMENTS[] = {{"steht", NpcMovement::NONE}, {"schlendert", NpcMovement::STROLLS},
    {"rennt", NpcMovement::RUNS}, {"spielt", NpcMovement::PLAYS}};

// All that is read of a section, here or where somebody is built. What else stands there was mistyped.
constexpr std::string_view NPC_KEYS
    = "anker ansprechbar augen aussehen bart bewegung blick blick_reichweite blickt_zu blinzeln erscheint_meldung "
      "erscheint_nach figur fraktionen funkel_tempo funkeln gehoert_zu haare haltung hoehe hp "
      "kollision_hoehe kollision_radius liegen locker name norden objekt objekt_farbe objekt_groesse osten "
      "plakette radius reichweite respawn_sek schlitten sichtbar_bis sichtbar_von sitz_hoehe sitzobjekt "
      "sitzobjekt_groesse stimme symbol tempo text_leer unsichtbar versteckt verwundbar";
constexpr std::string_view QUEST_KEYS
    = "abgabe_npc abgabe_text andenken anzahl belohnung benoetigt entdeckt erinnerung fraktionen garderobe gibt gruppe "
      "item items_ab2 karte level_min lichter_aus max_abschluesse modus nimmt nur_nachts schliesst_aus schritte "
      "sichtbar sichtbar_ab tasche tausch text titel tor voraussetzung voraussetzung_alle wahl_max warnung "
      "wiederholbar xp xp_ab2 ziel zp_modus zp_start zp_tage zp_uhrzeit zp_wochentage";

template<class T, std::size_t COUNT>
const T* find(const Word<T> (&words)[COUNT], std::string_view word)
{
    for (const Word<T>& row : words)
        if (word == row.word)
            return &row.value;
    return nullptr;
}

class Reader {
public:
    explicit Reader(std::vector<std::string>* warnings) : _warnings(warnings) {}
    void problem(std::string text) const
    {
        if (_warnings)
            _warnings->push_back(std::move(text));
    }

    void keys(const std::string& name, const Record& section, std::string_view known) const
    {
        for (const std::string& key : unknown_keys(section, known))
            problem(format("[%s]: unbekannter Schluessel \"%s\".", name, key));
    }

    std::vector<int> factions(const Record& section) const
    {
        std::vector<int> found;
        for (const std::string& part : split(lower_case(section.text("fraktionen", "alle")), ',')) {
            const std::string entry(trimmed(part));
            if (part.empty())
                continue;
            if (entry.empty() || entry == "alle")
                return {};
            if (const int* faction = find(FACTIONS, entry))
                found.push_back(*faction);
            else
                problem(format("unbekannte Fraktion \"%s\" (moeglich: alle, blau, rot, gelb, gruen).", entry));
        }
        return found;
    }

    // False: the quest is left out.
    bool quest(const std::string& name, const Record& s, const NpcDefinition& npc, QuestDefinition& quest) const
    {
        quest.id = trimmed(std::string_view(name).substr(6));
        if (quest.id.empty() || quest.id.find(' ') != std::string::npos || QuestProgress::is_reserved(quest.id)) {
            problem(format("[%s]: ungueltige Quest-ID.", name));
            return false;
        }
        keys(name, s, QUEST_KEYS);
        quest.npc = npc.id;
        quest.title = s.text("titel", quest.id);
        quest.text = s.text("text");
        quest.turn_in_text = s.text("abgabe_text");
        quest.warning = s.text("warnung");
        quest.discovery = s.text("entdeckt");
        quest.memory = s.text("erinnerung");
        quest.factions = s.has("fraktionen") ? factions(s) : npc.factions;
        const QuestGoal* goal = find(GOALS, s.text("ziel"));
        if (!goal) {
            problem(format("[%s]: unbekanntes ziel \"%s\" (moeglich: enemy_kill, sammeln, gespraech, rotes_haus, "
                           "schritte), Quest wird uebersprungen.",
                name, s.text("ziel")));
            return false;
        }
        quest.goal = *goal;
        quest.count = std::max(s.whole("anzahl", 1), 1);
        quest.items = split_list(s.text("item"));
        quest.reward = s.text("belohnung");
        for (const std::string& token : split_list(quest.reward))
            if (const std::string kind(trimmed(split(token, ':').front())); kind != "item" && kind != "magazin") {
                problem(format("[%s]: unbekannte belohnung \"%s\" (moeglich: magazin, item), Quest wird uebersprungen.",
                    name, token));
                return false;
            }
        for (const Record& step : s.array("schritte").records()) {
            quest.steps.push_back(QuestStep::read(step, static_cast<int>(quest.steps.size()) + 1));
            for (const std::string& word : QuestStep::unknown_names(step))
                problem(format("[%s]: unbekanntes Wort \"%s\" in Schritt %d.", name, word, quest.steps.size()));
        }
        if (quest.goal == QuestGoal::STEPS && quest.steps.empty()) {
            problem(format("[%s]: ziel schritte braucht mindestens einen Schritt (schritte = [...]), Quest wird "
                           "uebersprungen.",
                name));
            return false;
        }
        if (quest.goal == QuestGoal::COLLECT && quest.items.empty()) {
            problem(format("[%s]: ziel sammeln braucht item = \"ID\" (Item-Typ der Quest-Gegenstaende), Quest wird "
                           "uebersprungen.",
                name));
            return false;
        }
        quest.counts_bag = s.flag("tasche");
        quest.given = s.text("gibt");
        quest.taken = split_list(s.text("nimmt"));
        quest.tools = tools(quest, s);
        quest.xp = std::max(s.whole("xp"), 0);
        quest.later_xp = std::max(s.whole("xp_ab2", 100), 0);
        quest.later_items = std::max(s.whole("items_ab2", 100), 0);
        quest.most_times = std::max(s.whole("max_abschluesse"), 0);
        quest.needs_one = split_list(s.text("voraussetzung"));
        quest.needs_all = split_list(s.text("voraussetzung_alle"));
        quest.excludes = split_list(s.text("schliesst_aus"));
        quest.least_level = std::max(s.whole("level_min", 1), 1);
        quest.turn_in_npcs = split_list(s.text("abgabe_npc"));
        if (quest.turn_in_npcs.empty())
            quest.turn_in_npcs = {npc.id};
        quest.group = trimmed(s.text("gruppe"));
        quest.most_picks = std::max(s.whole("wahl_max", 1), 1);
        quest.swaps_picks = s.flag("tausch");
        quest.lights_out = clamp(s.number("lichter_aus"), 0.0, 3600.0);
        quest.only_at_night = s.flag("nur_nachts");
        quest.is_shown_locked = s.flag("sichtbar", true);
        quest.shown_from_level = std::max(s.whole("sichtbar_ab", 1), 1);
        quest.badge = trimmed(s.text("andenken"));
        quest.wardrobe = trimmed(s.text("garderobe"));
        quest.map = trimmed(s.text("karte"));
        if (!quest.map.empty() && !is_one_of(quest.map, JOURNEYS)) {
            problem(format("[%s]: unbekannte karte \"%s\" (moeglich: %s, %s, %s, %s), ohne Teleport.", name, quest.map,
                JOURNEYS[0], JOURNEYS[1], JOURNEYS[2], JOURNEYS[3]));
            quest.map.clear();
        }
        const std::string mode = s.text("modus", "single");
        quest.is_team_quest = mode == "team";
        if (!quest.is_team_quest && mode != "single")
            problem(format("[%s]: unbekannter modus \"%s\", nehme single.", name, mode));
        if (const QuestRepeat* repeat = find(REPEATS, s.text("wiederholbar", "pro_runde")))
            quest.repeat = *repeat;
        else
            problem(format("[%s]: unbekanntes wiederholbar \"%s\", nehme pro_runde.", name, s.text("wiederholbar")));
        if (quest.repeat == QuestRepeat::SCHEDULED)
            schedule(name, s);
        quest.blast_door = std::clamp(s.whole("tor"), 0, 6);
        quest.schedule = s;
        return true;
    }

private:
    // What is wrong is read as an interval, and as midnight: only the reader of the file has to know.
    void schedule(const std::string& name, const Record& s) const
    {
        if (const std::string mode = s.text("zp_modus", "intervall"); mode != "intervall" && mode != "wochentage")
            problem(format("[%s]: unbekannter zp_modus \"%s\", nehme intervall.", name, mode));
        if (const std::string time = s.text("zp_uhrzeit", "00:00"); read_clock(time) < 0)
            problem(format("[%s]: zp_uhrzeit \"%s\" ist keine Uhrzeit (HH:MM), nehme 00:00.", name, time));
    }

    static std::vector<std::string> tools(const QuestDefinition& quest, const Record& s)
    {
        std::vector<std::string> found = split_list(s.text("benoetigt"));
        if (quest.goal == QuestGoal::RED_HOUSE)
            found.push_back("laser");
        for (const QuestStep& step : quest.steps)
            for (const StepCondition& condition : step.wanted)
                if (condition.tool == "laser" || condition.tool == "lampe")
                    found.push_back(condition.tool);
        std::vector<std::string> once;
        for (const std::string& item : found)
            if (std::find(once.begin(), once.end(), item) == once.end())
                once.push_back(item);
        return once;
    }

    std::vector<std::string>* _warnings;
};

} // namespace

std::vector<QuestDefinition::Token> QuestDefinition::tokens(const std::string& text)
{
    std::vector<Token> found;
    for (const std::string& entry : split_list(text)) {
        const std::vector<std::string> fields = split(entry, ':');
        auto number = [&](std::size_t field, int otherwise) {
            return field < fields.size() ? Value(fields[field]).whole(otherwise) : otherwise;
        };
        const std::string_view kind = trimmed(fields[0]);
        if (kind == "magazin")
            found.push_back({true, "", number(1, 0)});
        else if (kind == "item" && fields.size() > 1)
            found.push_back({false, std::string(trimmed(fields[1])), std::max(number(2, 1), 1)});
    }
    return found;
}

bool QuestDefinition::wants(std::string_view item) const
{
    return std::find(items.begin(), items.end(), item) != items.end();
}

const QuestStep* QuestDefinition::step(int index) const
{
    return index >= 0 && index < static_cast<int>(steps.size()) ? &steps[static_cast<std::size_t>(index)] : nullptr;
}

bool QuestDefinition::allows(int faction) const
{
    return factions.empty() || std::find(factions.begin(), factions.end(), faction) != factions.end();
}

bool QuestDefinition::is_turned_in_at(std::string_view npc) const
{
    return std::find(turn_in_npcs.begin(), turn_in_npcs.end(), npc) != turn_in_npcs.end();
}

NpcDefinition NpcDefinition::read(const std::string& id, const Record& sections, std::vector<std::string>* warnings)
{
    const Record s = sections.record("npc");
    NpcDefinition npc;
    npc.id = id;
    npc.section = s;
    npc.name = s.text("name", id);
    npc.empty_text = s.text("text_leer");
    if (trimmed(npc.empty_text).empty())
        npc.empty_text = NpcDefinition::DEFAULT_EMPTY_TEXT;
    npc.figure = s.text("figur", NetConfig::FIGURE_SOLDIER);
    if (!is_one_of(npc.figure, {NetConfig::FIGURE_SOLDIER, NetConfig::FIGURE_VOXEL, NetConfig::FIGURE_BIN})
        && !has_content(npc.figure))
        npc.figure = "characters/" + npc.figure;
    npc.look = s.text("aussehen");
    const Reader reader(warnings);
    reader.keys("npc", s, NPC_KEYS);
    npc.factions = reader.factions(s);
    npc.facing = s.text("blickt_zu");
    npc.east = s.number("osten");
    npc.north = s.number("norden");
    npc.height = s.number("hoehe");
    npc.reach = clamp(s.number("reichweite", 5), 1.0, 20.0);
    npc.is_hidden = s.flag("versteckt");
    npc.has_plate = s.flag("plakette", true);
    if (const NpcPose* pose = find(POSES, lower_case(trimmed(s.text("haltung")))))
        npc.pose = *pose;
    npc.seat_height = clamp(s.number("sitz_hoehe", 0.6), 0.1, 3.0);
    npc.girth = clamp(s.number("kollision_radius"), 0.0, 10.0);
    npc.girth_height = clamp(s.number("kollision_hoehe"), 1.8, 20.0);
    npc.appears_after = trimmed(s.text("erscheint_nach"));
    npc.appearance = s.text("erscheint_meldung");
    const std::string movement = lower_case(trimmed(s.text("bewegung", "steht")));
    if (const NpcMovement* found = find(MOVEMENTS, movement); !found)
        reader.problem(format("unbekannte bewegung \"%s\" (moeglich: steht, schlendert, rennt, spielt), nehme steht.",
            s.text("bewegung")));
    else if (npc.pose == NpcPose::STANDS)
        npc.movement = *found;
    const std::string symbol = lower_case(trimmed(s.text("symbol", "immer")));
    if (const NpcDefinition::Symbol* known = find(SYMBOLS, symbol))
        npc.symbol = *known;
    else
        reader.problem(format("unbekanntes symbol \"%s\" (immer, einmal, nie), nehme immer.", s.text("symbol")));
    npc.anchor = s.text("anker", "mitte");
    if (!is_one_of(npc.anchor, ANCHORS)) {
        reader.problem(format("Unbekannter anker \"%s\", nehme \"mitte\".", npc.anchor));
        npc.anchor = "mitte";
    }
    for (const auto& [name, section] : sections)
        if (QuestDefinition quest; name.starts_with("quest.") && reader.quest(name, section.record(), npc, quest))
            npc.quests.push_back(std::move(quest));
    return npc;
}
