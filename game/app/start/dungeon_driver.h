#pragma once

#include "game/app/start/driver.h"

class DungeonGuard;
class DungeonWorld;
class StreetEnemy;

// The dungeon's roads: --dungeon-supply-test, --dungeon-hp-test, --dungeon-ki-test and --dungeon-boss-test. Pictures go
// into --dungeon-shot-dir=FOLDER.
class DungeonDriver : public Driver {
public:
    explicit DungeonDriver(PlayerCharacter& player);

private:
    void ready() override;
    Task<> _fetch_supplies();
    Task<> _charge_shock_rifle();
    Task<> _light_glow_stick();
    Task<> _measure_enemies();
    Task<> _watch_post();
    Task<> _fight_boss();

    Task<> _fetch(std::string quest);
    void _tell_layout(const char* tag) const;
    std::string _enemies_text() const;
    std::string _blocked_text() const;
    std::string _experience_text() const;
    void _tell_carried_light() const;
    bool _has_ball() const;
    DungeonGuard* _first_post() const;
    StreetEnemy* _nearest_enemy() const;
    DungeonGuard* _guard(std::string_view role) const;

    DungeonWorld& _dungeon;
};
