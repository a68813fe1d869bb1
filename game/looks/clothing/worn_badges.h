#pragma once

#include "game/looks/clothing/andenken.h"
#include "models/skeleton.h"

// The souvenir badges on a figure's arms, chest and shoulders: one node for each place on the uniform, below the
// skeleton.
class WornBadges : public Node3D {
public:
    struct Wearer {
        bool is_male = false, has_carrier = false, has_robe = false; // of people with a look
        Color team_color = WHITE;                                    // of a hologram generator's lamps
        bool has_shock_holo = false;                                 // and it has a ring, too
    };
    // Instead of those worn before. `text`: as Andenken writes them.
    static void put(Skeleton& skeleton, const Andenken& catalog, const std::string& text, const Wearer& wearer);
    // Where a place of the uniform is on the posed figure, in the world.
    static Vector3 anchor(const Skeleton& skeleton, std::string_view slot);

private:
    WornBadges(Skeleton& skeleton, const Andenken::Slot& slot, const Wearer& wearer);
    void _place();
    Vector3 _bone(const char* name) const;

    Skeleton& _skeleton;
    const std::string _slot;
    const Wearer _wearer;
    const bool _is_left;
};
