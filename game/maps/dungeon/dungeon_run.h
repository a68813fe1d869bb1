#pragma once

#include "net/wire_types.h"
#include "scene/node.h"

class DungeonGuard;
class DungeonWorld;
class GameWorld;
class PlayerCharacter;
class RemoteCalls;
struct Caller;
struct Use;

// One way through the dungeon, from the first arrival on an empty server to the last departure: its layout, which blast
// doors are unlocked and open, and how far the fight with the end boss is.
class DungeonRun : public Node {
public:
    explicit DungeonRun(DungeonWorld& dungeon);

    enum class Phase { WAITING, CLOSING, FIGHT, DEFEATED, LAST = DEFEATED };
    struct State {
        int layout_seed = 0;
        int unlocked = 0; // blast doors whose password is known, a bit each
        int open = 0;
        bool is_boss_gate_open = false, is_portal_open = false;
        Phase phase = Phase::WAITING;
    } state;

    // Server
    void begin();                         // anew, with another layout
    void unlock_door(int door, int peer); // that player has learnt the password
    void open_door(int door, bool is_open);
    void fail_fight(); // the boss is whole again, behind its gate
    void boss_defeated(const std::vector<int>& hitters);
    bool is_fighting() const { return _is_fighting; }
    bool is_arena_occupied() const { return _is_arena_occupied; }
    std::vector<PlayerCharacter*> real_players() const;
    void announce(const std::string& sound); // everybody hears it
    void new_life(PlayerCharacter& player);  // what he found here is gone, and people give him things again

    int closed_door_near(const PlayerCharacter& player) const; // that he could open; -1: none

    static constexpr float REACH = 5;      // metres to a door
    static constexpr double HOLD_TIME = 5; // seconds that the key must be held

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _changed(const State& before);
    void _spawn_enemies();
    void request_gate_open(Caller caller, Whole<0, 5> door);
    struct Refusal;
    const Refusal* _refusal(const PlayerCharacter& player, int door) const;
    void _close_later(int door, double seconds, int schedule);
    void _hold_door(double seconds);
    Use _use_for(const PlayerCharacter& player) const;
    std::string _count_by_role() const;
    bool _is_in_arena(PlayerCharacter& player) const;
    int _people_in_arena() const;
    DungeonGuard* _boss() const;
    void _fit_boss_to_group(double seconds);

    static const RemoteCalls CALLS;
    DungeonWorld& _dungeon;
    GameWorld& _world;
    bool _is_fighting = false, _is_arena_occupied = false;
    double _closing_left = 0, _until_fight = 0, _empty_time = 0;
    int _schedules[6] = {}; // the newest for each door counts
    double _held = 0;       // on the client: seconds
    bool _shows_bar = false;
    double _until_count = 0;
};
