#pragma once

#include "base/shared.h"
#include "scene/handle.h"

#include <vector>

class Node;
class Texture;
class Visual;
struct Material;

// Paints people and enemies so that the goggles' picture tells them apart, and gives them their own look back.
class SightPaint {
public:
    enum Stuff { WARM, CLOAKED, COLD, FAINT, GLOWING, STUFFS };

    SightPaint();
    ~SightPaint();
    void paint(Node& whole, Stuff stuff);
    void restore();
    void warm(Stuff stuff, float heat); // else as much as in the game

private:
    struct Painted {
        Handle<Visual> part;
        Shared<Material> own, coat;
    };
    const Shared<Material>& _coat(const Visual& part, Stuff stuff);

    std::vector<Painted> _painted;
    Shared<Material> _materials[STUFFS];
    struct Leafy {
        Stuff stuff;
        Shared<Texture> leaves;
        Shared<Material> coat;
    };
    std::vector<Leafy> _leafy;
};
