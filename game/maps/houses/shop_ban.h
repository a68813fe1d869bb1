#pragma once

#include "math/vector2.h"
#include "scene/node3d.h"

#include <string>

class PlayerCharacter;
class StaticBody;

// In the doorway of a shop: as long as the shop's ban lasts it keeps this machine's player out, whoever opens the door.
// Who was banned inside may leave.
class ShopBan : public Node3D {
public:
    ShopBan(Vector2 doorway, int inward); // from its own origin along x; +1: the inside lies towards -z

    static constexpr const char* REASON = "Du hast Hausverbot bis morgen.";
    std::string shop;                                    // empty: nobody is banned
    bool keeps_out(const PlayerCharacter& player) const; // only that player's own machine knows

private:
    void step(double seconds) override;

    bool _bars(const PlayerCharacter& player);

    const float _width, _inward;
    StaticBody& _blocker;
    double _until_look = 0;
    bool _is_barred = false, _has_told = false;
    bool _is_watched = false, _may_leave = false; // of a banned player near by
};
