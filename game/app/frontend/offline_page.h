#pragma once

#include "game/app/frontend/menu_page.h"
#include "game/app/frontend/menu_settings.h"

class CheckBox;
class DropDown;
class NumberField;

// A game without a realm: alone, hosted for the home network, or joined there.
class OfflinePage : public MenuPage {
public:
    explicit OfflinePage(MainMenu& menu);

    void show_settings(const MenuSettings& settings);
    void collect(MenuSettings& settings) const;

private:
    void _add_player_section(Form& form);
    void _add_host_section(Form& form);
    void _add_join_section(Form& form);
    void _start(bool hosts);

    std::vector<std::string> _figures; // of the list's entries
    TextField *_name = nullptr, *_address = nullptr;
    DropDown *_figure = nullptr, *_uniform = nullptr, *_team = nullptr, *_death = nullptr;
    CheckBox *_radar = nullptr, *_friendly_fire = nullptr;
    NumberField *_minutes = nullptr, *_host_port = nullptr, *_join_port = nullptr;
};
