#pragma once

#include "base/random.h"
#include "scene/node.h"

#include <optional>

class GameWorld;
class Record;
struct Vector3;

// Fills the streets with enemies while the encounter runs, out of sight of people. Server only; side maps have none.
class EnemyWaves : public Node {
public:
    EnemyWaves();

    // For this town, measured with people who fight in it (about two kills a minute, and hardly a defeat) and people
    // who only look. The more have come, the more enemies there are.
    int enemies_for_one = 45, enemies_for_each_more = 6, max_active_enemies = 150;
    int enemies_per_wave = 2, max_blue_enemies = 5;
    double enemy_spawn_interval = 8, blue_enemy_spawn_interval = 120; // seconds
    double enemy_min_spawn_distance = 80;                             // from players and faction spawns

    // A ring of enemies round a place, for quests and fireworks.
    void server_spawn_enemies(const std::string& kind, int amount, Vector3 centre, double distance,
        const std::string& model = "", int target_peer = 0);

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _begin();
    int _wanted() const; // of all kinds
    int _count(std::string_view kind) const;
    void _spawn_wave(const std::string& kind, int count);
    void _thin_out();
    std::optional<Vector3> _random_place();
    bool _is_allowed(Vector3 place) const;
    bool _spawn_on_ground(const Record& record);

    bool _runs = false;
    double _wave_left = 0, _blue_left = 0;
    Random _random;
};
