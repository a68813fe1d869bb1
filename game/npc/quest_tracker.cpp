#include "game/npc/quest_tracker.h"

#include "base/text.h"
#include "game/items/item_catalog.h"
#include "game/npc/quest_manager.h"
#include "game/npc/quest_texts.h"
#include "gui/gui.h"

QuestTracker::QuestTracker(QuestManager& quests) : Layer(2, "QuestTracker"), _quests(quests) {}

void QuestTracker::ready()
{
    _list = &add<Column>(3).width(330).pin(At::RIGHT, -24, -60);
    _list->font(16).outline(4, BLACK.alpha(0.85));
    _quests.states_changed.connect(*this, [this] { _show(); });
}

void QuestTracker::_show()
{
    constexpr std::size_t MOST = 6;
    const ItemCatalog& items = ItemCatalog::of(*this);
    _list->remove_children();
    std::vector<const QuestDefinition*> running = _quests.running();
    running.resize(std::min(running.size(), MOST));
    for (const QuestDefinition* quest : running) {
        const bool is_ready = _quests.state_of(quest->id) == QuestState::READY;
        _list->add<Label>(quest->title).bold().color({1, 0.84, 0.1}).wrap().across(Align::END);
        _list
            ->add<Label>(is_ready
                    ? format("Abgeben bei %s", _quests.npc_name(quest->turn_in_npcs.front()))
                    : format("%s: %d/%d", goal_short(*quest, items), _quests.count_of(quest->id), quest->count))
            .color(is_ready ? Color{0.55, 0.9, 0.5} : WHITE)
            .wrap()
            .across(Align::END);
    }
}
