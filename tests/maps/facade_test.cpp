#include "game/maps/city/facade_materials.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "render/renderer.h"
#include "scene/tree.h"
#include "system/display.h"
#include "system/window.h"

#include <gtest/gtest.h>

// A wall whose shader a driver refuses is simply not there.
TEST(Facades, EachKindOfWallHidesWhatIsBehind)
{
    Display display;
    display.width = 64;
    display.height = 48;
    Window window(display, true);
    if (!window)
        GTEST_SKIP() << "no OpenGL on this machine";
    Renderer renderer;
    Tree tree;
    tree.has_display = true;
    tree.change_scene([] { return Owned<Node>(make<Node3D>("World")); });
    tree.advance(Tree::STEP);
    auto& world = static_cast<Node3D&>(*tree.scene());
    auto& air = world.add<Environment>();
    air.background = Environment::COLOR;
    air.background_color = {1, 0, 1};
    air.has_fog = air.has_glow = false;
    Camera& camera = world.add<Camera>();
    camera.position = {0, 3, 5};
    camera.make_current();

    for (const char* kind : {"", "BRICK", "GABLE", "SHOP", "PLAIN", "OPENING"}) {
        Surface wall;
        wall.add_quad({-10, 0, 0}, {-10, 6, 0}, {10, 6, 0}, {10, 0, 0}, {0.9, 0.9, 0.9});
        wall.texture_places = {{20, 0}, {20, 6}, {0, 6}, {0, 0}};
        wall.extra[0].assign(4, {20, 6, -9, 0.3f});
        wall.extra[1].assign(4, {2, 6, 0, 0});
        wall.material = facade_material(world, kind);
        auto& seen = world.add<MeshInstance>("Wand", share<Mesh>(std::move(wall)));
        for (auto quality : {RenderSettings::LOW, RenderSettings::MEDIUM, RenderSettings::HIGH}) {
            tree.keep<RenderSettings>().quality = quality;
            renderer.draw(tree, display.width, display.height);
            const Color middle = renderer.read().at(32, 24);
            EXPECT_LT(middle.r + middle.b - 2 * middle.g, 0.5) << kind << ", step " << quality;
        }
        seen.remove();
    }
}
