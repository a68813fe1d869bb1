#pragma once

#include "scene/node.h"
#include "scene/task.h"

class MainMenu;
struct MenuSettings;

// Shows the main menu over the world: carries out what it asks for, and tells it what the realm answers. It goes when
// the own player stands in the world.
class MenuHost : public Node {
public:
    MenuHost();

private:
    void ready() override;
    void frame(double seconds) override;
    void _connect_menu();
    void _connect_realm();
    void _host(const MenuSettings& settings);
    Task<> _join(MenuSettings settings);
    Task<> _log_out();
    void _leave(const std::string& message);

    MainMenu& _menu;
};
