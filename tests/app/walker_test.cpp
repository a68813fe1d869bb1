#include "game/app/previews/walker.h"
#include "game/core/layers.h"
#include "input/input.h"
#include "input/keys.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace {

struct Place {
    Place()
    {
        tree.change_scene([]() -> Owned<Node> { return make<Node3D>("Platz"); });
        tree.advance(0.01);
        Triangles solid;
        solid.add_box({60, 1, 60}, Transform::at({0, -0.5f, 0}));
        solid.add_box({60, 6, 1}, Transform::at({0, 3, -10})); // a wall ahead
        tree.scene()->add<StaticBody>(Shape(solid), WORLD, "Boden");
        walker = &tree.scene()->add<Walker>(Walker::Manner{.flying_speed = 12, .widest = 20});
        walker->put({0, 0.1f, 0}, 0);
        run(0.5);
    }
    void key(int place, bool is_down)
    {
        SDL_Event event{};
        event.type = is_down ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.scancode = SDL_Scancode(place);
        tree.keep<Input>().handle(event);
    }
    void hold(std::initializer_list<int> keys, double seconds)
    {
        for (int place : keys)
            key(place, true);
        run(seconds);
        for (int place : keys)
            key(place, false);
        run(0.1);
    }
    void run(double seconds)
    {
        for (double t = 0; t < seconds; t += Tree::STEP)
            tree.advance(Tree::STEP);
    }
    Tree tree;
    Walker* walker;
};

} // namespace

TEST(Walker, GoesRoundAPlaceOnFootAndFliesThroughItsWalls)
{
    Place place;
    const Vector3& at = place.walker->position;
    place.hold({Keys::W}, 1);
    EXPECT_NEAR(at.z, -4, 0.3);
    place.hold({Keys::W, Keys::SHIFT}, 2);
    EXPECT_NEAR(at.z, -9.2, 0.2) << "the wall stops it";
    place.hold({Keys::G}, 0.1);
    place.hold({Keys::W, Keys::E}, 0.5);
    EXPECT_NEAR(at.z, -15.2, 0.6) << "nothing does";
    EXPECT_NEAR(at.y, 6, 0.6);
    place.hold({Keys::W}, 2);
    EXPECT_NEAR(at.z, -20, 0.01) << "the place ends there";
    place.hold({Keys::G}, 0.1);
    place.run(3);
    EXPECT_NEAR(at.y, 0, 0.05) << "back on its feet";
}
