#pragma once

#include "game/app/start/driver.h"

// Goes from the home map to another one and comes home again:
// --dungeon-test, --zeitreise-test (with --home-pos=x,z, --zorize-dungeon, --zorize-zedivavezid or --zorize-quest) and
// --dungeon-return-test.
class TravelDriver : public Driver {
public:
    explicit TravelDriver(PlayerCharacter& player) : Driver("Reisetest", player) {}

private:
    void ready() override;
    void step(double seconds) override;
    Task<> _enter_dungeon();
    Task<> _leave_home();
    Task<> _go_home();
    Task<> _look_round_at_home();
};
