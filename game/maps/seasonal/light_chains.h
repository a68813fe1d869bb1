#pragma once

#include "game/looks/effects/bulbs.h"
#include "game/maps/seasonal/light_chain_settings.h"
#include "scene/node3d.h"

class DayCycle;
class XmasTrees;

// The home town in Advent: chains of bulbs from lamp to lamp across the streets and round the tall trees beside them.
class LightChains : public Node3D {
public:
    LightChains();
    ~LightChains() override;

private:
    struct Cells;
    void ready() override;
    void frame(double seconds) override;
    void _look();
    void _build();
    void _add_chains(Cells& cells);
    void _wind_trees(Cells& cells);

    Handle<DayCycle> _day;
    LightChainSettings _settings, _built;
    bool _is_built = false;
    Owned<Cells> _waiting; // to be hung, a few in each picture
    Bulbs _bulbs;
    Node3D* _chains = nullptr;
    XmasTrees* _trees = nullptr;
};
