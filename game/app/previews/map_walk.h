#pragma once

#include "game/app/previews/walker.h"
#include "game/core/game_world.h"

// A map without a game on it, for somebody who walks and flies through. --people puts those there who have quests, and
// guards; --open opens the dungeon's last gates; --hour=21.5 stops the clock.
class MapWalk : public GameWorld {
protected:
    // No map: the one that --map= names.
    MapWalk(const char* map, const Walker::Manner& manner) : _map(map), _manner(manner) {}

    Walker& walker() { return *_walker; }
    void add_minimap();             // the whole of it, with a dot for the walker
    void add_spawn_keys(int first); // four keys in a row: red, blue, green, yellow

    void enter_world() override;
    virtual void begin() = 0; // the map stands

private:
    bool starts_session() const override { return false; }
    void ready() override;
    void _settle();

    const char* const _map;
    const Walker::Manner _manner;
    Walker* _walker = nullptr;
};
