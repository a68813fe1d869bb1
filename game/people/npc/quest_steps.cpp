#include "game/people/npc/quest_steps.h"

#include "base/letters.h"
#include "base/text.h"

#include <algorithm>

namespace {

struct ConditionWord {
    const char* word;
    StepCondition::Kind kind;
    double seconds = 0; // when the file doesn't say
    int distance = 0;
};
constexpr ConditionWord CONDITIONS[] = {
    {"ausserhalb_bereich", StepCondition::OUTSIDE_AREA},
    {"daemmerung", StepCondition::DUSK},
    {"gegner_getoetet", StepCondition::KILLS},
    {"im_bereich", StepCondition::IN_AREA},
    {"item_gesammelt", StepCondition::PICKED_UP},
    {"item_in_tasche", StepCondition::IN_BAG},
    {"licht_in_bereich", StepCondition::LIGHT_IN_AREA, 3},
    {"liegt_still", StepCondition::LIES_STILL, 10},
    {"nachts", StepCondition::NIGHT},
    {"nicht_nachts", StepCondition::NOT_NIGHT},
    {"npc_gesprochen", StepCondition::TALKED},
    {"npc_gesprochen_nachts", StepCondition::TALKED_AT_NIGHT},
    {"scheibe_serie", StepCondition::TARGET_SERIES, 0, 10},
    {"scheibe_treffer", StepCondition::TARGET_HITS},
    {"spieler_down", StepCondition::IS_DOWN},
    {"sturm", StepCondition::STORM},
    {"tafel_gelesen", StepCondition::SIGN_READ},
    {"taste_r", StepCondition::KEY_R},
    {"wartezeit", StepCondition::WAITING, 3},
    {"wind", StepCondition::WIND},
    {"zeit", StepCondition::TIME, 3},
};

struct ActionWord {
    const char* word;
    StepAction::Kind kind;
};
constexpr ActionWord ACTIONS[] = {
    {"fertig", StepAction::READY},
    {"fest", StepAction::FESTIVITY},
    {"gegner_spawnen", StepAction::SPAWN_ENEMIES},
    {"geraeusch", StepAction::SOUND},
    {"hausverbot", StepAction::BAN},
    {"item_geben", StepAction::GIVE_ITEM},
    {"item_nehmen", StepAction::TAKE_ITEMS},
    {"item_spawnen", StepAction::SPAWN_ITEM},
    {"meldung", StepAction::NOTICE},
    {"npc_weg", StepAction::HIDE_NPC},
    {"npc_zurueck", StepAction::SHOW_NPC},
    {"quest_entfernen", StepAction::DROP_QUEST},
    {"quest_starten", StepAction::START_QUEST},
    {"scheitern", StepAction::FAIL},
    {"schritt", StepAction::GO_TO},
    {"weiter", StepAction::NEXT},
    {"zurueck", StepAction::BACK},
};

template<class Row, std::size_t COUNT>
const Row* find(const Row (&rows)[COUNT], std::string_view word)
{
    for (const Row& row : rows)
        if (word == row.word)
            return &row;
    return nullptr;
}

template<class T>
std::vector<T> read_all(const Array& records)
{
    std::vector<T> found;
    for (const Record& record : records.records())
        found.push_back(T::read(record));
    return found;
}

} // namespace

StepCondition StepCondition::read(const Record& r)
{
    StepCondition condition;
    const ConditionWord* word = find(CONDITIONS, r.text("ereignis"));
    if (!word)
        return condition;
    condition.kind = word->kind;
    condition.area = r.text("bereich");
    condition.item = r.text("item");
    condition.npc = r.text("npc");
    condition.sign = r.text("tafel");
    condition.items = split_list(r.text("nur_mit_items"));
    condition.tool = r.text("werkzeug", "egal");
    condition.seconds = r.number("sekunden", word->seconds);
    condition.count = word->kind == TARGET_SERIES ? r.whole("punkte", 25) : r.whole("anzahl", 1);
    condition.distance = r.whole("entfernung", word->distance);
    condition.strength = r.number("staerke", 20);
    return condition;
}

StepAction StepAction::read(const Record& r)
{
    StepAction action;
    const ActionWord* word = find(ACTIONS, r.text("aktion"));
    if (!word)
        return action;
    action.kind = word->kind;
    action.text = r.text("text");
    action.sound = r.text("datei");
    if (action.sound.empty())
        action.sound = r.text("geraeusch", "collect");
    action.item = r.text("item");
    action.items = split_list(r.text("items"));
    action.area = r.text("bereich");
    action.shop = r.text("laden", "supermarkt");
    action.quest = r.text("quest");
    action.npc = r.text("npc");
    action.enemy = r.text("gegnertyp", "enemy");
    action.model = r.text("modell");
    action.count = std::max(r.whole(word->kind == GO_TO ? "nummer" : "anzahl", word->kind == TAKE_ITEMS ? ALL : 1), 1);
    action.distance = std::max(r.number("abstand", 35), 5.0);
    action.seconds = std::max(r.number("sekunden", 120), 5.0);
    return action;
}

QuestStep QuestStep::read(const Record& r, int number)
{
    QuestStep step;
    step.title = r.text("titel");
    if (step.title.empty())
        step.title = format("Schritt %d", number);
    step.any_is_enough = r.text("verknuepfung") == "oder";
    step.wanted = read_all<StepCondition>(r.array("wenn"));
    step.failing = read_all<StepCondition>(r.array("sonst_wenn"));
    step.then = read_all<StepAction>(r.array("dann"));
    step.otherwise = read_all<StepAction>(r.array("sonst"));
    step.time_limit = r.number("zeitlimit");
    step.glitter = r.text("glitzern");
    return step;
}

std::vector<std::string> QuestStep::unknown_names(const Record& r)
{
    std::vector<std::string> unknown;
    for (const char* list : {"wenn", "sonst_wenn"})
        for (const Record& condition : r.array(list).records())
            if (const std::string word = condition.text("ereignis"); !find(CONDITIONS, word))
                unknown.push_back(word);
    for (const char* list : {"dann", "sonst"})
        for (const Record& action : r.array(list).records())
            if (const std::string word = action.text("aktion"); !find(ACTIONS, word))
                unknown.push_back(word);
    return unknown;
}
