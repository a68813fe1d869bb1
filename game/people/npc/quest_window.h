#pragma once

#include "gui/layer.h"

#include <set>
#include <string>
#include <vector>

class Button;
class Column;
class Label;
class QuestManager;
class QuestNpc;
class Row;
struct QuestDefinition;

// Talking to somebody: what they offer, what is under way, what is done. It decides nothing: it sends the player's
// wishes and shows what the server makes of them.
class QuestWindow : public Layer {
public:
    QuestWindow(QuestManager& quests, QuestNpc& npc);
    QuestNpc* npc() const { return _npc.get(); }

    static double width(bool touch) { return touch ? 837 : 620; } // of its panel, in the middle

private:
    void ready() override;
    bool key(const Key& key) override;

    void _show();
    void _show_list(const std::vector<const QuestDefinition*>& relevant);
    void _show_quest(const QuestDefinition& quest, bool has_others);
    void _show_offer(const QuestDefinition& quest); // and what it is about, of one under way
    void _add_locked(double size);
    Label& _line(const std::string& text, double size = 20);
    std::string _reward_of(const QuestDefinition& quest) const;
    bool _is_again(const QuestDefinition& quest) const;
    void _warn_of_full_bag(const QuestDefinition& quest);
    void _add_reward(const QuestDefinition& quest, const char* words);
    Button& _add_button(const char* text, Function<void()> action);
    Button& _add_close(const char* text = "Schließen");
    void _answers_key(Button& button); // the interact key presses it, too
    void _accept(const QuestDefinition& quest, bool has_others);
    void _lead_keys();
    void _choose(const std::string& quest);

    QuestManager& _quests;
    Handle<QuestNpc> _npc;
    Column* _list = nullptr;
    Row* _buttons = nullptr;
    double _scale = 1;
    std::string _chosen;             // a quest's id, or nothing: the list
    std::string _news;               // of what was just done, above the list
    std::string _thanked;            // for a quest that is to be had again at once, and would look untouched
    std::set<std::string> _accepted; // here, though the server may not have answered yet
    Button* _primary = nullptr;
    double _opened_at = 0;
};
