#pragma once

#include "game/people/enemies/street_enemy.h"

class GameWorld;
class RedHouse;

// Lives in the red house. Woken by light on its upper floor it squeezes through the door, hunts whoever shone, and goes
// home when that player has got away.
class BrownEnemy : public StreetEnemy {
public:
    explicit BrownEnemy(const Record& record);

    static void release(GameWorld& world, int target_peer); // server; only one lives at a time
    bool is_waiting() const;
    void wake_up(int target_peer); // server; only while it waits

private:
    class Mind;
    void ready() override;
    void frame(double seconds) override;
    void act(double seconds) override;
    Owned<EnemyBrain> make_mind() override;
    bool _is_in_doorway() const;

    Mind* _own_mind = nullptr;
    bool _was_in_doorway = false;
    double _squeeze = 0;
};

inline const Group<BrownEnemy> BROWN_ENEMIES{"brown_enemies"};
