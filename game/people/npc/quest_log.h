#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

#include <string>
#include <utility>
#include <vector>

class Column;
class QuestManager;
class Rule;
class Scroll;
struct QuestDefinition;
enum class QuestState;

// The quest book: what the own player has taken on and finished here, and what its character remembers of all maps.
class QuestLog : public Layer {
public:
    explicit QuestLog(QuestManager& quests);

    Signal<> closed;
    bool key(const Key& key) override;

private:
    void frame(double) override;
    void _show();
    void _show_quests();
    void _show_memories();
    void _show_everything();
    std::pair<const char*, Color> _mark_of(const QuestDefinition& quest) const;
    std::vector<std::string> _blockers(const QuestDefinition& quest) const; // what keeps it from being taken
    void _show_quest(const QuestDefinition& quest);
    void _show_steps(const QuestDefinition& quest);
    void _show_items(const QuestDefinition& quest, QuestState state);
    void _add_entry(const std::string& id, const std::string& text, Color color);
    void _line(const std::string& text, Color color, double size = 18);
    void _add_item(const std::string& item, const std::string& text, Color color);
    void _abandon();

    QuestManager& _quests;
    double _scale;
    bool _shows_everything = false; // for those who write quests
    enum Page { QUESTS, MEMORIES } _page = QUESTS;
    std::string _chosen[2]; // by page: a quest's or a memory's key
    Column* _list = nullptr;
    Scroll* _details = nullptr;
    Rule* _between = nullptr;
};
