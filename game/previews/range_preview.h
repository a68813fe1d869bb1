#pragma once

#include "base/owned.h"

class Node;

// A room to walk and shoot in, alone, with some people who walk about. --hold=move_forward,sprint,shoot holds these
// actions, --view=outside looks at the player, --at=x,z --yaw=90 --pitch=10 place it, --map=Wendelmoor is a real place.
Owned<Node> build_range_preview();
