#include "files/content.h"
#include "files/file.h"
#include "game/app/frontend/resolution_governor.h"
#include "game/core/graphics_settings.h"
#include "game/core/input/actions.h"
#include "game/core/input/touch_settings.h"
#include "game/screen/input/settings_dialog.h"
#include "input/input.h"
#include "input/keys.h"
#include "own_home.h"
#include "render/render_settings.h"
#include "runtime/gui_stage.h"
#include "system/device.h"
#include "system/display.h"

#include <gtest/gtest.h>

namespace {

TEST(GraphicsSettings, ByDevice)
{
    OwnHome home;
    const struct {
        const char* what;
        bool is_mobile;
        GraphicsSettings::Quality quality;
        double scale;
        int limit;
        double bob;
        float farthest;
    } CASES[] = {
        {"desktop", false, GraphicsSettings::HIGH, 1, 0, 1, 0},
        {"phone", true, GraphicsSettings::LOW, 0.7, 30, 0, 350},
    };
    for (const auto& c : CASES) {
        Tree tree;
        tree.keep<Device>().is_mobile = c.is_mobile;
        GraphicsSettings& settings = tree.keep<GraphicsSettings>();
        settings.apply();
        EXPECT_EQ(settings.effective_quality(), c.quality) << c.what;
        EXPECT_EQ(settings.effective_render_scale(), c.scale) << c.what;
        EXPECT_EQ(settings.effective_fps_limit(), c.limit) << c.what;
        EXPECT_EQ(settings.effective_head_bob(), c.bob) << c.what;
        EXPECT_EQ(tree.keep<RenderSettings>().farthest, c.farthest) << c.what;
    }
}

TEST(GraphicsSettings, FileOfAnyKind)
{
    OwnHome home;
    write_file(user_path("graphics.cfg"),
        "[graphics]\nvegetation_distance = 1000\nhead_bob = -5\nquality = 77\nrender_scale = \"nan\"\n");
    Tree tree;
    GraphicsSettings& settings = tree.keep<GraphicsSettings>();
    EXPECT_EQ(settings.vegetation_distance, 500);
    EXPECT_EQ(settings.head_bob, -1);
    EXPECT_EQ(settings.effective_quality(), GraphicsSettings::HIGH);
    EXPECT_EQ(settings.effective_render_scale(), 1);
    settings.display_mode = GraphicsSettings::EXCLUSIVE;
    settings.toggle_display();
    EXPECT_EQ(tree.keep<Display>().mode, Display::WINDOWED);
    settings.toggle_display();
    Tree again;
    EXPECT_EQ(again.keep<GraphicsSettings>().display_mode, GraphicsSettings::FULLSCREEN);
}

// Seconds at a steady frame rate, and the scale afterwards.
TEST(ResolutionGovernor, LowersAtOnceAndRaisesLate)
{
    OwnHome home;
    Tree tree;
    tree.has_display = true;
    tree.keep<GraphicsSettings>().auto_scale = true;
    tree.root().add<ResolutionGovernor>();
    const struct {
        double rate, seconds;
        float scale;
    } CASES[] = {{20, 6, 0.9f}, {28, 30, 0.9f}, {30, 21, 0.95f}, {30, 21, 1}, {30, 60, 1}, {20, 60, 0.35f}};
    for (const auto& c : CASES) {
        for (int i = 0; i < c.rate * c.seconds; ++i)
            tree.advance(1 / c.rate);
        EXPECT_NEAR(tree.keep<RenderSettings>().scale, c.scale, 1e-4) << c.rate << " for " << c.seconds;
    }
    tree.keep<GraphicsSettings>().auto_scale = false;
    tree.advance(0.01);
    EXPECT_EQ(tree.keep<RenderSettings>().scale, 1) << "the player's own scale is back at once";
}

TEST(TouchSettings, TakesTheMouseAndGivesItBack)
{
    OwnHome home;
    Tree tree;
    TouchSettings& touch = tree.keep<TouchSettings>();
    Input& input = tree.keep<Input>();
    EXPECT_FALSE(touch.active());
    touch.mode = TouchSettings::Mode::ON;
    touch.apply();
    touch.apply();
    EXPECT_TRUE(input.bindings(SHOOT).empty());
    EXPECT_DOUBLE_EQ(tree.keep<Display>().interface_scale(), 1) << "720 lines, enlarged by half";
    touch.mode = TouchSettings::Mode::OFF;
    touch.apply();
    EXPECT_EQ(input.bindings(SHOOT), SHOOT.usual());
}

TEST(SettingsDialog, ByMouseAndKeys)
{
    OwnHome home;
    GuiStage stage;
    int closed = 0, clicks = 0;
    stage.tree.keep<PressSound>().play = [&] { clicks++; };
    SettingsDialog& panel = stage.tree.root().add<SettingsDialog>();
    panel.closed.connect(panel, [&] { closed++; });
    stage.robot.wait();
    TouchSettings& touch = stage.tree.keep<TouchSettings>();
    GraphicsSettings& graphics = stage.tree.keep<GraphicsSettings>();

    EXPECT_TRUE(stage.robot.find("Wolken")) << "what matters on a PC comes first";
    stage.robot.click("Steuerung");
    for (int key : {Keys::TAB, Keys::DOWN, Keys::SPACE, Keys::DOWN, Keys::ENTER}) // past the tabs, one further
        stage.robot.press_key(key);
    EXPECT_EQ(touch.mode, TouchSettings::Mode::ON);
    EXPECT_GT(stage.tree.keep<Display>().interface_zoom, 0) << "at once";
    stage.robot.click("Immer an");
    stage.robot.click("Aus");
    EXPECT_EQ(touch.mode, TouchSettings::Mode::OFF);
    stage.robot.click("Grafik");
    stage.robot.click("Unbegrenzt");
    stage.robot.click("60 FPS");
    EXPECT_EQ(stage.tree.keep<Display>().most_frames, 60);
    stage.robot.click("Auflösung bei Ruckeln automatisch senken"); // below the fold
    EXPECT_TRUE(graphics.auto_scale);
    stage.robot.click("Leistung prüfen (ca. 1 Minute)");
    EXPECT_TRUE(stage.robot.find("Der Leistungstest geht nur im Hauptmenü, vor dem Login."));
    clicks = 0;
    stage.robot.click("Fertig");
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(clicks, 1);

    Tree again;
    EXPECT_EQ(again.keep<GraphicsSettings>().fps_limit, 60);
    EXPECT_EQ(again.keep<TouchSettings>().mode, TouchSettings::Mode::OFF);
}

} // namespace
