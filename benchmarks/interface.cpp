// What the heads-up display costs over an empty view: layout, letters and their way to OpenGL.

#include "benchmark.h"
#include "measured_display.h"

#include "game/app/start/scenes.h"
#include "gui/screen.h"
#include "scene/tree.h"
#include "system/window.h"

#include <vector>

static const Benchmark INTERFACE{"interface", [] {
                                     Tree tree;
                                     Display& display = measured_display(tree);
                                     Window window(display, true);
                                     if (!window)
                                         return;
                                     tree.has_display = true;
                                     Screen screen(tree.root());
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
                                     std::sort(clock.begin(), clock.end());
                                     std::sort(work.begin(), work.end());
                                     report(
                                         "heads-up display, a frame at 960 x 540", median(clock), "ms", "budget 1.5");
                                     report("  processor time of all threads", median(work), "ms");
                                 }};
