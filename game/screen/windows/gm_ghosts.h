#pragma once

#include "base/value.h"
#include "gui/containers.h"

class CheckBox;
class GmCommands;
class Label;

// Makes, steers and removes the server's bots.
class GmGhosts : public Kind<GmGhosts, Column> {
public:
    GmGhosts(int own_team, GmCommands& gm) : _own_team(own_team), _gm(gm) {}

private:
    void ready() override;
    void _show(const Array& ghosts);

    const int _own_team;
    GmCommands& _gm;
    CheckBox* _hats = nullptr;
    Label* _count = nullptr;
    Column* _list = nullptr;
    Array _shown;
};
