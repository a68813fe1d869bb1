#include "game/app/previews/lookout.h"
#include "game/app/previews/shock_preview.h"
#include "game/app/start/scenes.h"
#include "input/input.h"
#include "scene/tree.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <gtest/gtest.h>

namespace {

void run(Tree& tree, double seconds)
{
    for (double time = 0; time < seconds; time += Tree::STEP)
        tree.advance(Tree::STEP);
}

// They are started over remote lines, too.
TEST(Scenes, RunWithoutADisplay)
{
    for (const char* name : {"antidrone", "badges", "cat", "costumes", "headgear", "people", "robes", "shock", "sight",
             "soldier", "wardrobe", "weapons", "weather"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(find_scene(name));
        Tree tree;
        tree.change_scene([name] { return find_scene(name)->build(); });
        run(tree, 0.5);
        EXPECT_TRUE(tree.scene());
    }
}

struct Ground {
    Ground()
    {
        tree.change_scene([] { return make<ShockPreview>(); });
        run(tree, 0.1);
        scene = tree.scene<ShockPreview>();
    }
    int hurt() const
    {
        const std::vector<int> health = scene->target_health();
        return int(
            std::count_if(health.begin(), health.end(), [](int left) { return left < ShockPreview::MOST_HEALTH; }));
    }
    Tree tree;
    ShockPreview* scene;
};

TEST(ShockPreview, ABeamHurtsWhatItMeetsThreeTimesASecond)
{
    Ground ground;
    for (int i = 0; i < 3; ++i)
        ground.scene->fire_beam();
    EXPECT_EQ(ground.scene->target_health()[0], 60);
    EXPECT_EQ(ground.scene->message(), "Strahl-Treffer: -40");
    for (int i = 0; i < 4; ++i) {
        run(ground.tree, 0.4);
        ground.scene->fire_beam();
    }
    EXPECT_EQ(ground.scene->target_health()[0], 0);
    EXPECT_EQ(ground.hurt(), 1);
}

TEST(ShockPreview, ABallGoesOffWhereItIsShotOrStrikesOrEnds)
{
    Ground ground;
    ground.scene->fire_ball();
    run(ground.tree, 0.5);
    ground.scene->fire_beam();
    EXPECT_EQ(ground.scene->balls_in_flight(), 0);
    EXPECT_EQ(ground.scene->message(), "COMBO 15 m! 1 Ziele und du selbst (Friendly Fire, -60)");
    EXPECT_EQ(ground.scene->player_health(), 40);

    ground.scene->reset();
    run(ground.tree, 1);
    ground.scene->fire_ball();
    run(ground.tree, 2);
    EXPECT_EQ(ground.scene->message(), "COMBO 10 m! 2 Ziele");
    EXPECT_EQ(ground.scene->player_health(), 100);

    ground.scene->reset();
    ground.scene->eye().set_turn(0, 1);
    ground.scene->fire_ball();
    run(ground.tree, 8);
    EXPECT_EQ(ground.scene->balls_in_flight(), 1);
    run(ground.tree, 0.5);
    EXPECT_EQ(ground.scene->message(), "COMBO 25 m! 0 Ziele");
}

TEST(Lookout, TurnsOnlyWhileItsButtonIsHeldIfItHasOne)
{
    Tree tree;
    tree.change_scene([] {
        auto scene = make<Node3D>();
        scene->add<Lookout>(Vector3{}, Lookout::Manner{Lookout::RIGHT, 0.003, 1.4});
        return scene;
    });
    run(tree, 0.1);
    const Lookout& eyes = *tree.scene()->find<Lookout>();
    const auto button = [&](std::uint32_t type, int number) {
        SDL_Event event{};
        event.type = type;
        event.button.button = std::uint8_t(number);
        tree.keep<Input>().handle(event);
    };
    const auto move = [&](int right, int down) {
        SDL_Event event{};
        event.type = SDL_MOUSEMOTION;
        event.motion.xrel = right;
        event.motion.yrel = down;
        tree.keep<Input>().handle(event);
    };
    move(100, 0);
    button(SDL_MOUSEBUTTONDOWN, Lookout::LEFT);
    move(100, 0);
    EXPECT_EQ(eyes.yaw, 0);
    button(SDL_MOUSEBUTTONDOWN, Lookout::RIGHT);
    move(100, 10000);
    button(SDL_MOUSEBUTTONUP, Lookout::RIGHT);
    move(100, -500);
    EXPECT_NEAR(eyes.yaw, -0.3, 1e-6);
    EXPECT_NEAR(eyes.pitch, -1.4, 1e-6);
}

} // namespace
