#pragma once

#include "models/texture.h"
#include "scene/group.h"
#include "scene/node.h"

class Camera;

// A second picture, for a mirror, a portrait, a figure inside a window. Below it stands a world of its own, lights and
// Environment included, unless it looks at the window's world through a camera of that one.
//
//     OffscreenView& portrait = add<OffscreenView>("Porträt", 256, 256);
//     portrait.camera = portrait.add<Camera>();
//     material->picture = portrait.picture();
class OffscreenView : public Node {
public:
    OffscreenView(std::string name, int width, int height);

    int width, height;
    Handle<Camera> camera;
    bool has_own_world = true;
    enum Update { NEVER, ONCE, ALWAYS };
    Update update = ALWAYS; // ONCE becomes NEVER when the picture is drawn
    int fineness = 1;       // 2: drawn twice as large and shrunk, which smooths all edges

    const Shared<Texture>& picture() const { return _picture; } // its pixels live on the graphics chip
    unsigned chip_texture = 0; // for the interface, which draws after the world; 0 before the first picture
    Pixels read() const;       // waits for the chip; empty before the first picture

    void set_reader(Function<Pixels()> reader) { _read = std::move(reader); } // for the renderer

private:
    Shared<Texture> _picture;
    Function<Pixels()> _read;
};

inline const Group<OffscreenView> OFFSCREEN_VIEWS{"offscreen_views"};
