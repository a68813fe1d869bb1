#include "game/core/input/gamepad.h"

#include "files/content.h"
#include "files/file.h"
#include "game/core/input/actions.h"
#include "game/core/input/pad_binding.h"
#include "game/screen/input/gamepad_calibration.h"
#include "game/screen/input/gamepad_curve_view.h"
#include "game/screen/input/gamepad_page.h"
#include "input/input.h"
#include "own_home.h"
#include "runtime/gui_stage.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

namespace {

TEST(Gamepad, Curves)
{
    const CurvePoints fine = preset(2);
    EXPECT_EQ(fine, (CurvePoints{{0.2, 0.04}, {0.4, 0.16}, {0.6, 0.36}, {0.8, 0.64}, {1, 1}}));
    EXPECT_NEAR(trigger_threshold(preset(1)), 0.5, 0.001);
    EXPECT_NEAR(trigger_threshold(fine), 0.7071, 0.005);
    EXPECT_EQ(curve_eval({{0.5, 1}}, 0.7), 1) << "beyond the last point";
    for (const CurvePoints& points : {fine, preset(0.6), sorted_curve({{0.3, 0.9}, {0.33, 0.9}, {0.9, 0.91}})})
        for (double x = 0; x < 1; x += 0.01)
            EXPECT_LE(curve_eval(points, x), curve_eval(points, x + 0.01) + 1e-9) << "falls at " << x;
    EXPECT_EQ(sorted_curve({{0.5, 0.6}, {0.51, 0.2}, {0.2, 0.4}}), (CurvePoints{{0.5, 0.6}, {0.53, 0.6}, {0.56, 1}}));
}

TEST(Gamepad, FileOfAnyKind)
{
    OwnHome home;
    write_file(user_path("gamepad.cfg"), R"([pad]
totzone = 5.0
gehen_stick = 7
[kurven2]
0 = [0.1, 0.3, 0.6, 0.8]
1 = ["x", [1]]
[achsen]
move_x = [99, 1]
look_x = [0, -1.0]
[tasten]
jump = "b:9999"
reload = "a:4:1"
unsinn = "b:1"
[kalibrierung]
g1 = 5
)");
    Tree tree;
    Gamepad& pad = tree.keep<Gamepad>();
    EXPECT_EQ(pad.deadzone, 0.6);
    EXPECT_EQ(pad.curves[0], (CurvePoints{{0.2, 0.1}, {0.4, 0.3}, {0.6, 0.6}, {0.8, 0.8}, {1, 1}}));
    EXPECT_EQ(pad.curves[1], preset(1));
    EXPECT_EQ(pad.axes.move_x.axis, 2) << "an axis that doesn't exist: the chosen stick's";
    EXPECT_EQ(pad.axes.look_x.sign, -1);
    EXPECT_EQ(pad.bindings["jump"], "");

    pad.rebind("crouch", "a:4:1");
    EXPECT_EQ(PadBinding(pad.bindings["reload"]).label(), "nicht belegt") << "one button, one action";
    pad.curves[2] = preset(3);
    pad.save_settings();
    Tree again;
    EXPECT_EQ(again.keep<Gamepad>().curves[2], preset(3));
    EXPECT_EQ(again.keep<Gamepad>().bindings["crouch"], "a:4:1");
}

TEST(Gamepad, KeyboardStays)
{
    OwnHome home;
    Tree tree;
    Input& input = tree.keep<Input>();
    tree.keep<Gamepad>().apply();
    tree.keep<Gamepad>().apply();
    EXPECT_EQ(input.bindings(JUMP), JUMP.usual());
}

TEST(Gamepad, Calibration)
{
    using Seen = GamepadCalibration::Seen;
    const auto text = [](const Seen& seen, bool trigger) {
        const PadCalibration::Extents e = GamepadCalibration::extents_of(seen, trigger);
        return std::to_string(e.centre).substr(0, 5) + " " + std::to_string(e.positive).substr(0, 4) + " "
            + std::to_string(e.negative).substr(0, 4);
    };
    EXPECT_EQ(text({.sum = 5, .least = -0.8, .most = 0.9, .count = 100, .has_range = true}, false), "0.050 0.85 0.85");
    EXPECT_EQ(text({.sum = 0, .least = -0.1, .most = 0.1, .count = 9, .has_range = true}, false), "0.000 1.00 1.00")
        << "nobody moved it";
    EXPECT_EQ(text({.sum = 0, .least = 0, .most = 0.5, .count = 9, .has_range = true}, true), "0.000 0.50 1.00");

    PadCalibration worn;
    worn.set_stick_extent(0, 0.8);
    worn.axes[1].centre = 0.1;
    const PadCalibration kept = PadCalibration::read(worn.written());
    EXPECT_DOUBLE_EQ(kept.corrected(0, 0.4), 0.5);
    EXPECT_DOUBLE_EQ(kept.corrected(1, 0.1), 0) << "at rest";
    EXPECT_DOUBLE_EQ(kept.corrected(1, -1), -1) << "no further than the edge";
}

TEST(Gamepad, CurvesBelongToTheSticksInUse)
{
    OwnHome home;
    GuiStage stage(1100, 900);
    Layer& layer = stage.tree.root().add<Layer>(1);
    GamepadPage& page = layer.add<GamepadPage>(layer);
    page.fill();
    const auto control = [&](const char* card, std::size_t number) -> Control& {
        stage.robot.click("Sticks");
        return *stage.robot.find(card)->parent_control()->controls().at(number);
    };
    const auto curve_behind = [&](const char* card) {
        stage.robot.point(control(card, 5)); // "Kurve anpassen"
        stage.robot.click();
        return page.find<GamepadCurveView>()->input();
    };
    stage.robot.wait();
    EXPECT_EQ(curve_behind("LAUFEN"), 1);
    EXPECT_EQ(curve_behind("UMSEHEN"), 2);
    stage.robot.point(control("LAUFEN", 1));
    stage.robot.click();
    stage.robot.click("Rechter Stick");
    EXPECT_EQ(curve_behind("LAUFEN"), 3);
    EXPECT_EQ(curve_behind("UMSEHEN"), 0);
}

} // namespace
