#pragma once

#include "base/value.h"
#include "game/people/enemies/lamp_map.h"
#include "scene/handle.h"
#include "scene/node.h"

#include <array>

class CapsuleBody;
class GhostBrain;
class PlayerCharacter;

// The bots of a server, and what they know together.
class GhostManager : public Node {
public:
    GhostManager() : Node("Ghosts") {}

    static constexpr int MAX_GHOSTS = 20;

    // Server. `mode`: of people it fights only `account` (0) or everybody (1); accuracy from 0 to 1.
    PlayerCharacter* spawn(int team, int mode, const std::string& account, double accuracy);
    int spawn_many(int team, int amount, int mode, const std::string& account, double accuracy); // how many came
    void remove_ghost(int id);
    void clear();
    void set_mode(int id, int mode);
    void set_mode_all(int mode);
    void set_hats(bool on); // half of them wear a festive one
    int ghost_count() const { return static_cast<int>(_bots.size()); }
    int take_id() { return _next_id--; } // of a server-run player; none is used twice
    Array list() const;                  // a row each, for game masters

    // For their minds
    double darkness() const { return _darkness; } // 0 day to 1 night
    bool lamp_near(Vector3 place) { return _lamps.is_lit(*this, place); }

    struct Sighting {
        Handle<CapsuleBody> body;
        Vector3 place;
        double time;
    };
    void add_intel(int team, CapsuleBody& body); // one of that faction sees it now
    const std::vector<Sighting>& intel_for(int team);

private:
    struct Bot {
        int id, number;
        Handle<PlayerCharacter> player;
    };
    void step(double seconds) override;
    static GhostBrain& _brain(const Bot& bot);
    bool _wears_hat(int id) const;
    void _choose_scouts();

    std::vector<Bot> _bots; // the oldest first
    int _next_id = -1, _next_number = 1;
    bool _hats_on = false;
    std::array<std::vector<Sighting>, 4> _intel;
    LampMap _lamps;
    double _until_look = 1, _darkness = 0; // looked up once a second
};
