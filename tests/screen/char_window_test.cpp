#include "game/looks/figures/char_look.h"
#include "game/screen/windows/char_window.h"
#include "runtime/gui_stage.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

struct Stage : GuiStage {
    explicit Stage(const std::string& look = "", bool locked = false, std::vector<CharWindow::FigureGroup> groups = {})
        : GuiStage(1280, 1400)
        , window(tree.root().add<Layer>(1).add<CharWindow>())
    {
        window.fill();
        window.setup(look, locked, "", std::move(groups));
        window.confirmed.connect(
            window, [this](const std::string& text, const std::string& figure) { confirmed = text + "|" + figure; });
        robot.wait();
    }
    bool can_choose(const char* slot) const // by the list below its caption
    {
        const Control* caption = robot.find(CharLook::slot_label(slot));
        const std::vector<Control*>& rows = caption->parent_control()->controls();
        return (*(std::find(rows.begin(), rows.end(), caption) + 1))->is_enabled();
    }

    CharWindow& window;
    std::string confirmed;
};

TEST(CharWindow, WhatIsChosenIsWornAndConfirmed)
{
    Stage stage;
    EXPECT_TRUE(stage.robot.find("Frau, Augen Vollsicht klar, Brust Schwarz, Beine Schwarz"));
    stage.robot.click("Mann");
    stage.robot.click("Erwachsen");
    stage.robot.click("Kind");
    ASSERT_TRUE(stage.window.pick("outfit", 3));
    EXPECT_FALSE(stage.window.pick("outfit", 6));
    EXPECT_FALSE(stage.window.pick("schuhe", 0));
    for (const char* slot : {"robe", "carrier", "shirt", "gloves", "pants", "boots", "armband"})
        EXPECT_FALSE(stage.can_choose(slot)) << slot;
    for (const char* slot : {"cap", "mask", "goggles", "hold"})
        EXPECT_TRUE(stage.can_choose(slot)) << slot;
    stage.robot.click("Übernehmen");
    const Record look = CharLook::decode(stage.confirmed.substr(0, stage.confirmed.find('|')));
    EXPECT_EQ(look.text("sex"), "m");
    EXPECT_EQ(look.whole("size"), 2);
    EXPECT_EQ(look.whole("outfit"), 2);
}

TEST(CharWindow, ALockedSexStays)
{
    Stage stage("", true);
    stage.robot.click("Mann");
    stage.window._on_sex("m");
    EXPECT_EQ(CharLook::decode(stage.window.current_text()).text("sex"), "w");
}

TEST(CharWindow, ReadyMadeFiguresAreFoundByNameOrFile)
{
    const std::vector<CharWindow::FigureGroup> groups
        = {{"Klassisch", {{"soldier", "Soldat"}, {"voxel", "Klötzchen"}}}, {"Dinge", {{"abfalleimer", "Tonne"}}}};
    Stage stage("", false, groups);
    EXPECT_EQ(stage.window.current_text(), "");
    const Rect caption = stage.robot.find("Fertige Figur wählen")->on_screen();
    stage.robot.point({caption.x + 20, caption.bottom() + 20}); // the search field below it
    stage.robot.click();
    stage.robot.type("EIMER");
    stage.robot.wait();
    EXPECT_FALSE(stage.robot.find("Klassisch"));
    EXPECT_FALSE(stage.robot.find("Soldat"));
    stage.robot.click("Tonne");
    stage.robot.click("Übernehmen");
    EXPECT_EQ(stage.confirmed, "|abfalleimer");
    stage.robot.click("Ausrüstung (Velmo)");
    EXPECT_FALSE(CharLook::decode(stage.window.current_text()).is_empty());

    EXPECT_FALSE(Stage("sex=m", false, groups).window.current_text().empty()); // a look comes first
}

} // namespace
