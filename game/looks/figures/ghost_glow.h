#pragma once

#include "base/color.h"
#include "base/shared.h"

#include <vector>

class Node;
struct Material;

// Bots in the uniform that people wear, too, glow a little, slowly brighter and darker: nobody takes them for a player.
class GhostGlow {
public:
    void light(Node& figure, Color team_color);
    void pulse(double seconds);

private:
    void _light(Node& node, Color tint);
    std::vector<Shared<Material>> _lit;
    double _time = 0;
};
