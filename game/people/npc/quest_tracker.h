#pragma once

#include "gui/layer.h"

#include <map>
#include <string>

class Column;
class QuestManager;

// What the player has to do, at the edge of the screen.
class QuestTracker : public Layer {
public:
    explicit QuestTracker(QuestManager& quests);

private:
    void ready() override;
    void frame(double seconds) override;
    void _show();

    QuestManager& _quests;
    Column* _list = nullptr;
    double _shown_height = 0; // of the window it was made for
    bool _shown_touch = false;
    struct Progress {
        std::string text;
        int since = 0; // the change that brought it
    };
    std::map<std::string, Progress> _progress; // by quest
    int _changes = 0;
};
