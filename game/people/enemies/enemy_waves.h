#pragma once

#include "base/random.h"
#include "scene/node.h"

#include <optional>

class GameWorld;
class Record;
class StreetEnemy;
struct Vector3;

// Fills the streets with enemies while the encounter runs, out of sight of people. Server only; side maps have none.
class EnemyWaves : public Node {
public:
    EnemyWaves();

    int initial_enemy_count = 100, enemies_per_wave = 2, max_active_enemies = 150, max_blue_enemies = 5;
    double enemy_spawn_interval = 5, blue_enemy_spawn_interval = 120; // seconds
    double enemy_min_spawn_distance = 80;                             // from players and faction spawns

    // A ring of enemies round a place, for quests and fireworks.
    void server_spawn_enemies(const std::string& kind, int amount, Vector3 centre, double distance,
        const std::string& model = "", int target_peer = 0);
    StreetEnemy* spawn_on_ground(const Record& record); // near "p"; nothing where none may stand
    bool has_room() const;                              // for the next wave

private:
    void enter_world() override;
    void ready() override;
    void frame(double seconds) override;
    void _begin();
    void _spawn_wave(const std::string& kind, int count);
    std::optional<Vector3> _random_place();
    bool _is_allowed(Vector3 place) const;

    bool _is_new = false; // the encounter
    double _wave_left = 0, _blue_left = 0;
    Random _random;
};
