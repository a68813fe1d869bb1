#pragma once

#include "gui/layer.h"

#include <map>

class Column;
class Label;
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
    bool _is_in_the_way() const;
    Column& _add(const QuestDefinition& quest, double scale);
    void _note_beginnings(const std::vector<const QuestDefinition*>& quests);
    void _turn_clocks();

    QuestManager& _quests;
    Column* _list = nullptr;
    double _shown_height = 0; // of the window it was made for

    struct Step {
        int number = -1;
        double ends_at = 0; // 0: it takes as long as it takes
    };
    std::map<std::string, Step> _steps; // by quest, since this machine heard of them
    struct Clock {
        Handle<Label> line;
        std::string text;
        double ends_at;
    };
    std::vector<Clock> _clocks;
};
