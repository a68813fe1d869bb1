#pragma once

#include "base/owned.h"
#include "models/pixels.h"

class Camera;
class OffscreenView;
class Tree;

// Draws what the nodes describe. Needs a GL context, which Window makes.
class Renderer {
public:
    Renderer();
    ~Renderer();

    // One picture of the window's world as its current camera sees it, and all off-screen views before it.
    void draw(Tree& tree, int width, int height);
    unsigned frame_buffer() const; // holds the finished picture; the interface is drawn on top
    Pixels read() const;           // waits for the chip

    // The triangles of the last picture again, in one colour: the floor of what they can cost.
    void draw_flat();

private:
    struct Work;
    struct View;
    void _draw_view(Tree& tree, View& view, const OffscreenView* world, const Camera* camera);
    Owned<Work> _work;
};
