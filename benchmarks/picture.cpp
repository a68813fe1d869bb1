// What a frame of the town costs: by the clock, and in processor time against the least that all solid triangles in its
// view can cost, hidden ones too.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/scenes.h"
#include "game/core/graphics_settings.h"
#include "render/render_settings.h"
#include "system/command_line.h"
#include "system/give_back_memory.h"
#include "system/sparse_blocks.h"

#include <algorithm>
#include <map>

namespace {

void measure()
{
    share_heap(); // as every client does
    use_sparse_blocks();
    MeasuredWindow window;
    if (!window)
        return;
    Tree& tree = window.tree;
    const std::string place = "estate"; // one of town_preview.cpp
    tree.keep<CommandLine>().game = {"--place=" + place, "--hour=12", "--season=0", "--deserted"}; // equal on all days
    const double start = milliseconds();
    tree.change_scene(find_scene("town")->build);
    tree.advance(Tree::STEP);
    report("building the town", milliseconds() - start, "ms");
    const double first = milliseconds();
    window.draw();
    report("the first picture", milliseconds() - first, "ms", "reads textures, makes programs");
    for (int i = 0; i < 60; ++i) // plants grow one square a frame
        tree.advance(Tree::STEP);

    const struct {
        const char* name;
        GraphicsSettings::Quality quality;
        double most; // times the flat pass
    } STEPS[] = {{"low", GraphicsSettings::LOW, 2.8}, {"medium", GraphicsSettings::MEDIUM, 3.6},
        {"high", GraphicsSettings::HIGH, 4}};
    for (const auto& step : STEPS) {
        GraphicsSettings& settings = tree.keep<GraphicsSettings>();
        settings.quality = step.quality;
        settings.apply();
        for (int known = -1, i = 0; i < 12 || known != tree.keep<RenderFigures>().programs; ++i) { // all are made
            known = tree.keep<RenderFigures>().programs;
            window.draw();
        }
        std::vector<double> clock, work, flat, thread;
        RenderFigures figures;
        for (int i = 0; i < 30; ++i) {
            const double began = milliseconds(), busy = processor_milliseconds(), own = thread_milliseconds();
            window.draw();
            thread.push_back(thread_milliseconds() - own);
            clock.push_back(milliseconds() - began);
            work.push_back(processor_milliseconds() - busy);
            figures = tree.keep<RenderFigures>();
            tree.keep<RenderSettings>().draws_hidden = true;
            window.draw();
            tree.keep<RenderSettings>().draws_hidden = false;
            const double before = processor_milliseconds();
            window.renderer->draw_flat();
            window.finish();
            flat.push_back(processor_milliseconds() - before);
        }
        report(std::string(step.name) + ", a frame at 960 x 540", median(clock), "ms",
            std::to_string(figures.draws) + " draws, " + std::to_string(figures.triangles) + " triangles");
        report("  processor time of the main thread", median(thread), "ms");
        report("  of all threads", median(work), "ms");
        report(std::string(step.name) + ", times the flat pass", median(work) / median(flat), "x",
            "no more than " + std::to_string(step.most).substr(0, 3));
        tree.keep<RenderSettings>().times_stages = true;
        std::map<std::string, std::vector<double>> times;
        for (int i = 0; i < 9; ++i) {
            window.draw();
            for (const RenderFigures::Stage& stage : tree.keep<RenderFigures>().stages)
                times[stage.name].push_back(stage.milliseconds);
        }
        tree.keep<RenderSettings>().times_stages = false;
        for (const RenderFigures::Stage& stage : tree.keep<RenderFigures>().stages)
            if (std::string(stage.name) != "before")
                report(std::string("  ") + stage.name, median(times[stage.name]), "ms");
        report("  (the flat pass)", median(flat), "ms", "processor time, as the stages");
    }
}

const Benchmark PICTURE("picture", measure);

} // namespace
