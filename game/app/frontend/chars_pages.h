#pragma once

#include "base/value.h"
#include "game/app/frontend/menu_page.h"
#include "gui/button.h"

class Dialog;
class DropDown;
class Scroll;

// The characters of the account: play one, change it, delete it.
class CharsPage : public MenuPage {
public:
    explicit CharsPage(MainMenu& menu);

    void account(const std::string& name);
    void update(const Array& characters);
    bool is_empty() const { return _characters.empty(); }
    void apply_rules() override;
    void shown() override { start_at(*_play_button); } // Enter plays

private:
    class Entry;
    const Record* _selected_char() const;
    void _select(const std::string& id);
    void _render();
    void _play();
    void _play_battleground();
    void _ask_delete();
    void _edit();
    void _confirm_edit(int faction, int uniform, int figure);
    void _send_update(int faction, int uniform, const std::string& sex);

    std::vector<Record> _characters;
    std::string _selected; // id
    Label* _account = nullptr;
    Scroll* _list = nullptr;
    Button *_play_button = nullptr, *_battleground_button = nullptr, *_new_button = nullptr, *_edit_button = nullptr,
           *_delete_button = nullptr;
};

class CreatePage : public MenuPage {
public:
    explicit CreatePage(MainMenu& menu);
    void shown() override;

private:
    void _create();
    TextField* _name = nullptr;
    DropDown *_figure = nullptr, *_faction = nullptr;
};
