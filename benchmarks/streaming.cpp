// What grass and plants that grow round a runner cost a frame of the main thread, against standing still.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/scenes.h"
#include "game/core/graphics_settings.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

namespace {

std::vector<double> frames(Tree& tree, int count, Vector3 way)
{
    std::vector<double> times;
    Camera& eye = *current_camera(tree);
    for (int i = 0; i < count; ++i) {
        eye.position += way;
        const double began = thread_milliseconds();
        tree.advance(Tree::STEP);
        times.push_back(thread_milliseconds() - began);
    }
    return times;
}

std::vector<double> a_minute_at_a_sprint(GraphicsSettings::Quality quality)
{
    Tree tree;
    measured_display(tree);
    tree.has_display = true; // though nothing is drawn
    tree.keep<GraphicsSettings>().quality = quality;
    tree.keep<CommandLine>().game = {"--hour=12", "--deserted", "--eye=-200,1.75,200", "--at=-200,1.75,0"};
    tree.change_scene(find_scene("town")->build);
    tree.advance(Tree::STEP);
    frames(tree, 600, {}); // all that is near has grown
    const double still = median(frames(tree, 300, {}));
    std::vector<double> run = frames(tree, 3600, {0, 0, -6.5f / 60});
    for (double& frame : run)
        frame -= still;
    return run;
}

void measure()
{
    for (auto [name, quality] : {std::pair{"low", GraphicsSettings::LOW}, std::pair{"high", GraphicsSettings::HIGH}}) {
        std::vector<double> least = a_minute_at_a_sprint(quality);
        for (int again = 0; again < 2; ++again) { // the machine's own pauses come at other frames each time
            const std::vector<double> run = a_minute_at_a_sprint(quality);
            for (std::size_t i = 0; i < least.size(); ++i)
                least[i] = std::min(least[i], run[i]);
        }
        report(std::string(name) + ", most that a runner's frame costs more",
            *std::max_element(least.begin(), least.end()), "ms", "no more than 5");
    }
}

const Benchmark STREAMING("streaming", measure);

} // namespace
