#pragma once

#include "base/color.h"
#include "base/shared.h"

struct Material;
class Node;

// The three uniforms of the classic soldier. Numbers outside of the list count as its nearest one.
class Uniforms {
public:
    enum { OLIVE, BLACK, CAMO_WOODLAND, COUNT };

    static const char* uniform_name(int uniform);
    static Shared<Material> material(int uniform, bool is_dark);
    static void apply(Node& model, int uniform);
};
