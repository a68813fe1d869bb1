#pragma once

#include "models/mesh.h"

class BodyMesh;

// The skin of a shut eye: from above the upper lashes, which it hides, down to where both lids meet. Seen from the
// head's bone in the body's axes, and coloured by the body's picture.
Shared<Mesh> closed_lid(const BodyMesh& body, bool is_left);
