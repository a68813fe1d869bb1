#include "game/npc/quest_log.h"

#include "base/text.h"
#include "game/input/touch_settings.h"
#include "game/items/item_catalog.h"
#include "game/npc/quest_manager.h"
#include "game/npc/quest_texts.h"
#include "game/ui/themes.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "scene/tree.h"

static constexpr Color DIM{0.8, 0.82, 0.88}, DONE{0.55, 0.9, 0.5};

QuestLog::QuestLog(QuestManager& quests) : Layer(12, "QuestLog"), _quests(quests)
{
    steered_by_keys();
    const bool touch = quests.tree().keep<TouchSettings>().active();
    theme(game_theme(touch));
    Panel& panel = add<Panel>(10).width(620).pin(At::CENTRE).shrink_to_fit({0.96, 0.92});
    Row& head = panel.add<Row>(12);
    head.add<Label>("QUESTBUCH").font(25).bold().color(theme().title).grow();
    head.add<Button>(touch ? "Schließen" : "Schließen  (L)").on_press(closed);
    _list = &panel.add<Scroll>().height(440).add<Column>(14);
    quests.states_changed.connect(*this, &QuestLog::_show);
    _show();
}

void QuestLog::_show()
{
    const ItemCatalog& items = ItemCatalog::of(_quests);
    _list->remove_children();
    const std::vector<const QuestDefinition*> running = _quests.running();
    if (running.empty())
        _list
            ->add<Label>(
                format("Du hast gerade keine Aufgabe. Wer ein gelbes Ausrufezeichen über dem Kopf trägt, hat eine für "
                       "dich; auf der Karte%s siehst du, wo.",
                    _quests.tree().keep<TouchSettings>().active() ? "" : " (M)"))
            .wrap();
    for (const QuestDefinition* quest : running) {
        const bool is_ready = _quests.state_of(quest->id) == QuestState::READY;
        Panel& card = _list->add<Panel>(8);
        card.add<Label>(quest->title).font(19).bold().color(is_ready ? DONE : theme().title).wrap();
        if (!quest->text.empty())
            card.add<Label>(quest->text).wrap();
        if (quest->goal != QuestGoal::TALK)
            card.add<Label>(format("%s  (%d/%d)", goal_text(*quest, items), _quests.count_of(quest->id), quest->count))
                .wrap()
                .color(DIM);
        if (const std::string reward = reward_text(*quest, items, true); !reward.empty())
            card.add<Label>(format("Belohnung: %s", reward)).wrap().color(DIM);
        Row& row = card.add<Row>(10);
        row.add<Label>(is_ready && !quest->turn_in_npcs.empty()
                   ? format("Abgeben bei %s", _quests.npc_name(quest->turn_in_npcs.front()))
                   : "")
            .color(DONE)
            .grow();
        row.add<Button>("Abbrechen").on_press([this, quest] { _quests.abandon(*quest); });
    }
}

bool QuestLog::key(const Key& key)
{
    if (key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    closed();
    return true;
}
