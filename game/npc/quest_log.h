#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class Column;
class QuestManager;

// What the own player has taken on, with how far it is.
class QuestLog : public Layer {
public:
    explicit QuestLog(QuestManager& quests);

    Signal<> closed;
    bool key(const Key& key) override;

private:
    void _show();

    QuestManager& _quests;
    Column* _list = nullptr;
};
