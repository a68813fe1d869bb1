#include "game/app/frontend/performance_test.h"

#include "game/app/frontend/main_menu.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "input/keys.h"
#include "own_home.h"
#include "runtime/gui_stage.h"

#include <gtest/gtest.h>

TEST(PerformanceTest, JudgesAverageAndStutter)
{
    const auto times = [](int count, double usual, int slow_ones, double slow) {
        std::vector<double> out(std::size_t(count), usual);
        std::fill_n(out.begin(), slow_ones, slow);
        return out;
    };
    const struct {
        const char* what;
        std::vector<double> times;
        bool ok;
    } CASES[] = {
        {"smooth", times(300, 1 / 60.0, 0, 0), true},
        {"too slow", times(300, 1 / 35.0, 0, 0), false},
        {"one hiccup in 300 frames", times(300, 1 / 60.0, 1, 0.2), true},
        {"stutters", times(300, 1 / 60.0, 6, 0.06), false},
        {"nothing measured", {}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(PerformanceTest::judge(0, c.times).ok, c.ok) << c.what;
}

// The settings are saved as their dialog closes, when the first step has already taken effect.
TEST(PerformanceTest, LeavesTheStoredSettingsAlone)
{
    struct EmptyWorld : GameWorld {
        void enter_world() override {}
        void ready() override {}
    };
    OwnHome home;
    GuiStage stage;
    stage.tree.has_display = true;
    stage.tree.change_scene([]() -> Owned<Node> { return make<EmptyWorld>(); });
    stage.robot.wait();
    stage.tree.scene()->add<MainMenu>();
    stage.robot.wait();
    stage.tree.keep<GraphicsSettings>().quality = GraphicsSettings::HIGH;
    for (const char* button : {"Menü", "Optionen", "Leistung prüfen (ca. 1 Minute)"})
        stage.robot.click(button);
    EXPECT_EQ(stage.tree.keep<GraphicsSettings>().quality, GraphicsSettings::LOW) << "it runs";
    stage.robot.press_key(Keys::ESCAPE);
    Tree next;
    EXPECT_EQ(next.keep<GraphicsSettings>().quality, GraphicsSettings::HIGH);
}
