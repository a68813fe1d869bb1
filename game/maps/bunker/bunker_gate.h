#pragma once

class Node3D;

// The way out of the bunker, so that nobody has to look for it: daylight behind an open steel door, and a line on the
// floor that leads there from the stair. Beside it stands what its warden needs.
void add_bunker_gate(Node3D& bunker);
