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

    // As LookFigure::is_sewn(): ask before make(), and again with the next picture.
    static bool is_sewn(const Node& node, int peer_id, bool wears_hat = false);
    static Owned<CharacterFigure> make(int peer_id, Color team_color, bool wears_hat = false); // a festive one
};
