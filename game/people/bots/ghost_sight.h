#pragma once

#include "math/vector3.h"
#include "scene/handle.h"

#include <string>
#include <vector>

class CapsuleBody;
class PlayerCharacter;
struct GhostSelf;

// Whom a bot sees and takes for a target: by night less far and later, unless they stand in the light.
class GhostSight {
public:
    explicit GhostSight(GhostSelf& self);

    enum Mode { MODE_GM, MODE_ALL }; // of people, it fights only its maker, or everybody
    int mode = MODE_ALL;
    std::string owner_account; // its maker's

    void think(); // a few times a second
    void forget();

    // Players and street enemies. Null as soon as it is gone; it may be out of sight.
    CapsuleBody* target() const { return _target.get(); }
    bool sees_target() const { return _sees_target && _target; }
    bool is_target_lit() const { return _is_target_lit; }
    Vector3 last_seen_place() const { return _last_place; }

    bool is_hostile(const CapsuleBody& body) const; // else its drone doesn't care
    bool accepts(const CapsuleBody& body, bool include_protected = false) const;
    std::vector<CapsuleBody*> candidates(bool include_protected = false) const;
    std::vector<CapsuleBody*> hostiles() const;
    bool is_lit(const CapsuleBody& body) const;
    bool is_blocked(Vector3 from, Vector3 to) const;

    static Vector3 chest(const CapsuleBody& body); // where one looks and aims
    static bool is_alive(const CapsuleBody& body);
    // What is left of a range by night.
    static double sight_factor(bool is_lit, double darkness) { return is_lit ? 1 : 1 - 0.72 * darkness; }

private:
    struct Seen {
        Handle<CapsuleBody> body;
        double since;
    };
    bool _sees(const CapsuleBody& body, bool is_lit) const;
    bool _in_view(Vector3 point, double distance, double notice_range) const;
    double _delay(double distance, bool is_lit) const;

    GhostSelf& _self;
    const double _night_delay; // one is slower than another
    double _darkness = 0;
    std::vector<Seen> _seen; // without a break
    Handle<CapsuleBody> _target;
    bool _sees_target = false, _is_target_lit = false;
    Vector3 _last_place;
    double _last_time = -100;
};
