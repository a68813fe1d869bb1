#pragma once

#include "base/owned.h"
#include "game/looks/figures/character_figure.h"

#include <string>
#include <vector>

// The people whom bots look like. Every machine gives the same bot the same one without being told.
class GhostFigures {
public:
    struct Entry {
        std::string name;
        std::string look;
    };
    static const std::vector<Entry>& list();     // from the content, read once; may be empty
    static const Entry* figure_for(int peer_id); // nothing when the list is empty

    // Dressing somebody in new clothes takes a moment. In a crowd one at a time: ask before make().
    static bool can_build(int peer_id, double now);                                            // seconds
    static Owned<CharacterFigure> make(int peer_id, Color team_color, bool wears_hat = false); // a festive one
};
