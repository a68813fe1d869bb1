#pragma once

#include "render/renderer.h"
#include "scene/tree.h"
#include "system/display.h"
#include "system/window.h"

#include <optional>

// The size that all pictures are measured in.
inline Display& measured_display(Tree& tree)
{
    Display& display = tree.keep<Display>();
    display.width = 960;
    display.height = 540;
    return display;
}

// A tree with a window of that size. False where there is no GL.
class MeasuredWindow {
public:
    MeasuredWindow()
    {
        if (!_window)
            return;
        tree.has_display = true;
        renderer.emplace();
    }
    explicit operator bool() const { return renderer.has_value(); }

    void draw() // and wait until it is done
    {
        renderer->draw(tree, _display.width, _display.height);
        finish();
    }
    void finish() { _window.finish(); }

    Tree tree;

private:
    Display& _display = measured_display(tree);
    Window _window{_display, true};

public:
    std::optional<Renderer> renderer; // needs the window, ends before it
};
