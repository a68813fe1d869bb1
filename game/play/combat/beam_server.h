#pragma once

#include "game/play/weapons/beam_numbers.h"
#include "math/vector3.h"
#include "net/wire_types.h"
#include "scene/node.h"

#include <vector>

class Foe;
class Node3D;
class PlayerCharacter;
class ShotTarget;
class SlowerBeam;

// The beams of slower and pusher: the first slows what it touches, the second shoves it away, and both hurt it second
// by second. Neither asks for teams or zones before it slows and shoves.
class BeamServer : public Node {
public:
    BeamServer();

    struct Line {
        Vector3 origin, direction, muzzle;
    };
    // `tick`: seconds since that player's last one.
    void server_beam(PlayerCharacter& shooter, bool pushes, const BeamGun& gun, const Line& line, double tick);

private:
    struct Target { // at most one of them
        PlayerCharacter* player = nullptr;
        Foe* enemy = nullptr;
        ShotTarget* other = nullptr; // people of the world
        explicit operator bool() const { return player || enemy || other; }
        const Node* node() const;
    };
    struct Contact { // of one target, with anybody's beam
        Handle<const Node> target;
        double held = 0; // seconds that haven't hurt it yet
        double last_push = -100;
    };
    struct ShownBeam {
        int shooter;
        Handle<SlowerBeam> beam;
        Vector3 end, told_end;
    };
    void frame(double seconds) override;
    Target _aimed_at(const PlayerCharacter& shooter, bool pushes, const Line& line, float& reach) const;
    Contact& _contact_with(const Target& target);
    void _slow(PlayerCharacter& shooter, const BeamGun& gun, const Target& target, double tick);
    void _push(PlayerCharacter& shooter, const BeamGun& gun, const Target& target, Vector3 direction, double tick);
    bool _hurt(PlayerCharacter& shooter, const BeamGun& gun, const Target& target); // true: critically

    void fx_slower_beam(int shooter, bool pushes, Place from, Place to);

    std::vector<Contact> _contacts;
    std::vector<ShownBeam> _shown;
};
