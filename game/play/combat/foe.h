#pragma once

#include "game/play/combat/blast_target.h"
#include "game/play/combat/past_places.h"
#include "game/play/combat/shot_target.h"
#include "physics/capsule_body.h"

#include <string>

class PlayerCharacter;

// An enemy, as weapons know it. What kinds there are and what goes on in their heads is no matter of theirs.
class Foe : public CapsuleBody, public ShotTarget, public BlastTarget {
public:
    virtual bool is_alive() const = 0;
    virtual std::string title() const = 0;
    virtual Vector3 middle() const = 0;

    // Server
    virtual bool take_damage(int amount, PlayerCharacter* attacker = nullptr) = 0; // true: a critical blow
    virtual void slow(double seconds = 2) = 0;                                     // a beam on it
    virtual void push(Vector3 direction, double speed, double seconds) = 0;
    PastPlaces past, past_heights;
    static constexpr double TOLD_LATER = 0.05; // than players' places: a third as often

protected:
    using CapsuleBody::CapsuleBody;
};

inline const Group<Foe> FOES{"foes"};
