#include "input/input.h"

#include "input/keys.h"
#include "scene/tree.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace {

const Action WALK{"test_walk", {Binding::key(Keys::W), Binding::key(Keys::UP)}};
const Action HOP{"test_hop", {Binding::key(Keys::SPACE), Binding::mouse(1), Binding::wheel(-1)}};
const Action PULL{"test_pull", {Binding::pad(PadAxis::RIGHT_TRIGGER, 1, 0.3f)}};

struct Stage {
    Tree tree;
    Input& input = tree.keep<Input>();
    bool interface_takes = false;

    bool send(SDL_Event e)
    {
        return input.handle(e, [this](const SDL_Event&) { return interface_takes; });
    }
    bool key(int place, bool down, bool repeat = false)
    {
        SDL_Event e{};
        e.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        e.key.keysym.scancode = static_cast<SDL_Scancode>(place);
        e.key.repeat = repeat;
        return send(e);
    }
};

struct Jumper : Node {
    int jumps = 0, steps_held = 0;
    void step(double) override
    {
        jumps += tree().keep<Input>().pressed(HOP);
        steps_held += tree().keep<Input>().held(HOP);
    }
};

// Frames may hold no step, one, or several; a press is heard once all the same, and never lost.
TEST(Input, APressIsHeardInOneStep)
{
    for (double frame : {1 / 240.0, 1 / 60.0, 1 / 15.0}) {
        Stage stage;
        Jumper& jumper = stage.tree.root().add<Jumper>();
        stage.tree.advance(frame);
        for (int i = 0; i < 3; ++i) {
            stage.key(Keys::SPACE, true);
            stage.key(Keys::SPACE, true, true);
            if (i == 2) // let go before any step
                stage.key(Keys::SPACE, false);
            for (double t = 0; t < 0.2; t += frame)
                stage.tree.advance(frame);
            stage.key(Keys::SPACE, false);
        }
        EXPECT_EQ(jumper.jumps, 3) << "frames of " << frame;
        EXPECT_NEAR(jumper.steps_held, 2 * 12 + 1, 8);
    }
}

TEST(Input, EachSourceLetsGoOnlyOfItself)
{
    Stage stage;
    Node& stick = stage.tree.root().add<Node>();
    stage.key(Keys::W, true);
    stage.key(Keys::UP, true);
    stage.input.feed(WALK, stick, 0.4);
    stage.key(Keys::W, false);
    EXPECT_EQ(stage.input.strength(WALK), 1);
    stage.key(Keys::UP, false);
    EXPECT_EQ(stage.input.strength(WALK), 0.4);
    stick.remove();
    EXPECT_EQ(stage.input.strength(WALK), 0) << "a source that is gone holds nothing";
    stage.key(Keys::W, true);
    std::vector<Binding> more = WALK.usual();
    more.push_back(Binding::pad(PadButton::A, 5));
    stage.input.bind(WALK, more);
    EXPECT_EQ(stage.input.strength(WALK), 1) << "a controller comes while the key is down";
    stage.input.bind(WALK, {Binding::key(Keys::UP)});
    EXPECT_EQ(stage.input.strength(WALK), 0) << "that key does something else now";
    stage.input.bind(WALK, WALK.usual());
    stage.key(Keys::W, true);
    SDL_Event away{};
    away.type = SDL_WINDOWEVENT;
    away.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    stage.send(away);
    EXPECT_FALSE(stage.input.held(WALK) && stage.input.strength(WALK) > 0) << "the release goes to another window";
}

TEST(Input, EarlyOnesThenInterfaceThenGame)
{
    Stage stage;
    Node &early = stage.tree.root().add<Node>(), &game = stage.tree.root().add<Node>();
    std::string heard;
    stage.input.listen(early, Input::BEFORE_INTERFACE, [&](const InputEvent& e) {
        heard += "early ";
        return e.is_key(Keys::F11);
    });
    stage.input.listen(game, Input::AFTER_INTERFACE, [&](const InputEvent& e) {
        heard += e.presses(HOP) ? "hop " : e.releases(HOP) ? "landed " : "other ";
        return false;
    });
    EXPECT_TRUE(stage.key(Keys::F11, true));
    stage.key(Keys::SPACE, true);
    stage.interface_takes = true;
    stage.key(Keys::W, true);
    EXPECT_EQ(stage.input.strength(WALK), 0) << "what is typed moves nobody";
    stage.key(Keys::SPACE, false);
    EXPECT_EQ(stage.input.strength(HOP), 0) << "but a release always counts";
    EXPECT_EQ(heard, "early early hop early early ");
    heard = "";
    stage.interface_takes = false;
    stage.input.feed(HOP, game, 1);
    stage.input.feed(HOP, game, 1);
    stage.input.feed(HOP, game, 0);
    EXPECT_EQ(heard, "hop landed ");
}

TEST(Input, CapturedMouseBelongsToTheGame)
{
    Stage stage;
    Node& game = stage.tree.root().add<Node>();
    double turned = 0;
    stage.input.listen(game, Input::AFTER_INTERFACE, [&](const InputEvent& e) {
        turned += e.kind == InputEvent::MOTION ? e.by.x : 0;
        return false;
    });
    stage.interface_takes = true;
    SDL_Event e{};
    e.type = SDL_MOUSEMOTION;
    e.motion.xrel = 7;
    stage.send(e);
    EXPECT_EQ(turned, 0);
    stage.input.capture_mouse(true);
    stage.send(e);
    EXPECT_EQ(turned, 7);
    e = {};
    e.type = SDL_MOUSEWHEEL;
    e.wheel.preciseY = -0.5f; // fine wheels and touchpads
    stage.send(e);
    stage.tree.advance(Tree::STEP);
    EXPECT_FALSE(stage.input.pressed(HOP));
    e.wheel.y = -1;
    stage.send(e);
    stage.tree.advance(Tree::STEP);
    EXPECT_TRUE(stage.input.pressed(HOP));
    stage.tree.advance(Tree::STEP);
    EXPECT_FALSE(stage.input.held(HOP));
}

TEST(Input, Controllers)
{
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    {
        Stage stage;
        std::string changes;
        stage.input.on_pads_change(stage.tree.root(), [&](const Pad&, bool came) { changes += came ? "+" : "-"; });
        const auto pump = [&] {
            SDL_Event e;
            while (SDL_PollEvent(&e))
                stage.send(e);
        };
        pump();
        ASSERT_EQ(stage.input.pads().size(), 1u);
        const Pad pad = stage.input.pads()[0];
        SDL_Joystick* device = SDL_JoystickFromInstanceID(pad.id);
        const auto pull = [&](int value) {
            SDL_JoystickSetVirtualAxis(device, 5, Sint16(value));
            SDL_JoystickUpdate();
            pump();
        };
        pull(-16000); // a quarter
        EXPECT_EQ(stage.input.strength(PULL), 0);
        pull(16000);
        EXPECT_NEAR(stage.input.strength(PULL), 0.74, 0.02);
        EXPECT_NEAR(stage.input.pad_axis(pad.id, int(PadAxis::RIGHT_TRIGGER)), 0.74, 0.02);
        SDL_JoystickDetachVirtual(index);
        pump();
        EXPECT_EQ(changes, "+-");
        EXPECT_EQ(stage.input.strength(PULL), 0) << "pulled out while held";
    }
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

TEST(Input, UnknownControllerAtRestIsNamedLater)
{
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
    SDL_VirtualJoystickDesc old{};
    old.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    old.type = SDL_JOYSTICK_TYPE_FLIGHT_STICK;
    old.naxes = 4;
    old.nbuttons = 12;
    old.vendor_id = 0x1234;
    old.product_id = 0x77;
    const int index = SDL_JoystickAttachVirtualEx(&old);
    ASSERT_GE(index, 0) << SDL_GetError();
    SDL_Joystick* lever = SDL_JoystickOpen(index);
    SDL_JoystickSetVirtualAxis(lever, 3, 32767);
    SDL_JoystickClose(lever);
    {
        Stage stage;
        for (SDL_Event e; SDL_PollEvent(&e);)
            stage.send(e);
        ASSERT_EQ(stage.input.pads().size(), 1u);
        EXPECT_FALSE(stage.input.pads()[0].is_known);
        EXPECT_EQ(stage.input.pad_axis(stage.input.pads()[0].id, 3), 0) << "nobody pushes a lever that lies at its end";
        stage.input.add_pad_mapping(stage.input.pads()[0].guid + ",Altes Gamepad,a:b2,leftx:a0,lefty:a1,");
        ASSERT_EQ(stage.input.pads().size(), 1u);
        EXPECT_TRUE(stage.input.pads()[0].is_known);
        SDL_JoystickDetachVirtual(index);
    }
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

} // namespace
