#pragma once

#include "gui/layer.h"

class Column;
class QuestManager;
class QuestNpc;
struct QuestDefinition;

// Talking to somebody: what they offer, what is under way, what is done.
class QuestWindow : public Layer {
public:
    QuestWindow(QuestManager& quests, QuestNpc& npc);
    QuestNpc* npc() const { return _npc.get(); }

private:
    void ready() override;
    bool key(const Key& key) override;
    void _show();
    void _add_quest(Column& list, const QuestDefinition& quest);

    QuestManager& _quests;
    Handle<QuestNpc> _npc;
    Column* _list = nullptr;
};
