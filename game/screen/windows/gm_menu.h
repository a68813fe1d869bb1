#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class Column;
class DropDown;
class GmCommands;
class PlayerCharacter;

// The window of game masters and testers. It has no power of its own: what it does to the world it asks of the server.
class GmMenu : public Layer {
public:
    GmMenu(PlayerCharacter& player, GmCommands& gm);

    Signal<> closed;
    bool key(const Key& key) override;

private:
    void ready() override;
    Column& _section(const char* title);
    void _add_sky();
    void _add_movement();
    void _add_travel();
    void _add_worlds();
    void _add_quests();
    void _add_items();
    void _add_level();

    PlayerCharacter& _player;
    GmCommands& _gm;
    Column* _list = nullptr;
};
