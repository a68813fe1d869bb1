#pragma once

#include "render/frame_block.h"
#include "render/letter_field.h"

class LightList;
class OffscreenView;
class Tree;

// All labels of one picture in one draw, the far ones first.
class LabelPainter {
public:
    LabelPainter();
    ~LabelPainter();
    // How many corners there are to draw; binds what they need.
    int prepare(
        Tree& tree, const OffscreenView* view, const FrameBlock& frame, const LightList& lights, unsigned layers);
    void bind(); // letters at the active texture unit, and the corners

private:
    struct Corner {
        Vector3 place;
        float u, v;
        ByteColor color;
        float grown, ignores_depth;
    };
    void _add(const class Label3D& label, const Transform& place, float opacity, float light);

    LetterField _field;
    std::vector<Corner> _corners;
    unsigned _vertex_array = 0, _buffer = 0;
};
