#pragma once

#include "gui/layer.h"

#include <vector>

class Label;

// What the game has to say to its player, above everything else that is open. Several notices in a moment wait for each
// other until each could be read.
class TopNotice : public Layer {
public:
    TopNotice();

    // No seconds: until something else is said. An empty text takes away what is there and what waits.
    void show(const std::string& text, double seconds);
    // At once, whatever else is being said.
    void show_answer(const std::string& text, double seconds);
    // A count that goes on takes the place of what it said before.
    void show_count(const std::string& text, double seconds);
    void withdraw(const std::string& text); // shown or waiting
    // At the window's edge and on darker ground while something else is open below. There is room for one line: longer
    // news wait.
    void over_windows(bool on);
    void below_buttons(bool on); // those of touch controls
    void beside_quests(bool on); // their list at the right edge

private:
    struct Notice {
        std::string text;
        double seconds = 0;
        enum Kind { NEWS, ANSWER, COUNT } kind = NEWS;
    };
    void frame(double seconds) override;
    void _say(Notice notice);
    void _show(Notice notice);
    void _write();
    void _place();
    double _width_of(const std::string& text) const;
    bool _has_room(const Notice& notice) const;
    void _put_back(); // what is shown, unless it could be read

    Label* _label = nullptr;
    Notice _shown;
    double _shown_for = 0;
    bool _is_over_windows = false, _is_below_buttons = false, _is_beside_quests = false;
    std::vector<Notice> _waiting;
};
