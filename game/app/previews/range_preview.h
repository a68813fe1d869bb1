#pragma once

#include "base/owned.h"

class Node;

// A room to walk and shoot in, alone, with some people who walk about. --hold=move_forward,sprint,shoot holds these
// actions, --for=2.6 lets them go after so many seconds, --view=outside looks at the player, --at=x,z --yaw=90
// --pitch=10 place it, --map=Wendelmoor is a real place. --items=stoergranate_nacht fills the bag,
// --goggles=nachtsichtgeraet with
// --hold=toggle_sight looks through them, --gear=smoke,jammer:nacht --away=30 lies ahead, --enemies=2 come along,
// --drones lets the people fly theirs.
Owned<Node> build_range_preview();
