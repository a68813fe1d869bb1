#pragma once

#include "base/color.h"
#include "base/owned.h"
#include "game/core/shock_gun.h"
#include "math/vector3.h"

class Node;
class Node3D;

// What one sees and hears of electricity: shock guns, the end boss, holograms. Each is built below `parent` and goes by
// itself. Without a display none of them does anything.
class ShockEffects {
public:
    static void beam(Node& parent, Vector3 from, Vector3 to, Color color);
    static void spark(Node& parent, Vector3 point, Color color);
    // With a radius it only adds light to what happens there: no sound.
    static void blast(Node& parent, Vector3 point, ShockGun::Blast kind, Color color, float radius = 0);
    static Owned<Node3D> build_ball(Color color, bool hums = true, float size = 1); // for whoever moves it
    static constexpr float BALL_LIGHT = 2.5f;
};
