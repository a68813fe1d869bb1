#pragma once

#include "game/play/player/player_part.h"
#include "game/play/player/stamina.h"
#include "math/vector3.h"

#include <string>

// Server: is what a player's own machine says about its motion and shots possible? What isn't is put back, and who
// keeps trying is disconnected. Whoever plays honestly on a bad line must never notice it.
class PlayerGuard : public PlayerPart {
public:
    explicit PlayerGuard(PlayerCharacter& player);

    void update();

    void heard_from_owner(); // a message came, perhaps that it hasn't moved
    // Examines what has arrived since, so a request that comes with a step isn't refused for that step.
    bool trusts_position();
    void teleported(Vector3 place); // before the server itself moves the player

    bool allow_shot(bool pistol = false);
    bool has_free_hands(double seconds = 0.3); // for a shot that takes so long; nobody fires several guns at once
    void start_reload(bool pistol = false);
    void stop_rifle_reload() { _rifle.reload_left = 0; }
    void refill();
    void add_ammo(int amount); // for the rifle

    void rested() { _breath.refill(); } // by an energy bar
    bool drone_allowed() const { return !_is_drone_blocked; }
    double strikes() const { return _strikes; }

private:
    struct Gun {
        double interval, reload_time;
        int size, rounds;
        double tokens, reload_left = 0;
        void update(double seconds, double rate);
    };
    Gun& _gun(bool pistol) { return pistol ? _pistol : _rifle; }

    bool _hangs() const;
    void _check_movement();
    void _accept(Vector3 place);
    void _earn_way();
    void _watch_pace(double seconds);
    bool _is_pushed() const;
    bool _has_ground(Vector3 place) const;
    void _reject(const std::string& reason, bool strike);
    bool _can_walk(Vector3 from, Vector3 to, double reach) const;
    bool _is_free(Vector3 from, Vector3 to, double reach, int mask, Vector3 beside) const;
    bool _is_blocked(Vector3 from, Vector3 to, int mask) const;

    void _check_drone(double seconds);
    bool _can_fly(Vector3 from, Vector3 to) const;
    void _block_drone(const std::string& reason);

    void _log(const std::string& reason);
    void _check_kick();

    Vector3 _valid_position, _last_seen;
    double _updated, _heard, _earned; // when
    double _since_valid = 0;
    double _arrears = 0; // seconds of a stall whose steps may still be on their way
    double _grace = 0;
    double _air_time = 0;
    float _air_start = 0;
    double _reach_left; // metres that may be walked now, however many steps they are cut into
    double _hand_time;  // seconds of shooting that are saved up
    Vector3 _lies_at;   // who is down stays there
    struct Pace {       // of the last second
        double left = 1, walked = 0;
        bool was_fast = false, runs = false;
    } _pace;
    Stamina _breath;
    double _strikes = 0, _log_pause = 0;
    bool _is_kicked = false;
    Gun _rifle, _pistol;

    Vector3 _drone_valid, _drone_last_seen;
    double _drone_since_valid = 0, _recall_left = -1, _passes_walls = 0;
    bool _was_drone_out = false, _is_drone_blocked = false;
    Vector3 _last_ground; // whoever flies is put back there
};
