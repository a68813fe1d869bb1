#include "files/ini.h"
#include "game/core/match_rules.h"
#include "game/maps/houses/house_door.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_controls.h"
#include "game/screen/input/touch_controls.h"
#include "game/screen/windows/player_hud.h"
#include "game/screen/windows/player_windows.h"
#include "net/spawn_root.h"
#include "play/match.h"
#include "runtime/gui_stage.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

namespace {

TEST(TouchControls, FingersDoWhatKeysDo)
{
    Match match;
    PlayerCharacter& anna = match.add(10);
    Screen screen(anna.tree().root());
    screen.resize(1280, 720);
    Robot robot(anna.tree(), screen);
    PlayerWindows& windows = anna.add<PlayerWindows>(anna);
    windows.hud.apply_touch_layout(true);
    windows.add<TouchControls>(anna, windows);
    robot.wait(0.1);
    Input& input = anna.tree().keep<Input>();
    const auto finger = [&](Uint32 type, int number, double x, double y) {
        SDL_Event e{};
        e.type = type;
        e.tfinger.fingerId = number;
        e.tfinger.x = float(x / 1280);
        e.tfinger.y = float(y / 720);
        input.handle(e, [&](const SDL_Event& event) { return screen.handle(event); });
    };

    // The stick starts where the finger lands, and a full push ahead becomes a run.
    finger(SDL_FINGERDOWN, 1, 300, 500);
    finger(SDL_FINGERMOTION, 1, 350, 500);
    EXPECT_NEAR(input.strength(MOVE_RIGHT), 0.5, 0.01);
    finger(SDL_FINGERMOTION, 1, 300, 380);
    EXPECT_NEAR(input.strength(MOVE_FORWARD), 1, 0.01);
    EXPECT_FALSE(input.held(SPRINT));
    robot.wait(0.4);
    EXPECT_TRUE(input.held(SPRINT));

    // A second finger crouches and turns the view meanwhile.
    finger(SDL_FINGERDOWN, 2, 1280 - 220, 720 - 80);
    finger(SDL_FINGERUP, 2, 1280 - 220, 720 - 80);
    EXPECT_TRUE(input.held(CROUCH)) << "until the next press";
    finger(SDL_FINGERDOWN, 2, 1280 - 80, 720 - 110);
    EXPECT_EQ(input.strength(CROUCH), 0) << "jumping stands up first";
    finger(SDL_FINGERUP, 2, 1280 - 80, 720 - 110);
    const float yaw = anna.rotation.y;
    finger(SDL_FINGERDOWN, 2, 800, 300);
    finger(SDL_FINGERMOTION, 2, 700, 300);
    EXPECT_GT(anna.rotation.y, yaw);

    // The thumb leaves the stick while another finger lies beside the round portrait.
    finger(SDL_FINGERDOWN, 2, 24, 24);
    finger(SDL_FINGERUP, 1, 300, 380);
    EXPECT_FALSE(input.held(MOVE_FORWARD));
    finger(SDL_FINGERUP, 2, 24, 24);
    finger(SDL_FINGERDOWN, 1, 300, 500);
    finger(SDL_FINGERMOTION, 1, 300, 380);

    // A window lets go of everything.
    anna.controls->windows.dialog = true;
    robot.wait(0.1);
    EXPECT_FALSE(input.held(MOVE_FORWARD) || input.held(SPRINT));
}

TEST(TouchControls, TheUseButtonSaysWhatItDoes)
{
    Match match({}, [](GameWorld& world) {
        world.add<HouseDoor>("Tuer", Vector2{1, 2}, 1, HouseDoor::Look{}).position = {-0.5f, 0, -1.2f};
    });
    PlayerCharacter& anna = match.add(10);
    match.add(11, 0, {1, 0, 0});
    Match::look_at(anna, {0, 1, 5});
    EXPECT_STREQ(TouchControls::use_label(anna), "") << "the door is behind her";
    Match::look_at(anna, {0, 1, -5});
    EXPECT_STREQ(TouchControls::use_label(anna), "TUER");
    match.world().npcs.spawn(QuestNpc::spawn_record("renke", parse_ini("[npc]\n").sections, {0.8f, 0, -1.2f}, 0));
    match.run(0.3);
    EXPECT_STREQ(TouchControls::use_label(anna), "TUER") << "she still looks at it";
    Match::look_at(anna, {0.8f, 1.2f, -1.2f});
    EXPECT_STRNE(TouchControls::use_label(anna), "TUER") << "somebody stands beside it";
    anna.tree().keep<MatchRules>().death_mode = DeathMode::REVIVE;
    match.world_on(anna.tree()).find_player(11)->state.state = LifeState::DOWN;
    EXPECT_STREQ(TouchControls::use_label(anna), "HELFEN") << "a friend comes first";
}

} // namespace
