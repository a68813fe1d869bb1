#include "game/people/npc/quest_steps.h"

#include "base/letters.h"
#include "base/text.h"

#include <algorithm>

namespace {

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

const ActionWord* find_action(std::string_view word)
{
    const ActionWord* found = std::ranges::find(ACTIONS, word, &ActionWord::word);
    return found == std::end(ACTIONS) ? nullptr : found;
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

StepAction StepAction::read(const Record& r)
{
    StepAction action;
    const ActionWord* word = find_action(r.text("aktion"));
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
    action.count = std::max(r.whole(word->kind == GO_TO ? "nummer" : "anzahl", 1), 1);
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
            if (!StepCondition::read(condition).row)
                unknown.push_back(condition.text("ereignis"));
    for (const char* list : {"dann", "sonst"})
        for (const Record& action : r.array(list).records())
            if (const std::string word = action.text("aktion"); !find_action(word))
                unknown.push_back(word);
    return unknown;
}
