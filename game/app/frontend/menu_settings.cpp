#include "game/app/frontend/menu_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "files/setting_rows.h"

static constexpr const char* FILE_NAME = "menu.cfg";

static const SettingRows<MenuSettings> ROWS = {
    {"name", &MenuSettings::name},
    {"figure", &MenuSettings::figure},
    {"uniform", &MenuSettings::uniform},
    {"address", &MenuSettings::address},
    {"port", &MenuSettings::port},
    {"friendly_fire", &MenuSettings::friendly_fire},
    {"death_mode", &MenuSettings::death_mode},
    {"show_radar", &MenuSettings::show_radar},
    {"team", &MenuSettings::team},
    {"round_minutes", &MenuSettings::round_minutes},
    {"host_port", &MenuSettings::host_port},
    {"realm", &MenuSettings::realm},
    {"user", &MenuSettings::user},
    {"remember", &MenuSettings::remember},
};

MenuSettings MenuSettings::load(bool touch)
{
    const IniFile file = read_ini(user_path(FILE_NAME));
    MenuSettings settings;
    settings.remember = touch && file;
    ROWS.read(file.sections.record("menu"), settings);
    return settings;
}

void MenuSettings::save() const { write_ini(user_path(FILE_NAME), {{"menu", ROWS.written(*this)}}); }
