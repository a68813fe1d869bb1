#pragma once

#include "game/looks/clothing/dressed_meshes.h"
#include "models/pixels.h"

// Skin, face, cloth and seams of a dressed body in one small picture: from afar a whole person is a single draw, and
// still has eyes and a pattern.
struct FarPicture {
    struct Stuff { // of a piece that lies on the picture
        Color tint = WHITE;
        int cloth = -1; // its pattern; -1: skin
    };
    Stuff stuffs[DressedMeshes::PIECES];
    Color brows, iris, lens = CLEAR; // lens: of what is worn before the eyes

    static void read_stuffs(const BodyMesh& body); // on the main loop, before the first picture of such a body

    // Moves the corners of all versions to their places on it. In any thread.
    Pixels paint(const BodyMesh& body, DressedMeshes::Far (&versions)[DressedMeshes::FARS]) const;
};
