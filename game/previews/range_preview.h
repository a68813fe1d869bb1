#pragma once

#include "base/owned.h"

class Node;

// A room to walk and shoot in, alone, with some people who walk about. --do=forward,sprint,jump,shoot,... holds these
// actions, --view=outside looks at the player, --at=x,z --yaw=90 --pitch=10 place it.
Owned<Node> build_range_preview();
