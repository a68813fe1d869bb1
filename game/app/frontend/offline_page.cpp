#include "game/app/frontend/offline_page.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "game/app/frontend/faction_items.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/play/player/player_health.h"
#include "gui/gui.h"

#include <algorithm>

OfflinePage::OfflinePage(MainMenu& menu) : MenuPage(menu)
{
    if (menu.is_touch()) {
        Tabs& tabs = add<Tabs>();
        _add_player_section(tabs.page<Form>("Spieler"));
        _add_host_section(tabs.page<Form>("Hosten"));
        _add_join_section(tabs.page<Form>("Beitreten"));
    } else {
        title("Offline");
        _add_player_section(*this);
        add<Rule>();
        _add_host_section(*this);
        add<Rule>();
        _add_join_section(*this);
    }
    Row& row = buttons();
    row.add<Button>("Hosten / Allein spielen").look(Theme::PRIMARY).on_press([this] { _start(true); });
    row.add<Button>("Beitreten").on_press([this] { _start(false); });
    row.add<Button>("Zurück").on_press([this] { leave_to("login"); });
}

void OfflinePage::_add_player_section(Form& form)
{
    _name = &form.row("Name").add<TextField>().placeholder("Spielername").longest(20);
    std::vector<std::string> names{"Soldat", "Voxel (generiert)"};
    _figures = {NetConfig::FIGURE_SOLDIER, NetConfig::FIGURE_VOXEL};
    for (const std::string& path : NetConfig::custom_figures()) {
        names.push_back("Eigene: " + base_name(path));
        _figures.push_back(path);
    }
    form.row("Figur").add(_figure, names).grow();
    form.row("Uniform").add(_uniform, uniform_names()).grow();
    std::vector<DropDown::Item> teams = faction_items("%s (%s)");
    teams.insert(teams.begin(), {"Automatisch (kleinstes Team)"});
    form.row("Team").add(_team).grow().items(std::move(teams));
    form.add(_radar, "Radar beim Start anzeigen (im Spiel: X)");
}

void OfflinePage::_add_host_section(Form& form)
{
    form.heading(format("Selbst hosten (bis %d Spieler)", NetConfig::MAX_PLAYERS));
    form.add(_friendly_fire, "Friendly Fire (eigenes Team; andere Teams trifft man immer)").wrap();
    form.row("Tod")
        .add(_death,
            std::vector<std::string>{format("Respawn nach %d s", int(PlayerHealth::RESPAWN_DELAY)), "Nur Wiederbeleben",
                "Wiederbeleben oder Respawn"})
        .grow();
    form.row("Runde").add(_minutes, 1, 180, 20, " min");
    form.row("Port").add(_host_port, 1024, 65535, NetConfig::DEFAULT_PORT);
}

void OfflinePage::_add_join_section(Form& form)
{
    form.heading("Lokalem Spiel beitreten (Heimnetz)");
    _address = &form.row("Server").add<TextField>().placeholder("IP des Hosts, z.B. 192.168.178.20");
    form.row("Port").add(_join_port, 1024, 65535, NetConfig::DEFAULT_PORT);
}

void OfflinePage::show_settings(const MenuSettings& s)
{
    const auto within = [](int index, int count) { return index >= 0 && index < count ? index : 0; };
    _name->text(s.name);
    const auto figure = std::find(_figures.begin(), _figures.end(), s.figure);
    _figure->select(figure == _figures.end() ? 0 : int(figure - _figures.begin()));
    _uniform->select(within(s.uniform, 3));
    _team->select(within(s.team + 1, 5));
    _radar->checked(s.show_radar);
    _friendly_fire->checked(s.friendly_fire);
    _death->select(within(s.death_mode, 3));
    _minutes->value(int(s.round_minutes));
    _host_port->value(s.host_port);
    _address->text(s.address);
    _join_port->value(s.port);
    session(*this).show_radar = s.show_radar;
}

void OfflinePage::collect(MenuSettings& s) const
{
    s.name = trimmed(_name->text());
    if (s.name.empty())
        s.name = "Spieler";
    s.figure = _figures[std::size_t(std::max(_figure->selected(), 0))];
    s.uniform = _uniform->selected();
    s.team = _team->selected() - 1;
    s.show_radar = _radar->is_checked();
    s.friendly_fire = _friendly_fire->is_checked();
    s.death_mode = _death->selected();
    s.round_minutes = _minutes->value();
    s.host_port = _host_port->value();
    s.address = trimmed(_address->text());
    s.port = _join_port->value();
}

void OfflinePage::_start(bool hosts)
{
    if (!NetConfig::SELF_HOST_ENABLED)
        return;
    MenuSettings settings;
    collect(settings);
    if (!hosts && settings.address.empty())
        return menu.set_status("Bitte die IP-Adresse des Hosts eingeben.");
    session(*this).show_radar = settings.show_radar;
    menu.save_settings();
    (hosts ? menu.host_requested : menu.join_requested)(settings);
}
