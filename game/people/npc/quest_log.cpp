#include "game/people/npc/quest_log.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/input/touch_settings.h"
#include "game/core/sound/sound.h"
#include "game/core/themes.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_texts.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>

using namespace QuestColors;

static constexpr double LIST_WIDTH = 330, GAP = 16, DETAILS_WIDTH = 480;
static constexpr double BESIDE_PORTRAIT = 44; // whose bar lay across the list

QuestLog::QuestLog(QuestManager& quests)
    : Layer(15, "QuestLog")
    , _quests(quests)
    , _scale(quests.tree().keep<TouchSettings>().active() ? 1.3 : 1)
{
    steered_by_keys();
    const bool touch = _scale > 1;
    theme(quest_theme(touch));
    const double aside = touch ? BESIDE_PORTRAIT : 0;
    Panel& panel = add<Panel>(12).pin(At::CENTRE, aside).shrink_to_fit({0.98, 0.94}, {2 * aside, 0});
    Row& head = panel.add<Row>(12);
    head.add<Label>("Questbuch").font(28 * _scale).bold().color(TITLE);
    Button& first_page = head.add<Button>("Quests").font(18 * _scale).down(true);
    Button& second_page = head.add<Button>("Erinnerungen").font(18 * _scale);
    const auto turn_to = [&](Button& button, Button& other, Page page) {
        button.on_press([this, &button, &other, page] {
            button.down(true);
            other.down(false);
            _page = page;
            _show();
        });
    };
    turn_to(first_page, second_page, QUESTS);
    turn_to(second_page, first_page, MEMORIES);
    head.add<Control>().grow();
    if (developer_mode(quests))
        head.add<CheckBox>("Debug: alle Quests").font(16 * _scale).on_change([this](bool on) {
            _shows_everything = on;
            _show();
        });
    head.add<Label>("L zum Schliessen").font(16 * _scale).color(DIM);

    Row& body = panel.add<Row>(GAP);
    _list = &body.add<Scroll>(4).width(LIST_WIDTH * _scale).height(440 * _scale);
    body.add(_between);
    _details = &body.add<Scroll>(8).height(440 * _scale);
    Row& foot = panel.add<Row>(10).pack(Align::END);
    foot.add<Button>("Quest abbrechen").silent().font(19 * _scale).size(170 * _scale, 44 * _scale).on_press([this] {
        _abandon();
    });
    foot.add<Button>("Schließen").font(19 * _scale).size(170 * _scale, 44 * _scale).on_press(closed);

    quests.states_changed.connect(*this, &QuestLog::_show);
    quests.memories.changed.connect(*this, &QuestLog::_show);
    if (const PlayerCharacter* player = quests.first(LOCAL_PLAYER))
        if (PlayerInventory* bag = bag_of(*player))
            bag->changed.connect(*this, &QuestLog::_show);
    _show();
}

void QuestLog::_show()
{
    _list->remove_children();
    _details->remove_children();
    _page == MEMORIES ? _show_memories() : _shows_everything ? _show_everything() : _show_quests();
    const bool has_entries = _list->find<Button>() != nullptr;
    _list->visible(has_entries);
    _between->visible(has_entries);
    _details->width((has_entries ? DETAILS_WIDTH : LIST_WIDTH + GAP + DETAILS_WIDTH) * _scale);
}

void QuestLog::frame(double) { _details->focusable(_details->range() > 0); } // keys scroll what doesn't fit

void QuestLog::_add_entry(const std::string& id, const std::string& text, Color color)
{
    Button& entry = _list->add<Button>(text).cut().across(Align::START).on_press([this, id] {
        _chosen[_page] = id;
        _show();
    });
    const bool is_for_developers = _page == QUESTS && _shows_everything;
    entry.font((is_for_developers ? 17 : 18) * _scale);
    if (is_for_developers)
        entry.silent();
    if (id == _chosen[_page]) { // stands out
        entry.tint(color);
        return;
    }
    Look flat = theme()[Theme::QUIET];
    flat.padding = theme()[Theme::BUTTON].padding;
    flat.normal.text = flat.pressed.text = color;
    flat.hover.text = flat.focus.text = {1, 0.95, 0.75};
    entry.look(flat);
}

void QuestLog::_line(const std::string& text, Color color, double size)
{
    if (!text.empty())
        _details->add<Label>(text).font(size * _scale).color(color).wrap();
}

// --- Quests -------------------------------------------------------------------------------------

void QuestLog::_show_quests()
{
    std::vector<const QuestDefinition*> listed = _quests.all_in({QuestState::ACTIVE, QuestState::READY});
    const std::vector<const QuestDefinition*> done = _quests.all_in({QuestState::DONE});
    listed.insert(listed.end(), done.begin(), done.end());
    if (listed.empty()) {
        _chosen[QUESTS].clear();
        _line("Keine laufenden Quests.", TEXT, 20);
        return _line("Questgeber erkennst du am gelben ! über dem Kopf.", DIM);
    }
    const auto chosen = std::find_if(
        listed.begin(), listed.end(), [this](const QuestDefinition* quest) { return quest->id == _chosen[QUESTS]; });
    const QuestDefinition& shown = chosen == listed.end() ? *listed.front() : **chosen;
    _chosen[QUESTS] = shown.id;
    for (const QuestDefinition* quest : listed) {
        const QuestState state = _quests.state_of(quest->id);
        _add_entry(quest->id,
            quest->title
                + (state == QuestState::READY       ? " (fertig)"
                        : state == QuestState::DONE ? " (abgeschlossen)"
                                                    : ""),
            state == QuestState::READY      ? DONE
                : state == QuestState::DONE ? DIM
                                            : TITLE);
    }
    _show_quest(shown);
}

void QuestLog::_show_quest(const QuestDefinition& quest)
{
    const QuestState state = _quests.state_of(quest.id);
    _line(quest.title, TITLE, 26);
    _line("Von " + _quests.npc_name(quest.npc), DIM, 17);
    _line(quest.text, TEXT, 19);
    if (quest.goal == QuestGoal::STEPS)
        _show_steps(quest);
    else
        _line("Ziel: " + goal_text(quest, ItemCatalog::of(_quests)), TEXT);
    if (state == QuestState::READY)
        _line("Erledigt! Abgeben bei " + _quests.turn_in_names(quest), DONE);
    else if (state == QuestState::DONE)
        _line("Abgeschlossen.", DONE);
    else if (quest.goal != QuestGoal::TALK && quest.goal != QuestGoal::STEPS)
        _line(progress_text(_quests, quest), TITLE);
    _line(quest.warning, WARNING);
    _show_items(quest, state);
}

void QuestLog::_show_steps(const QuestDefinition& quest)
{
    const int steps = static_cast<int>(quest.steps.size());
    const int current = _quests.state_of(quest.id) == QuestState::ACTIVE ? _quests.step_of(quest.id) : steps;
    for (int i = 0; i < steps; ++i) {
        const char* mark = i < current ? "[x]" : i == current ? ">" : "";
        Row& row = _details->add<Row>(0).font(18 * _scale).color(i < current ? DONE : i == current ? TITLE : DIM);
        row.add<Label>(mark).width(28 * _scale);
        row.add<Label>(format("%d. %s", i + 1, quest.step(i)->title)).wrap().grow();
    }
}

void QuestLog::_add_item(const std::string& item, const std::string& text, Color color)
{
    Row& row = _details->add<Row>(8);
    row.add<Tint>(item.empty() ? Color{0.55, 0.45, 0.2} : ItemTexts::color(ItemCatalog::of(_quests).type(item)))
        .size(14, 14)
        .align(Align::CENTRE);
    row.add<Label>(text).font(18 * _scale).color(color).wrap().grow();
}

void QuestLog::_show_items(const QuestDefinition& quest, QuestState state)
{
    const ItemCatalog& items = ItemCatalog::of(_quests);
    const PlayerCharacter* player = _quests.first(LOCAL_PLAYER);
    const PlayerInventory* bag = player ? bag_of(*player) : nullptr;
    const std::vector<std::string> tools = state == QuestState::DONE ? std::vector<std::string>() : quest.tools;
    if (!tools.empty())
        _line("Benötigt:", TITLE);
    for (const std::string& item : tools) {
        const bool is_missing = bag && bag->count_item(item) == 0;
        _add_item(item,
            items.item_name(item)
                + (is_missing ? format(" – fehlt, bei %s neu holen", _quests.npc_name(quest.npc))
                        : bag ? " (ok)"
                              : ""),
            is_missing ? WARNING : TEXT);
    }

    std::vector<const StepAction*> gifts;
    for (const QuestStep& step : quest.steps)
        for (const std::vector<StepAction>* actions : {&step.then, &step.otherwise})
            for (const StepAction& action : *actions)
                if (action.kind == StepAction::GIVE_ITEM && !action.item.empty())
                    gifts.push_back(&action);
    if (!gifts.empty())
        _line("Von der Quest erhalten:", TITLE);
    for (const StepAction* gift : gifts)
        _add_item(gift->item, things_text(items, gift->item, gift->count), TEXT);

    const std::vector<QuestDefinition::Token> rewards = QuestDefinition::tokens(quest.reward);
    if (!rewards.empty() || quest.xp > 0)
        _line("Belohnung:", TITLE);
    for (const QuestDefinition::Token& token : rewards)
        _add_item(token.item,
            token.is_magazine ? format("Magazin-Upgrade: %d Schuss", token.amount)
                              : things_text(items, token.item, token.amount),
            DONE);
    if (quest.xp > 0)
        _line(format("%d XP", quest.xp), DONE);
}

void QuestLog::_abandon()
{
    const QuestDefinition* quest = _quests.quest(_chosen[QUESTS]);
    if (!quest || _quests.state_of(quest->id) == QuestState::DONE)
        return;
    play(*this, "ui_click");
    _quests.abandon(*quest);
}

// --- What keeps a quest from being taken --------------------------------------------------------

static std::string state_name(const QuestManager& quests, const std::string& id)
{
    const std::string name = QuestProgress::STATES[static_cast<int>(quests.raw_state_of(id))];
    return name.empty() ? "offen" : name;
}

void QuestLog::_show_everything()
{
    const PlayerCharacter* player = _quests.first(LOCAL_PLAYER);
    std::vector<const QuestDefinition*> listed;
    for (const QuestNpc& npc : _quests.all(QUEST_NPCS))
        for (const QuestDefinition* quest : _quests.quests_at(npc))
            if ((!player || quest->allows(player->team)) && std::ranges::find(listed, quest) == listed.end())
                listed.push_back(quest);
    if (listed.empty())
        return _line("Keine Quests bekannt (NPCs noch nicht geladen?).", TEXT);
    const auto chosen = std::ranges::find(listed, _chosen[QUESTS], &QuestDefinition::id);
    const QuestDefinition* shown = chosen == listed.end() ? listed.front() : *chosen;
    _chosen[QUESTS] = shown->id;
    for (const QuestDefinition* quest : listed) {
        const auto& [mark, color] = _mark_of(*quest);
        _add_entry(quest->id, format("%s  %s", mark, quest->title), color);
    }
    _line(shown->title, TITLE, 26);
    const std::string state = QuestProgress::STATES[static_cast<int>(_quests.raw_state_of(shown->id))];
    _line(format("ID: %s  |  Von %s  |  Stand: %s", shown->id, _quests.npc_name(shown->npc),
              state.empty() ? "nicht angenommen" : state),
        DIM, 17);
    const std::vector<std::string> blockers = _blockers(*shown);
    for (const std::string& text : blockers) {
        Row& row = _details->add<Row>(8).font(18 * _scale);
        row.add<Label>("x").color(LOCK);
        row.add<Label>(text).color(WARNING).wrap().grow();
    }
    if (blockers.empty())
        _line(state.empty() ? "Keine Sperre: annehmbar" : "Keine Sperre.", DONE);
    const auto list = [this](const char* caption, const std::vector<std::string>& quests) {
        std::vector<std::string> texts;
        for (const std::string& id : quests)
            texts.push_back(format("%s [%s]", id, state_name(_quests, id)));
        if (!texts.empty())
            _line(caption + joined(texts, ", "), DIM);
    };
    list("Voraussetzung (eine reicht): ", shown->needs_one);
    list("Voraussetzung (alle): ", shown->needs_all);
    _line(format("Mindestlevel: %d", shown->least_level), DIM);
    _show_items(*shown, _quests.raw_state_of(shown->id));
}

std::pair<const char*, Color> QuestLog::_mark_of(const QuestDefinition& quest) const
{
    switch (_quests.raw_state_of(quest.id)) {
    case QuestState::DONE: return {"+", DONE};
    case QuestState::ACTIVE: return {">", TITLE};
    case QuestState::READY: return {"*", TITLE};
    default: return _blockers(quest).empty() ? std::pair{"!", TEXT} : std::pair{"x", LOCK};
    }
}

std::vector<std::string> QuestLog::_blockers(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = _quests.first(LOCAL_PLAYER);
    const auto is_open = [this](const std::string& id) { return _quests.raw_state_of(id) != QuestState::DONE; };
    const auto& one = quest.needs_one;
    std::vector<std::string> texts;
    if (!one.empty() && std::all_of(one.begin(), one.end(), is_open))
        texts.push_back("fehlt (eine davon): " + joined(one, ", "));
    for (const std::string& id : quest.needs_all)
        if (is_open(id))
            texts.push_back("fehlt: " + id);
    if (player && player->state.level < quest.least_level)
        texts.push_back(format("Level %d nötig (du: %d)", quest.least_level, player->state.level));
    return texts;
}

// --- Memories -----------------------------------------------------------------------------------

void QuestLog::_show_memories()
{
    struct Memory {
        std::string key;
        Record record;
        std::int64_t when() const { return record["t"].long_whole(); }
    };
    std::vector<Memory> memories;
    for (const auto& [key, value] : _quests.memories.own)
        memories.push_back({key, value.record()});
    if (memories.empty()) {
        _line("Noch keine Erinnerungen.", TEXT, 20);
        return _line("Abgeschlossene Quests und besondere Erlebnisse werden hier festgehalten, auf jeder Karte.", DIM);
    }
    std::stable_sort(
        memories.begin(), memories.end(), [](const Memory& a, const Memory& b) { return a.when() > b.when(); });
    const auto chosen = std::find_if(
        memories.begin(), memories.end(), [this](const Memory& memory) { return memory.key == _chosen[MEMORIES]; });
    const Memory& shown = chosen == memories.end() ? memories.front() : *chosen;
    _chosen[MEMORIES] = shown.key;
    for (const Memory& memory : memories) {
        const bool is_achievement = memory.record.text("art") == "erfolg";
        const std::string title = memory.record.text("titel", memory.key);
        _add_entry(memory.key, is_achievement ? "★ " + title : title, is_achievement ? TITLE : TEXT);
    }

    const Record& r = shown.record;
    const Moment day = utc_moment(static_cast<double>(shown.when()));
    const std::string date = shown.when() > 0 ? format("%02d.%02d.%04d", day.day, day.month, day.year) : "früher";
    _line(r.text("titel", shown.key), TITLE, 26);
    _line(format("%s  ·  %s%s", r.text("ort"), date, r.whole("n") > 1 ? format("  ·  %d-mal", r.whole("n")) : ""), DIM);
    const std::string text = r.text("text");
    _line(!text.empty() ? text : r.text("art") == "erfolg" ? "Erfolg" : "Quest abgeschlossen.", TEXT, 19);
}

bool QuestLog::key(const Key& key)
{
    if (key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    closed();
    return true;
}
