#pragma once

#include "base/owned.h"
#include "models/pixels.h"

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

    // The solid triangles of the last picture again, in one colour: the least that they can cost.
    void draw_flat();

private:
    struct Work;
    Owned<Work> _work;
};
