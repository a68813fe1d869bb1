// What the houses that one can enter cost: to build, and in a frame, seen from the street and from a room.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/scenes.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object_list.h"
#include "game/maps/houses/template_house.h"
#include "game/maps/town/city_model.h"
#include "render/camera.h"
#include "render/render_settings.h"
#include "system/command_line.h"

namespace {

std::vector<TemplateHouse*> houses(GameWorld& world)
{
    std::vector<TemplateHouse*> all;
    for (Node& child : world.children())
        if (auto* house = dynamic_cast<TemplateHouse*>(&child))
            all.push_back(house);
    return all;
}

void measure()
{
    MeasuredWindow window;
    if (!window)
        return;
    Tree& tree = window.tree;
    tree.keep<CommandLine>().game = {"--hour=12", "--deserted"};
    tree.change_scene(find_scene("town")->build);
    tree.advance(Tree::STEP);
    GameWorld& world = *tree.scene<GameWorld>();

    const std::vector<TemplateHouse*> old = houses(world);
    CityModel& city = *city_model(world);
    for (TemplateHouse* house : old) {
        city.child<CityMesh>(house->name().substr(std::string("TemplateHouse_").size()))->set_replaced(false);
        house->remove();
    }
    tree.advance(Tree::STEP);
    const double start = thread_milliseconds();
    TemplateHouse::build_all(world, city, map_objects(world));
    report("a house built", (thread_milliseconds() - start) / double(old.size()), "ms",
        std::to_string(old.size()) + " of them, budget 20");

    const struct {
        const char* name;
        Vector3 eye, at;
    } VIEWS[] = {
        {"from the street", {-10, 1.75f, -32}, {-8, 2.5f, -17}},
        {"across the square", {-172, 1.75f, -42}, {-172, 2, -20}},
    };
    for (GraphicsSettings::Quality quality : {GraphicsSettings::LOW, GraphicsSettings::HIGH}) {
        tree.keep<GraphicsSettings>().quality = quality;
        tree.keep<GraphicsSettings>().apply();
        for (const auto& view : VIEWS) {
            Camera& camera = *current_camera(tree);
            camera.position = view.eye;
            camera.look_at(view.at);
            double cost[2] = {};
            for (bool with_houses : {false, true}) {
                for (TemplateHouse* house : houses(world))
                    house->is_shown = with_houses;
                std::vector<double> times;
                for (int i = 0; i < 45; ++i) {
                    tree.advance(Tree::STEP);
                    const double before = processor_milliseconds();
                    window.draw();
                    if (i >= 20)
                        times.push_back(processor_milliseconds() - before);
                }
                cost[with_houses] = median(times);
            }
            report(std::string(quality == GraphicsSettings::LOW ? "low, " : "high, ") + view.name, cost[1] - cost[0],
                "ms", "processor time of all threads, of " + std::to_string(cost[1]).substr(0, 5));
        }
    }
}

const Benchmark HOUSES("houses", measure);

} // namespace
