#include "game/app/frontend/menu_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "game/core/match_rules.h"
#include "game/core/net_config.h"

static constexpr const char* FILE_NAME = "menu.cfg";

MenuSettings MenuSettings::load(bool touch)
{
    const IniFile file = read_ini(user_path(FILE_NAME));
    const Record menu = file.sections.record("menu");
    MenuSettings s;
    s.name = menu.text("name");
    s.figure = menu.text("figure", NetConfig::FIGURE_SOLDIER);
    s.uniform = menu.whole("uniform");
    s.address = menu.text("address");
    s.port = menu.whole("port", NetConfig::DEFAULT_PORT);
    s.friendly_fire = menu.flag("friendly_fire");
    s.death_mode = menu.whole("death_mode", static_cast<int>(DeathMode::BOTH));
    s.show_radar = menu.flag("show_radar");
    s.team = menu.whole("team", -1);
    s.round_minutes = menu.number("round_minutes", 20);
    s.host_port = menu.whole("host_port", NetConfig::DEFAULT_PORT);
    s.realm = menu.whole("realm");
    s.user = menu.text("user");
    s.remember = menu.flag("remember", touch && file);
    return s;
}

void MenuSettings::save() const
{
    write_ini(user_path(FILE_NAME),
        {{"menu",
            Record{{"name", name.empty() ? "Spieler" : name}, {"figure", figure}, {"uniform", uniform},
                {"address", address}, {"port", port}, {"friendly_fire", friendly_fire}, {"death_mode", death_mode},
                {"show_radar", show_radar}, {"team", team}, {"round_minutes", round_minutes}, {"host_port", host_port},
                {"realm", realm}, {"user", user}, {"remember", remember}}}});
}
