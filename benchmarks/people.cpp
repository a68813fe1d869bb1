// What dressed people cost: to make them, to move them, to draw forty of them.

#include "benchmark.h"
#include "measured_window.h"

#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace {

constexpr int PEOPLE = 40;

std::string look_of(int number)
{
    const char* HAIR[] = {"201812", "5a3a20", "a87840", "d8b878", "703018"};
    std::string look = number % 2 ? "sex=m" : "sex=w";
    auto add = [&look](const char* key, int value) { look += std::string(" ") + key + "=" + std::to_string(value); };
    add("pants", number % 4);
    add("shirt", number / 2 % 4);
    add("carrier", number % 3 - 1);
    add("goggles", number % 5 - 1);
    add("cap", number % 7 == 0 ? number % 4 : -1);
    add("gloves", number % 4 - 1);
    add("hair", number % 5);
    return look + " haircol=" + HAIR[number % 5];
}

template<class Work>
double time_of(Work work)
{
    const double start = milliseconds();
    work();
    return milliseconds() - start;
}

template<class Work>
double work_of(Work work) // what else runs here hardly changes it
{
    const double start = thread_milliseconds();
    work();
    return thread_milliseconds() - start;
}

void measure()
{
    LookFigure::available(); // bodies and clips are read
    std::vector<double> first, again;
    std::vector<Owned<LookFigure>> crowd;
    for (int i = 0; i < PEOPLE; ++i) {
        const Record look = CharLook::decode(look_of(i));
        const bool is_known = LookFigure::is_cheap(look);
        (is_known ? again : first).push_back(work_of([&] { crowd.push_back(LookFigure::build(look, {.face = i})); }));
        again.push_back(work_of([&] { LookFigure::build(look, {.face = i + 100}); }));
    }
    report("somebody in clothes not seen before", median(first), "ms",
        "at most " + std::to_string(*std::max_element(first.begin(), first.end())));
    report("somebody in known clothes", median(again), "ms");

    std::vector<double> moves;
    for (int round = 0; round < 60; ++round)
        moves.push_back(work_of([&] {
            for (Owned<LookFigure>& figure : crowd) {
                figure->update(Tree::STEP, {.speed = 3, .hold = HOLD_RIFLE});
                figure->skeleton().update(Tree::STEP);
            }
        }));
    report("40 running with a rifle, a frame", median(moves), "ms");

    MeasuredWindow window;
    if (!window)
        return;
    Tree& tree = window.tree;
    tree.change_scene([] { return Owned<Node>(make<Node3D>("Platz")); });
    tree.advance(Tree::STEP);
    Node& scene = *tree.scene();
    scene.add<Environment>();
    scene.add<DirectionalLight>("Sonne").rotation = {-0.8f, 0.6f, 0};
    scene.add<MeshInstance>("Boden", share<Mesh>(make_floor(120, 120)));
    Camera& camera = scene.add<Camera>();
    camera.position = {0, 1.7f, 0};
    camera.make_current();

    struct Cost {
        double clock = 1e9, main_thread = 1e9;
    };
    auto frame = [&] { // the quickest: what else runs here only adds to it
        Cost cost;
        for (int i = 0; i < 25; ++i) {
            const double own = thread_milliseconds();
            cost.clock = std::min(cost.clock, time_of([&] { window.draw(); }));
            cost.main_thread = std::min(cost.main_thread, thread_milliseconds() - own);
        }
        return cost;
    };
    const RenderSettings::Quality qualities[] = {RenderSettings::LOW, RenderSettings::HIGH};
    Cost empty[2];
    for (int i : {0, 1}) {
        tree.keep<RenderSettings>().quality = qualities[i];
        empty[i] = frame();
    }
    std::vector<LookFigure*> standing;
    std::vector<double> steps;
    for (int i = 0; i < PEOPLE; ++i) { // as in a crowded street: some near, most further off
        const float away = 3 + float(i) * 0.9f, side = float(i * 7 % 11 - 5) / 5 * away * 0.55f;
        steps.push_back(time_of([&] { standing.push_back(&scene.adopt(std::move(crowd[i]))); }));
        standing.back()->position = {side, 0, -away};
        standing.back()->rotation.y = float(i);
    }
    for (const double start = milliseconds(); milliseconds() - start < 1000;) { // their pictures for afar are painted
        steps.push_back(time_of([&] { tree.advance(Tree::STEP); }));
        std::this_thread::sleep_for(std::chrono::duration<double>(Tree::STEP)); // as long as a player would wait
    }
    report("the longest step while 40 appear", *std::max_element(steps.begin(), steps.end()), "ms",
        "the first ones read cloth and skin");
    for (int i : {0, 1}) {
        tree.keep<RenderSettings>().quality = qualities[i];
        for (LookFigure* figure : standing)
            figure->update(Tree::STEP, {});
        const Cost full = frame();
        const RenderFigures figures = tree.keep<RenderFigures>();
        report(i ? "40 in view, high, added to a frame" : "40 in view, low, added to a frame",
            full.clock - empty[i].clock, "ms",
            std::to_string(figures.draws) + " draws, " + std::to_string(figures.triangles) + " triangles");
        report("  processor time of the main thread", full.main_thread - empty[i].main_thread, "ms",
            i ? "" : "no more than 8");
    }
}

const Benchmark MEASURED("people", measure);

} // namespace
