#pragma once

#include "base/shared.h"
#include "models/material.h"
#include "models/mesh.h"

class Node3D;
class Particles;

// Pictures, materials and meshes that all effects share; colours come by the tint of their nodes. Kept by the tree.
struct EffectKit {
    EffectKit();
    static void smoke_from(const Node3D& source, Particles& puffs); // material and ground

    Shared<Texture> glow_picture, streak_picture;
    Shared<Material> glow;   // a round light that faces the camera
    Shared<Material> halo;   // the same, fuller
    Shared<Material> streak; // bright at its end
    Shared<Material> column; // of light, for an upright cylinder: brightest at its foot
    Shared<Material> light;  // added to what is behind it
    Shared<Material> plain;  // unlit colour
    Shared<Material> see_through;
    Shared<Material> beam;      // light in a tube, brightest along its middle; `numbers`: which way it runs, its length
    Shared<Material> beam_glow; // the same, added to what is behind it
    Shared<Material> hot;       // unlit, and so bright that it glows; `numbers`: how much
    Shared<Material> smoke;     // for particles: ragged puffs, lit by what is around
    Shared<Mesh> plate, ball, cone; // one metre wide or long; the cone lies along z, its tip at +1
    Shared<Mesh> tube;              // around z, its radius and its length one metre

    int falling_bbs = 0; // under way, so that a long fight doesn't slow the picture
};
