#pragma once

#include "base/value.h"
#include "gui/containers.h"
#include "scene/signal.h"

#include <string>
#include <utility>
#include <vector>

class Button;
class DropDown;
class Label;
class Scroll;
class TextField;

// Edits one look beside a figure that wears it. Where the caller has ready-made figures, one of them can be chosen
// instead. It never closes itself: the caller hears what was decided.
class CharWindow : public Panel {
public:
    struct FigureGroup {
        std::string title;
        std::vector<std::pair<std::string, std::string>> figures; // value and label
    };
    CharWindow();

    // Once, before or after it is seen.
    void setup(const std::string& look_text, bool locked = false, const std::string& figure = "",
        std::vector<FigureGroup> groups = {});
    std::string current_text() const; // empty while a ready-made figure is chosen

    Signal<std::string, std::string> confirmed; // the look's text and the ready-made figure
    Signal<> canceled;

    // As the user would do it.
    void _on_sex(const std::string& sex);
    bool pick(std::string_view slot, int entry); // of that list; false: there is no such list or entry

private:
    class Stage;
    class Preview;
    struct SlotList {
        const char* slot;
        DropDown* list;
        int offset; // entries before the first item
    };

    void _build_view(Control& row);
    void _build_options(Control& row);
    void _build_figures(Control& row);
    void _fill_figures();
    void _set_mode(bool figure_mode);
    void _choose_figure(const std::string& value);
    void _equip(const char* slot, int item);
    void _rebuild_figure();
    void _show_preview();
    void _refresh_slots();

    bool _sex_locked = false, _figure_mode = false;
    std::vector<FigureGroup> _figure_groups;
    std::string _figure_value;
    Record _look;

    Stage& _stage;
    Control *_options = nullptr, *_sexes = nullptr, *_figure_panel = nullptr;
    Button *_look_button = nullptr, *_figure_button = nullptr, *_woman = nullptr, *_man = nullptr;
    Scroll* _figure_list = nullptr;
    TextField* _figure_search = nullptr;
    DropDown* _size_list = nullptr;
    std::vector<SlotList> _slot_lists;
    Label* _status = nullptr;
};
