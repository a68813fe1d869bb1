// What a frame of the town costs: by the clock, and in processor time against the least that the same triangles can cost.

#include "benchmark.h"

#include "game/core/scenes.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "render/renderer.h"
#include "render/static_batch.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/window.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

// As many houses, trees and things as the town has, where a street crosses the old market.
class TownStandIn : public Node3D {
    void ready() override
    {
        add<Environment>();
        DirectionalLight& sun = add<DirectionalLight>("Sun");
        sun.rotation = {-0.8f, 0.6f, 0};
        StaticBatch houses(true);
        if (const auto town = Model::load("models/wendelmoor.glb"))
            houses.add(*town, {});
        houses.place_in(*this);
        for (int kind = 1; kind <= 3; ++kind) {
            const auto tree = Model::load("objects/Baum/Tree-0" + std::to_string(kind) + "-1.glb");
            if (!tree)
                continue;
            std::vector<InstancedMesh::Instance> copies;
            for (int i = 0; i < 1200; ++i) {
                const float angle = static_cast<float>(i) * 2.399963f, away = 12 + std::sqrt(static_cast<float>(i)) * 11;
                copies.push_back({Transform::of({std::cos(angle + static_cast<float>(kind)) * away, 0,
                                      std::sin(angle + static_cast<float>(kind)) * away},
                                      {0, angle, 0}), {}, {}});
            }
            for (const Model::Part& part : tree->parts)
                if (part.mesh)
                    add<InstancedMesh>("Bäume", part.mesh).set(copies);
        }
        if (const auto van = Model::load("objects/Fahrzeuge/jumper.glb"))
            for (int i = 0; i < 30; ++i)
                adopt(build_model(*van)).position = {static_cast<float>(i % 10) * 8 - 40, 0, static_cast<float>(i / 10) * 20 - 30};
        for (int i = 0; i < 100; ++i)
            add<PointLight>("Lampe").position = {static_cast<float>(i % 10) * 20 - 100, 4, static_cast<float>(i / 10) * 20 - 100};
        Camera& camera = add<Camera>();
        camera.position = {0, 1.7f, 0};
        camera.make_current();
    }
};

double median(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}

void measure()
{
    Tree tree;
    Display& display = tree.keep<Display>();
    display.width = 960;
    display.height = 540;
    Window window(display, true);
    if (!window)
        return;
    Renderer renderer;
    const SceneEntry* town = find_scene("town");
    tree.change_scene([&] { return town ? town->build() : Owned<Node>(make<TownStandIn>()); });
    tree.advance(Tree::STEP);

    const struct {
        const char* name;
        RenderSettings::Quality quality;
        double most; // times the flat pass
    } STEPS[] = {{"low", RenderSettings::LOW, 4}, {"medium", RenderSettings::MEDIUM, 5.5}, {"high", RenderSettings::HIGH, 6.5}};
    for (const auto& step : STEPS) {
        tree.keep<RenderSettings>().quality = step.quality;
        std::vector<double> clock, work, flat, chosen;
        for (int i = 0; i < 30; ++i) {
            const double start = milliseconds(), busy = processor_milliseconds();
            renderer.draw(tree, display.width, display.height);
            chosen.push_back(milliseconds() - start);
            window.finish();
            clock.push_back(milliseconds() - start);
            work.push_back(processor_milliseconds() - busy);
            const double before = processor_milliseconds();
            renderer.draw_flat();
            window.finish();
            flat.push_back(processor_milliseconds() - before);
        }
        const RenderFigures figures = tree.keep<RenderFigures>();
        report(std::string(step.name) + ", a frame at 960 x 540", median(clock), "ms",
            std::to_string(figures.draws) + " draws, " + std::to_string(figures.triangles) + " triangles, main thread "
                + std::to_string(median(chosen)) + " ms");
        report(std::string(step.name) + ", times the flat pass", median(work) / median(flat), "x",
            "no more than " + std::to_string(step.most).substr(0, 3));
        tree.keep<RenderSettings>().times_stages = true;
        std::map<std::string, std::vector<double>> times;
        for (int i = 0; i < 9; ++i) {
            renderer.draw(tree, display.width, display.height);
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
