#pragma once

#include "math/vector2.h"
#include "scene/node3d.h"

#include <string>

class PlayerCharacter;
class StaticBody;

// In the doorway of a shop: as long as the shop's ban lasts it keeps this machine's player out, whoever opens the door.
class ShopBan : public Node3D {
public:
    explicit ShopBan(Vector2 doorway); // from its own origin along x

    std::string shop;                                    // empty: nobody is banned
    bool keeps_out(const PlayerCharacter& player) const; // only that player's own machine knows
    static std::string reason(const PlayerCharacter& player, const std::string& shop); // empty: welcome

private:
    void step(double seconds) override;

    const float _width;
    StaticBody& _blocker;
    double _until_look = 0;
    bool _is_barred = false;
};
