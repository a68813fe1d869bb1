#include "game/people/npc/quest_window.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/input/actions.h"
#include "game/core/input/touch_settings.h"
#include "game/core/sound/sound.h"
#include "game/core/themes.h"
#include "game/looks/figures/npc_voice.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_rewards.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "gui/gui.h"
#include "gui/screen.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>

// Who still holds the key that opened the window must not answer unread.
static constexpr double KEY_PAUSE = 0.4;

QuestWindow::QuestWindow(QuestManager& quests, QuestNpc& npc) : Layer(15, "QuestWindow"), _quests(quests), _npc(npc)
{
    steered_by_keys();
}

void QuestWindow::ready()
{
    const bool touch = tree().keep<TouchSettings>().active();
    _scale = touch ? 1.35 : 1;
    theme(quest_theme(touch));
    Panel& panel = add<Panel>(12).width(width(touch)).pin(At::CENTRE).shrink_to_fit({0.96, 0.92}, {0, 10});
    panel.add<Label>(_npc->definition.name).font(20 * _scale).color(QuestColors::DIM);
    _list = &panel.add<Column>(12);
    _buttons = &panel.add<Row>(10).pack(Align::END);
    if (const auto relevant = _quests.relevant_at(*_npc); relevant.size() == 1)
        _chosen = relevant.front()->id;
    _quests.states_changed.connect(*this, [this] { _show(); });
    _opened_at = tree().seconds();
    _show();
}

void QuestWindow::_show()
{
    if (!_npc)
        return;
    _primary = nullptr;
    _list->remove_children();
    _buttons->remove_children();
    const std::vector<const QuestDefinition*> relevant = _quests.relevant_at(*_npc);
    const QuestDefinition* quest = _quests.quest(_chosen);
    if (quest)
        _show_quest(*quest, relevant.size() > 1);
    else
        _show_list(relevant);
}

Label& QuestWindow::_line(const std::string& text, double size)
{
    return _list->add<Label>(text).font(size * _scale).color(QuestColors::TEXT).wrap();
}

Button& QuestWindow::_add_button(const char* text, Function<void()> action)
{
    return _buttons->add<Button>(text)
        .font(20 * _scale)
        .size(150 * _scale, 44 * _scale)
        .silent() // what it does is heard, also by the key
        .on_press(std::move(action));
}

Button& QuestWindow::_add_close(const char* text)
{
    return _add_button(text, [this] { _quests.close_dialog(); });
}

void QuestWindow::_answers_key(Button& button)
{
    _primary = &button.look(Theme::PRIMARY);
    button.text(button.text() + "  [E]");
}

void QuestWindow::_choose(const std::string& quest)
{
    play(*this, "ui_click");
    _chosen = quest;
    _thanked.clear();
    _news.clear();
    _show();
    _lead_keys();
}

// To the answer that is meant most, never to the one that gives a quest up.
void QuestWindow::_lead_keys()
{
    if (!screen()->shows_focus())
        return;
    Control* next = _primary ? _primary : _list->find<Button>();
    (next ? next : _buttons->controls().back())->grab_focus();
}

// --- All that is to be had here -----------------------------------------------------------------

void QuestWindow::_add_locked(double size)
{
    for (const QuestDefinition& quest : _npc->definition.quests)
        if (const std::string hint = _quests.locked_hint(quest); !hint.empty()) {
            Row& row = _list->add<Row>(8);
            row.add<Label>("x").font(size * _scale).color(QuestColors::LOCK);
            row.add<Label>(hint).font(size * _scale).color(QuestColors::DIM).wrap().grow();
        }
}

void QuestWindow::_show_list(const std::vector<const QuestDefinition*>& relevant)
{
    if (relevant.empty()) {
        const std::vector<QuestDefinition>& own = _npc->definition.quests;
        const bool has_later = std::any_of(own.begin(), own.end(),
            [this](const QuestDefinition& quest) { return !_quests.locked_hint(quest).empty(); });
        const bool is_silent = _npc->definition.empty_text == NpcDefinition::DEFAULT_EMPTY_TEXT;
        _line(is_silent && has_later ? "Ich habe noch nichts für dich, aber später:" : _npc->definition.empty_text);
        _add_locked(20);
        _add_close();
        return;
    }
    if (!_news.empty())
        _line(_news, 19).color(QuestColors::DONE);
    _line("Was kann ich für dich tun?");
    for (const QuestDefinition* quest : relevant) {
        const QuestState state = _quests.state_of(quest->id);
        const bool is_taken = state == QuestState::ACTIVE || state == QuestState::READY || _accepted.count(quest->id);
        const char* mark = state == QuestState::DONE ? "+" : is_taken ? "?" : "!";
        _list->add<Button>(format("%s  %s", mark, quest->title))
            .font(20 * _scale)
            .across(Align::START)
            .silent()
            .on_press([this, id = quest->id] { _choose(id); });
    }
    _add_locked(18);
    _add_close();
}

// --- One quest ----------------------------------------------------------------------------------

std::string QuestWindow::_reward_of(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    return reward_text(quest, *this, player && player->realm, _is_again(quest));
}

bool QuestWindow::_is_again(const QuestDefinition& quest) const
{
    return _quests.times_done(quest.id) > (_quests.state_of(quest.id) == QuestState::DONE);
}

void QuestWindow::_warn_of_full_bag(const QuestDefinition& quest)
{
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    if (!player)
        return;
    std::vector<std::string> lost;
    for (const auto& token : reward_without_room(*player, quest, _is_again(quest) ? quest.later_items : 100))
        lost.push_back(things_text(ItemCatalog::of(*this), token.item, token.amount));
    if (!lost.empty())
        _line(format("Deine Tasche ist voll. Mach erst Platz, sonst geht verloren: %s", joined(lost, ", ")), 19)
            .color(QuestColors::WARNING);
}

void QuestWindow::_add_reward(const QuestDefinition& quest, const char* words)
{
    if (const std::string text = _reward_of(quest); !text.empty())
        _line(format("%s: %s", words, text), 19).color(QuestColors::DONE);
}

void QuestWindow::_show_offer(const QuestDefinition& quest)
{
    if (_npc->definition.is_hidden && !quest.discovery.empty())
        _line(quest.discovery, 22).color(QuestColors::DONE);
    if (!quest.text.empty())
        _line(quest.text);
    _line("Ziel: " + goal_text(quest, ItemCatalog::of(*this)), 19);
    if (!quest.warning.empty())
        _line(quest.warning, 19).color(QuestColors::WARNING);
}

void QuestWindow::_show_quest(const QuestDefinition& quest, bool has_others)
{
    const bool is_here = quest.is_turned_in_at(_npc->definition.id);
    _line(quest.title, 28).bold().color(QuestColors::TITLE);
    const QuestState state = _quests.state_of(quest.id);
    if (state == QuestState::DONE && quest.is_done_by_talking() && quest.repeat == QuestRepeat::ALWAYS)
        _thanked = quest.id;
    switch (state == QuestState::NONE && quest.id == _thanked ? QuestState::DONE : state) {
    case QuestState::DONE:
        _line(quest.turn_in_text.empty() ? "Danke!" : quest.turn_in_text);
        _add_reward(quest, "Belohnung erhalten");
        if (const int wait = _quests.wait_seconds(quest.id); wait >= 0)
            _line("Wieder verfügbar in " + wait_text(wait), 19).color(QuestColors::TITLE);
        if (has_others)
            _add_button("Zurück", [this] { _choose(""); });
        _add_close();
        return;
    case QuestState::READY:
        if (!is_here) {
            _line(format("Du hast alles beisammen. Gib die Quest bei %s ab.", _quests.turn_in_names(quest)));
            _add_close();
            return;
        }
        _line(quest.turn_in_text.empty() ? "Du hast es geschafft!" : quest.turn_in_text);
        _add_reward(quest, "Belohnung");
        _warn_of_full_bag(quest);
        _answers_key(_add_button(quest.lights_out > 0 ? "Kerze herausdrehen" : "Abschließen",
            [this, &quest] { _quests.turn_in(*_npc, quest); }));
        _add_close("Später");
        return;
    case QuestState::ACTIVE:
        _show_offer(quest);
        _line(progress_text(_quests, quest)).color(QuestColors::TITLE);
        _add_reward(quest, "Belohnung");
        if (!is_here)
            _line("Abgabe bei: " + _quests.turn_in_names(quest), 19).color(QuestColors::DIM);
        _add_button("Quest abbrechen", [this, &quest] {
            play(*this, "ui_click");
            _quests.abandon(quest);
            _quests.close_dialog();
        });
        _add_close();
        return;
    case QuestState::NONE: break;
    }
    _show_offer(quest);
    _add_reward(quest, "Belohnung");
    if (quest.is_done_by_talking())
        _warn_of_full_bag(quest);
    const auto accept = [this, &quest, has_others] { _accept(quest, has_others && quest.map.empty()); };
    const bool is_talk = quest.is_done_by_talking();
    Button& button = _add_button(!is_talk ? "Annehmen" : quest.map.empty() ? "Danke!" : "Reise antreten", accept);
    if (!is_talk || quest.map.empty()) // nobody is to travel by a key pressed too long
        _answers_key(button);
    _add_close(is_talk ? "Später" : "Ablehnen");
}

void QuestWindow::_accept(const QuestDefinition& quest, bool has_others)
{
    play(*this, "ui_click");
    _quests.accept(*_npc, quest);
    NpcVoice::of(*this).play(*_npc, _npc->definition.id, _npc->definition.section, NpcVoice::FAREWELL);
    const bool is_done = quest.is_done_by_talking();
    if (quest.lights_out > 0 || (is_done && !has_others))
        return; // the answer brings what is next
    if (!has_others)
        return _quests.close_dialog();
    const std::string reward = _reward_of(quest);
    _chosen.clear();
    _accepted.insert(quest.id);
    _news = !is_done     ? "Angenommen: " + quest.title
        : reward.empty() ? "Erledigt: " + quest.title
                         : format("Erledigt: %s  –  Belohnung: %s", quest.title, reward);
    _show();
    _lead_keys();
}

bool QuestWindow::key(const Key& key)
{
    if (key.code == Keys::ESCAPE || key.code == Keys::BACK) {
        _quests.close_dialog();
        return true;
    }
    const std::vector<Binding>& keys = tree().keep<Input>().bindings(INTERACT);
    const bool is_meant = std::find(keys.begin(), keys.end(), Binding::key(key.code)) != keys.end()
        || key.code == Keys::ENTER || key.code == Keys::PAD_ENTER;
    if (!is_meant || key.repeat || !_primary || tree().seconds() < _opened_at + KEY_PAUSE)
        return false;
    _primary->pressed();
    return true;
}
