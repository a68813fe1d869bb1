#include "models/shapes.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/gpu_textures.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/offscreen_view.h"
#include "render/render_settings.h"
#include "render/renderer.h"
#include "render/static_batch.h"
#include "scene/tree.h"
#include "system/display.h"
#include "system/window.h"

#include <gtest/gtest.h>

#include <chrono>
#include <epoxy/gl.h>
#include <thread>

namespace {

// A wall that fills the view, and what stands before it. Pictures are small: the colours are what counts.
class PictureTest : public testing::Test {
protected:
    void SetUp() override
    {
        display.width = 64;
        display.height = 48;
        window = make<Window>(display, true);
        if (!*window)
            GTEST_SKIP() << "no OpenGL on this machine";
        renderer = make<Renderer>();
        tree.has_display = true;
        tree.change_scene([] { return Owned<Node>(make<Node3D>("World")); });
        tree.advance(Tree::STEP);
        world = static_cast<Node3D*>(tree.scene());
        air = &world->add<Environment>();
        air->background = Environment::COLOR;
        air->has_fog = air->has_glow = false;
        Camera& camera = world->add<Camera>();
        camera.position = {0, 0, 5};
        camera.make_current();
    }

    MeshInstance& plate(Color color, float z, float size = 20)
    {
        auto look = share<Material>();
        look->albedo = color;
        look->is_unshaded = true;
        MeshInstance& made = world->add<MeshInstance>("Platte", share<Mesh>(make_plate(size, size)));
        made.material = look;
        made.position.z = z;
        return made;
    }
    Color seen(int x = 32, int y = 24)
    {
        renderer->draw(tree, display.width, display.height);
        return renderer->read().at(x, y);
    }

    Tree tree;
    Display display;
    Owned<Window> window;
    Owned<Renderer> renderer;
    Node3D* world = nullptr;
    Environment* air = nullptr;
};

void expect_color(Color seen, Color wanted, const char* what)
{
    for (auto [a, b] : {std::pair{seen.r, wanted.r}, {seen.g, wanted.g}, {seen.b, wanted.b}})
        EXPECT_NEAR(a * 255, b * 255, 2.5) << what;
}

} // namespace

TEST_F(PictureTest, ColoursComeOutAsWritten)
{
    const Color wanted{0.2, 0.7, 0.4};
    plate(wanted, 0);
    for (auto quality : {RenderSettings::LOW, RenderSettings::MEDIUM, RenderSettings::HIGH}) {
        tree.keep<RenderSettings>().quality = quality;
        expect_color(seen(), wanted, "unshaded");
    }
}

TEST_F(PictureTest, LayersDistancesAndOrderDecideWhatIsSeen)
{
    const Color red{0.8, 0.1, 0.1}, green{0.1, 0.8, 0.1};
    plate(red, 0);
    MeshInstance& front = plate(green, 1);
    expect_color(seen(), green, "the nearer one hides the other");
    front.layers = 2;
    current_camera(tree)->layers = ~2u;
    expect_color(seen(), red, "not on a layer of the camera");
    front.layers = 1;
    front.to = 3; // it stands 4 m away
    expect_color(seen(), red, "too far away");
    front.to = 0;
    front.shadow = Visual::ONLY;
    expect_color(seen(), red, "only its shadow");
    front.shadow = Visual::CASTS;
    front.rotation.y = 3.1416f;
    expect_color(seen(), red, "from behind");
    front.scale.x = -1;
    expect_color(seen(), red, "mirrored, its front still looks away");
    front.rotation.y = 0;
    expect_color(seen(), green, "mirrored");
}

TEST_F(PictureTest, RoundPlatesSinkIntoWalls)
{
    constexpr Color GREEN{0.2, 0.6, 0.2}, RED{0.7, 0.2, 0.2};
    plate(GREEN, 0);
    MeshInstance& puff = plate(RED, 0);
    puff.material->blend = Material::ALPHA;
    puff.material->switches = "ROUND_PLATE=1.0";
    puff.position.z = 1.2f;
    expect_color(seen(), RED, "before the wall");
    puff.position.z = 0;
    const Color half = seen();
    EXPECT_TRUE(half.r > 0.3 && half.g > 0.3) << half.r << " " << half.g;
    puff.position.z = -1.2f;
    expect_color(seen(), GREEN, "behind it");
}

TEST_F(PictureTest, TheSunMakesShadows)
{
    air->ambient_energy = 0.2f;
    DirectionalLight& sun = world->add<DirectionalLight>("Sun");
    sun.rotation = {-0.6f, 0, 0}; // from above and behind the camera
    MeshInstance& wall = plate({0.5, 0.5, 0.5}, 0);
    wall.material->is_unshaded = false;
    const double lit = seen().g;
    MeshInstance& roof = world->add<MeshInstance>("Dach", share<Mesh>(make_box({8, 0.2f, 8})));
    roof.position = {0, 4, 3};
    EXPECT_LT(seen().g, lit * 0.7);
    roof.shadow = Visual::NONE;
    EXPECT_NEAR(seen().g, lit, 0.01);
}

TEST_F(PictureTest, LampsMakeShadowsInAllDirections)
{
    air->ambient_energy = 0.1f;
    plate({0.5, 0.5, 0.5}, 0).material->is_unshaded = false;
    PointLight& lamp = world->add<PointLight>("Lampe");
    lamp.position = {0, 0, 2};
    lamp.has_shadow = true;
    MeshInstance& lid = world->add<MeshInstance>("Deckel", share<Mesh>(make_box({0.8f, 0.8f, 0.1f})));
    lid.shadow = Visual::ONLY;
    const Vector3 turns[] = {{0, 0, 0}, {0, 1.57f, 0}, {0, 3.14f, 0}, {0, -1.57f, 0}, {1.57f, 0, 0}, {-1.57f, 0, 0}};
    for (const Vector3& turn : turns) {
        world->rotation = turn;
        lid.position = {0, 0, -5}; // behind the wall
        const double lit = seen(26, 18).g;
        lid.position = {-0.45f, 0.45f, 1};
        EXPECT_LT(seen(26, 18).g, lit * 0.6) << turn.x << ", " << turn.y;
        for (auto [x, y] : {std::pair{37, 18}, {26, 29}, {37, 29}})
            EXPECT_NEAR(seen(x, y).g, lit, 0.02) << turn.x << ", " << turn.y << ": " << x << ", " << y;
    }
}

TEST_F(PictureTest, WholeProgramsShowTheSame)
{
    plate({0.5, 0.5, 0.5}, 0).material->is_unshaded = false;
    DirectionalLight& sun = world->add<DirectionalLight>("Sun");
    sun.rotation = {-0.6f, 0.3f, 0};
    SpotLight& lamp = world->add<SpotLight>("Lampe");
    for (const float sunshine : {1.f, 0.2f, 0.f})
        for (const bool has_lamp : {false, true}) {
            sun.energy = sunshine;
            lamp.energy = has_lamp ? 0.5f : 0;
            lamp.position = {0, 0, 3};
            tree.keep<RenderSettings>().has_whole_programs = false;
            const Color wanted = seen();
            tree.keep<RenderSettings>().has_whole_programs = true;
            expect_color(seen(), wanted, "whole");
        }
}

TEST_F(PictureTest, WhatNobodySeesYetHasItsPrograms)
{
    tree.keep<RenderSettings>().has_whole_programs = true;
    plate({0.5, 0.5, 0.5}, 0);
    seen(); // what any picture needs
    current_camera(tree)->remove();
    plate({0.5, 0.5, 0.5}, 1).material->is_unshaded = false;
    plate({0.5, 0.5, 0.5}, 2).material->blend = Material::ADD;
    const int before = tree.keep<RenderFigures>().programs;
    for (int i = 0; i < 5000 && tree.keep<RenderFigures>().programs < before + 2; ++i) {
        seen();
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // it pauses longer when the machine is busy
    }
    Camera& camera = world->add<Camera>();
    camera.position = {0, 0, 5};
    camera.make_current();
    const int made = tree.keep<RenderFigures>().programs;
    EXPECT_GE(made, before + 2);
    seen();
    EXPECT_EQ(tree.keep<RenderFigures>().programs, made);
}

TEST_F(PictureTest, LargeFilesReachTheChipInPartsButWhole)
{
    GpuTextures chip;
    const Shared<Texture> large = Texture::load("textures/shop/waren.jpg"), small = share<Texture>(Pixels(1, 1, WHITE));
    const unsigned white = chip.id({});
    int pictures = 0;
    do {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        chip.prepare({&large, &small});
    } while (chip.id(large) == white && ++pictures < 30000);
    EXPECT_GT(pictures, 4);
    Pixels wanted = large->read(), found;
    for (int level = 0; level < 3; ++level, wanted = wanted.halved()) {
        found = Pixels(wanted.width, wanted.height);
        glBindTexture(GL_TEXTURE_2D, chip.id(large));
        glGetTexImage(GL_TEXTURE_2D, level, GL_RGBA, GL_UNSIGNED_BYTE, found.rgba.data());
        EXPECT_TRUE(found.rgba == wanted.rgba) << level;
    }
}

TEST_F(PictureTest, OffscreenViewsShowTheirOwnWorldUpright)
{
    OffscreenView& view = world->add<OffscreenView>("Bild", 32, 32);
    view.add<Environment>().background = Environment::COLOR;
    Camera& camera = view.add<Camera>();
    camera.position.z = 2;
    view.camera = camera;
    auto look = share<Material>();
    look->is_unshaded = true;
    look->albedo = {0.9, 0.2, 0.2};
    MeshInstance& upper = view.add<MeshInstance>("Oben", share<Mesh>(make_plate(9, 4)));
    upper.position.y = 2;
    upper.material = look;
    MeshInstance& screen = plate(WHITE, 0, 9);
    screen.material->picture = view.picture();
    expect_color(seen(32, 12), {0.9, 0.2, 0.2}, "above");
    expect_color(seen(32, 36), BLACK, "below");
    expect_color(view.read().at(16, 8), {0.9, 0.2, 0.2}, "read back");
}

TEST_F(PictureTest, WhatIsMergedStaysInViewWithoutItsArrays)
{
    auto look = share<Material>();
    look->is_unshaded = true;
    look->albedo = {0.2, 0.7, 0.4};
    StaticBatch batch(true);
    batch.add_box({2, 2, 2}, Transform(), {look});
    batch.place_in(*world);
    for (int picture : {1, 2, 3}) {
        expect_color(seen(), look->albedo, "the box");
        expect_color(seen(1, 1), BLACK, "beside it");
        world->find<Camera>()->position.x = float(picture) * 0.1f;
    }
}
