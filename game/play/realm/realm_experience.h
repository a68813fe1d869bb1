#pragma once

#include "game/play/realm/level_table.h"
#include "scene/signal.h"

class PlayerCharacter;
class RealmSession;
class RemoteCalls;

// Experience and levels of a realm's characters, both ends. There is none on a battleground.
class RealmExperience : public Node {
public:
    explicit RealmExperience(RealmSession& realm);

    Signal<int, int> gained; // client: points, and the new level or 0

    // --- Server --------------------------------------------------------------------------------

    void server_start();
    void server_add_xp(int peer, int amount);
    // Everybody who hit it gets something, its killer the most; 0: nobody killed it.
    void server_enemy_killed(const std::string& kind, int killer, const std::vector<int>& hitters);
    void server_dungeon_bonus(int peer);      // for the end boss, twice a week
    static int week_number(double unix_time); // changes on Thursdays, 00:00 UTC
    void set_level(int peer, int level);      // a game master's
    void show(PlayerCharacter& figure) const; // the character's standing on its figure

private:
    void _xp_gained(int amount, int new_level);
    void _celebrate(PlayerCharacter& figure, int level);

    static const RemoteCalls CALLS;
    RealmSession& _realm;
    LevelTable _levels;
};
