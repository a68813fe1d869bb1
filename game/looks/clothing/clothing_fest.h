#pragma once

#include "base/color.h"

class Node3D;
class Skeleton;

// Festive hats on any figure with a head.
class ClothingFest {
public:
    // In the order of the looks' festive caps. The first one is the Christmas hat.
    static constexpr const char* HATS[]
        = {"objects/Kleidung/nikolausmuetze.glb", "objects/Kleidung/kokoschnik.glb", "objects/Kleidung/buergerhut.glb",
            "objects/Kleidung/barett.glb", "objects/Kleidung/haube.glb", "objects/Kleidung/krone.glb"};
    static constexpr Color HAT_RED{0.62, 0.02, 0.03};
    static constexpr const char* HAT_NODE = "Fest_Muetze";

    // is_look: a dressed person; else the classic soldier. Instead of an earlier hat; a peaked cap is hidden meanwhile.
    static void put_hat(Skeleton& skeleton, Color cloth, bool is_look, const char* model = HATS[0]);
    static void put_hat_on_kneeling(Node3D& soldier, Color cloth); // he has no bones
    static void dye_hat(Node3D& figure, Color cloth);              // if it wears one
    static void remove_hat(Skeleton& skeleton);
    static void raise_hat(Skeleton& skeleton); // onto a helmet
};
