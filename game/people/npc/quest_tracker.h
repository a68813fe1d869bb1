#pragma once

#include "gui/layer.h"

class Column;
class QuestManager;
struct QuestDefinition;

// What the player has to do, at the edge of the screen.
class QuestTracker : public Layer {
public:
    explicit QuestTracker(QuestManager& quests);

private:
    void ready() override;
    void frame(double seconds) override;
    void _show();
    Column& _add(const QuestDefinition& quest, double scale);

    QuestManager& _quests;
    Column* _list = nullptr;
    double _shown_height = 0; // of the window it was made for
};
