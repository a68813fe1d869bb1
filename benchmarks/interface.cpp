// What the heads-up display costs over an empty view: layout, letters and their way to OpenGL.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/scenes.h"
#include "gui/screen.h"

#include <vector>

static void measure()
{
    MeasuredWindow window;
    if (!window)
        return;
    Tree& tree = window.tree;
    Screen screen(tree.root());
    const Display& display = tree.keep<Display>();
    screen.resize(display.width, display.height);
    tree.change_scene(find_scene("range")->build);
    std::vector<double> clock, work;
    for (int i = 0; i < 300; ++i) {
        tree.advance(Tree::STEP);
        window.finish();
        const double began = milliseconds(), busy = processor_milliseconds();
        screen.update(Tree::STEP);
        screen.draw();
        window.finish();
        if (i < 100) // letters are drawn into their texture, windows find their place
            continue;
        clock.push_back(milliseconds() - began);
        work.push_back(processor_milliseconds() - busy);
    }
    report("heads-up display, a frame at 960 x 540", median(clock), "ms", "budget 1.5");
    report("  processor time of all threads", median(work), "ms");
}

static const Benchmark INTERFACE{"interface", measure};
