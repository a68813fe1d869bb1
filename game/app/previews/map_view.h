#pragma once

#include "game/core/game_world.h"

class Camera;

// A map without a game on it, seen from a place: --map=Dungeon --at=0,2,0 --look=10,2,5. In the dungeon --arc=250
// stands in the corridor and looks along it. --people puts those there who have quests, and guards. --hour=21.5 stops
// the clock.
class MapView : public GameWorld {
private:
    bool starts_session() const override { return false; }
    void enter_world() override;
    void ready() override;
    void frame(double seconds) override;

    Handle<Camera> _camera;
};
