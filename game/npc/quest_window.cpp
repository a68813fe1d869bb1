#include "game/npc/quest_window.h"

#include "base/text.h"
#include "game/input/touch_settings.h"
#include "game/items/item_catalog.h"
#include "game/npc/quest_manager.h"
#include "game/npc/quest_texts.h"
#include "game/player/player_character.h"
#include "game/ui/themes.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "scene/tree.h"

static constexpr Color OPEN{1, 0.84, 0.1}, DONE{0.55, 0.9, 0.5};

QuestWindow::QuestWindow(QuestManager& quests, QuestNpc& npc) : Layer(12, "QuestWindow"), _quests(quests), _npc(npc)
{
    steered_by_keys();
}

void QuestWindow::ready()
{
    const bool touch = tree().keep<TouchSettings>().active();
    theme(game_theme(touch));
    Panel& panel = add<Panel>(10).width(touch ? 900 : 620).pin(At::CENTRE).shrink_to_fit({0.96, 0.92}, {0, 10});
    Row& head = panel.add<Row>(12);
    head.add<Label>(_npc->definition.name).font(touch ? 34 : 25).bold().color(theme().title).grow();
    head.add<Button>("Schließen").on_press([this] { _quests.close_dialog(); });
    Scroll& scroll = panel.add<Scroll>().height(touch ? 560 : 420);
    _list = &scroll.add<Column>(14);
    _quests.states_changed.connect(*this, [this] { _show(); });
    _show();
}

void QuestWindow::_show()
{
    if (!_npc)
        return;
    _list->remove_children();
    std::vector<std::string> locked;
    int shown = 0;
    for (const QuestDefinition* quest : _quests.quests_at(*_npc)) {
        const QuestState state = _quests.state_of(quest->id);
        if (state != QuestState::NONE ? state != QuestState::DONE : _quests.is_available(*quest)) {
            _add_quest(*_list, *quest);
            ++shown;
        } else if (const std::string hint = _quests.locked_hint(*quest); !hint.empty()) {
            locked.push_back(hint);
        }
    }
    if (!shown)
        _list->add<Label>(_npc->definition.empty_text).wrap();
    if (!locked.empty()) {
        _list->add<Label>("Später").bold().color(theme().heading);
        for (const std::string& hint : locked)
            _list->add<Label>(hint).wrap().color({0.7, 0.72, 0.78});
    }
}

void QuestWindow::_add_quest(Column& list, const QuestDefinition& quest)
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    const QuestState state = _quests.state_of(quest.id);
    const bool is_here = quest.is_turned_in_at(_npc->definition.id), is_ready = state == QuestState::READY;

    Panel& card = list.add<Panel>(8);
    card.add<Label>(quest.title).font(19).bold().color(is_ready ? DONE : OPEN).wrap();
    const std::string& text = is_ready && is_here && !quest.turn_in_text.empty() ? quest.turn_in_text : quest.text;
    if (!text.empty())
        card.add<Label>(text).wrap();
    if (quest.goal != QuestGoal::TALK) {
        const std::string goal = goal_text(quest, items);
        card.add<Label>(state == QuestState::NONE
                    ? format("Aufgabe: %s", goal)
                    : format("%s  (%d/%d)", goal, _quests.count_of(quest.id), quest.count))
            .wrap()
            .color({0.8, 0.82, 0.88});
    }
    if (const std::string reward = reward_text(quest, items, player && player->realm); !reward.empty())
        card.add<Label>(format("Belohnung: %s", reward)).wrap().color({0.8, 0.82, 0.88});
    if (!quest.warning.empty() && state == QuestState::NONE)
        card.add<Label>(quest.warning).wrap().color({1, 0.65, 0.3});

    Row& buttons = card.add<Row>(10);
    const Handle<QuestNpc> npc = _npc;
    if (state == QuestState::NONE) {
        Button& accept = buttons.add<Button>(quest.goal == QuestGoal::TALK ? "In Ordnung" : "Annehmen");
        accept.look(Theme::PRIMARY).on_press([this, &quest] { _quests.accept(*_npc, quest); });
        accept.grab_focus();
        return;
    }
    if (is_ready && is_here)
        buttons.add<Button>("Abgeben").look(Theme::PRIMARY).on_press([this, &quest] { _quests.turn_in(*_npc, quest); });
    else if (is_ready)
        buttons.add<Label>(format("Abgeben bei %s", _quests.npc_name(quest.turn_in_npcs.front()))).color(DONE).grow();
    buttons.add<Button>("Abbrechen").on_press([this, &quest] { _quests.abandon(quest); });
}

bool QuestWindow::key(const Key& key)
{
    if (key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    _quests.close_dialog();
    return true;
}
