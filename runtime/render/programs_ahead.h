#pragma once

#include "models/material.h"
#include "render/draw_list.h"
#include "render/programs.h"

class Chip;

// Makes the programs of all that stands in the world while nobody looks at it, a few at a time: else whoever begins to
// play waits for all of them, and for some more when he turns round.
class ProgramsAhead {
public:
    void make_some(Chip& chip, Tree& tree, const PassStyle& pass);

private:
    std::vector<DrawList::Look> _looks; // still to do
    unsigned _known_changes = 0;        // VisualCell::Changes
    double _pause_until = 0;            // in seconds
};
