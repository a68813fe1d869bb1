// What a client holds at most on a walk through the town, on which it turns round everywhere.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/scenes.h"
#include "game/core/graphics_settings.h"
#include "render/camera.h"
#include "render/render_settings.h"
#include "system/command_line.h"
#include "system/give_back_memory.h"
#include "system/sparse_blocks.h"

#include <cmath>
#include <fstream>

namespace {

double held(const std::string& word) // as the system counts it
{
    std::ifstream file("/proc/self/status");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(word))
            return std::stod(line.substr(word.size())) / 1024;
    return 0;
}

void measure()
{
    share_heap(); // as every client does
    use_sparse_blocks();
    MeasuredWindow window;
    if (!window)
        return;
    Tree& tree = window.tree;
    tree.keep<CommandLine>().game = {"--place=estate", "--hour=12", "--season=0"};
    GraphicsSettings& settings = tree.keep<GraphicsSettings>();
    settings.quality = GraphicsSettings::HIGH;
    settings.apply();
    tree.change_scene(find_scene("town")->build);
    tree.advance(Tree::STEP);
    report("when the town stands", held("VmRSS:"), "MB");
    constexpr Vector3 PLACES[]
        = {{14, 1.75f, 20.5f}, {78, 1.75f, 40}, {224, 1.75f, -4}, {-60, 1.75f, -118}, {-124, 1.75f, 60},
            {-186, 1.75f, 112}, {-322, 1.75f, -668}, {-366, 1.75f, -668}, {-700, 1.75f, -985}, {-147, 2.2f, -1402}};
    for (const Vector3& place : PLACES)
        for (int turn = 0; turn < 16; ++turn) {
            Camera& camera = *current_camera(tree);
            const float angle = 0.3927f * static_cast<float>(turn);
            camera.position = place;
            camera.look_at(place + Vector3{std::sin(angle), 0, std::cos(angle)});
            for (int i = 0; i < 4; ++i) {
                tree.advance(5 * Tree::STEP);
                window.draw();
            }
        }
    report(
        "after a walk", held("VmRSS:"), "MB", std::to_string(tree.keep<RenderFigures>().programs) + " programs made");
    report("  at most", held("VmHWM:"), "MB", "no more than 900");
}

const Benchmark MEMORY("memory", measure);

} // namespace
