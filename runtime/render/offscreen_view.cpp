#include "render/offscreen_view.h"

#include "render/camera.h"

OffscreenView::OffscreenView(std::string name, int width, int height)
    : Node(std::move(name))
    , width(width)
    , height(height)
    , _picture(share<Texture>())
{
    _picture->has_mipmaps = false;
    _picture->repeats = false;
    _picture->is_upside_down = true;
    join(OFFSCREEN_VIEWS);
}

Pixels OffscreenView::read() const { return _read ? _read() : Pixels(); }
