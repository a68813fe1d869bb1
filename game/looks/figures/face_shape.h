#pragma once

#include "models/mesh.h"

// What makes one face of the many: small shifts of jaw, chin, nose, cheeks, brow, lips and the corners of the mouth.
struct FaceShape {
    float jaw, chin, nose_width, nose_length, nose_tip, cheeks, brow, lips, mood; // -1 to 1

    static FaceShape of(unsigned seed);
    // Moves what belongs to the face; eyes stay where they are.
    void apply(Surface& surface, float eye_height, bool is_male, int head_joint) const;
};
