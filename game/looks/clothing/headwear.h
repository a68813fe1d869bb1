#pragma once

#include "game/looks/clothing/garment.h"

// What sits on the head without bending. Built round the head at rest and bound to its bone.

struct Goggles {
    Surface solid; // coloured by corner; alpha: how rough it is there
    Surface glass;
};
Goggles make_goggles(const BodyMesh& body, const std::vector<Vector3>& hair); // full ones, their strap over the hair
Goggles make_work_glasses(const BodyMesh& body);

// Down onto the head, where a cap will hold it.
void press_hair(const BodyMesh& body, std::vector<Vector3>& hair);

// Hats are looked at from further away than other things of their size.
void keep_fine(Mesh& hat);

// A peaked cap, wide enough for the hair below it; pushed back a little over full goggles.
Surface make_basecap(const BodyMesh& body, const std::vector<Vector3>& hair, bool has_goggles, bool is_far = false);
