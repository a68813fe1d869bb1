#pragma once

#include "game/core/match_rules.h"
#include "game/core/net_config.h"

#include <string>

// What the main menu remembers, in "menu.cfg". Never a password.
struct MenuSettings {
    // A game without a realm
    std::string name, figure = NetConfig::FIGURE_SOLDIER, address;
    int uniform = 0;
    int port = NetConfig::DEFAULT_PORT, host_port = NetConfig::DEFAULT_PORT;
    bool friendly_fire = false;
    int death_mode = static_cast<int>(DeathMode::BOTH);
    bool show_radar = false;
    int team = -1;
    double round_minutes = 20;

    // The login page
    int realm = 0;
    std::string user;
    bool remember = false;

    // Without a file everything keeps its first value; touch devices remember logins once there is one.
    static MenuSettings load(bool touch);
    void save() const;
};
