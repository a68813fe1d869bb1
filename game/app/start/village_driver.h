#pragma once

#include "game/app/start/driver.h"

#include <vector>

class DayCycle;

// The village of 1862: --zr-sling-test, --zr-scheibe-test, --zr-viv-test, --zr-tafel-test, --zr-exit-test, --zr-fest;
// --zr-shot=FILE with --zr-wait=20 and --zr-serie=8 takes pictures of it and ends.
class VillageDriver : public Driver {
public:
    explicit VillageDriver(PlayerCharacter& player) : Driver("Dorftest", player) {}

private:
    void ready() override;
    Task<> _try_sling();
    Task<> _shoot_at_target();
    Task<> _visit();
    Task<> _read_sign();
    Task<> _leave();
    Task<> _take_pictures();

    Task<> _take_sling();
    void _look(double yaw, double pitch);
    void _shoot();
    void _tell_quests() const;
    void _tell_people() const;
    void _show_constellation(DayCycle& day);
};
