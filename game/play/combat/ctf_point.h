#pragma once

#include "game/core/teams.h"
#include "game/play/combat/ctf_site.h"
#include "net/wire_types.h"
#include "scene/node3d.h"

#include <algorithm>
#include <set>

class CtfPoint;
class PlayerCharacter;
inline const Group<CtfPoint> CTF_POINTS{"ctf_points"}; // in the order of the map's objects

// A capture point in the world. The server knows who is taking it; everybody knows who holds it and until when.
class CtfPoint : public Node3D {
public:
    explicit CtfPoint(const Record& map_object);
    static constexpr int NEUTRAL = -1;

    const CtfSite site;
    struct State {
        Whole<NEUTRAL, Teams::COUNT - 1> owner = NEUTRAL;
        RunningTime reset_left{}; // until it belongs to nobody again
        int period = 0;           // seconds between these moments; 0: it stays with its owner
    } state;

    Color color() const { return state.owner == NEUTRAL ? WHITE : Teams::color(state.owner); }
    bool is_open_to(const PlayerCharacter& player) const; // on the server, or for this program's own player

    // --- Server
    struct Visitor {
        PlayerCharacter& player;
        bool is_hurt;
        CtfPoint* takes = nullptr;
    };
    // Four times a second. True when it has just been taken.
    bool server_serve(std::vector<Visitor>& visitors, double seconds);
    void server_watch_clock(double now, std::int64_t offset); // unix time; of the local clock to it
    void server_reset();
    void server_forget(int peer) { _hurt.erase(peer); }
    double capture_left() const { return std::max(site.capture_seconds - _taken, 0.0); }
    bool is_contested() const { return _is_contested; }

private:
    void ready() override;

    int _taker = NEUTRAL;
    double _taken = 0; // seconds
    bool _is_contested = false;
    std::set<int> _hurt;           // peers that count again when they have been outside
    std::int64_t _last_reset = -1; // unix time
};
