#include "game/core/input/touch_settings.h"
#include "game/core/notices.h"
#include "game/core/pve_zones.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/chat/map_marks.h"
#include "game/play/items/item_tooltip.h"
#include "game/play/player/player_character.h"
#include "game/screen/windows/action_bar.h"
#include "game/screen/windows/chat_box.h"
#include "game/screen/windows/match_panel.h"
#include "game/screen/windows/mini_map.h"
#include "game/screen/windows/player_hud.h"
#include "game/screen/windows/radar.h"
#include "game/screen/windows/start_guide.h"
#include "play/match.h"
#include "runtime/gui_stage.h"
#include "system/display.h"

#include <gtest/gtest.h>

namespace {

TEST(HUD, MatchLine)
{
    TeamMatch::Round round;
    round.is_running = true;
    round.time_left = 65.2;
    round.hits[3][0] = 2;
    round.hits[1][3] = 3;
    round.penalties[3] = 1;
    const std::string text = match_text(round, 3);
    EXPECT_NE(text.find("TEAM GRÜN"), std::string::npos);
    EXPECT_NE(text.find("1:06    Bilanz -2    Strafe -1"), std::string::npos) << text;
    EXPECT_EQ(result_text(round), "");
    round.is_running = false;
    round.result_text = "Blau gewinnt";
    round.result_left = 4.1;
    EXPECT_EQ(result_text(round), "[center]Blau gewinnt\n\nNeue Runde in 5 s[/center]");
}

TEST(HUD, TheNewestNoticeIsSeen)
{
    GuiStage stage;
    PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
    const auto sees = [&](const std::string& text) { return stage.robot.find(text) != nullptr; };
    stage.robot.wait();
    hud.show_notice("Du bist 1 Min. getarnt.", 3);
    stage.robot.wait(1);
    EXPECT_TRUE(sees("Du bist 1 Min. getarnt."));
    hud.show_notice("später", 20);
    stage.robot.wait(19);
    EXPECT_TRUE(sees("später")) << "with its own time, not the earlier one's";
    stage.robot.wait(1.5);
    EXPECT_FALSE(sees("später"));
    hud.show_notice("bleibt", 0);
    stage.robot.wait(30);
    EXPECT_TRUE(sees("bleibt"));
    hud.show_notice("", 20);
    stage.robot.wait();
    EXPECT_FALSE(sees("bleibt"));
}

TEST(HUD, NewcomersCanReadTheirWelcome)
{
    Match match;
    PlayerCharacter& player = match.add(1000);
    pve_zones(player).load({{{"type", "area"}, {"sicher", true}, {"name", "Lager"}}});
    std::string seen;
    player.tree().keep<NoticeLine>().show = [&](const std::string& text, double) { seen = text; };
    player.tree().keep<MapMarks>().wanted.connect(player, [](std::vector<MapMark>& marks) {
        marks.push_back({.kind = MapMark::TARGET, .place = {0, 0, 30}, .name = "Hanne"});
    });
    player.tree().root().add<Layer>(1).add<StartGuide>();
    match.run(5);
    EXPECT_TRUE(seen.starts_with("Willkommen im Spiel!")) << seen;
}

TEST(HUD, GainsAddUpAndTheOldestGoes)
{
    GuiStage stage;
    PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
    stage.robot.wait();
    for (const char* item : {"a", "b", "b", "c", "d", "e"})
        hud.show_loot(item, 2);
    stage.robot.wait(3);
    hud.show_loot("d", 1);
    EXPECT_TRUE(stage.robot.find("+4  b"));
    EXPECT_FALSE(stage.robot.find("+2  a")) << "four rows at most";
    stage.robot.wait(2.5);
    EXPECT_TRUE(stage.robot.find("+3  d")) << "a new gain starts the time again";
    EXPECT_FALSE(stage.robot.find("+2  e"));
}

TEST(HUD, NothingLiesOverTheOther)
{
    for (const Display& window :
        {Display{960, 540}, Display{1024, 768}, Display{1280, 720}, Display{1920, 1080}, Display{3440, 1440}}) {
        GuiStage stage(window.width, window.height, window.interface_scale());
        PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
        hud.has_quests = true;
        const std::string notice(200, 'x'); // at once, as when somebody joins
        hud.show_notice(notice, 20);
        const std::string ammunition = "30 / 30  |  NACHLADEN",
                          help
            = "DROHNE   Höhe 12 m   Flugzeit 9:59\n"
              "[WASD] fliegen  [Shift] schnell  [Leertaste] steigen  [Strg] sinken  [F] Follow me  [1-4] zurück";
        stage.robot.wait(); // it knows its size
        hud.update_status({.ammunition = 30, .magazine = 30, .reloading = true});
        hud.show_message(help);
        hud.show_loot("verband", 2);
        stage.robot.wait();
        const Vector2 size = stage.screen.size();
        const std::pair<const char*, Rect> PARTS[] = {
            {"ammunition", stage.robot.find(ammunition)->on_screen()},
            {"help", stage.robot.find(help)->on_screen()},
            {"notice", stage.robot.find(notice)->on_screen()},
            {"quests", {size.x - 364, 90, 340, 200}},
            {"gain", stage.robot.find("+2  verband")->on_screen()},
            {"map", hud.minimap->on_screen()},
            {"radar", hud.radar->on_screen().grown(-25)}, // it is round
            {"bar",
                {(size.x - ActionBar::WIDTH) / 2, size.y - 16 - ActionBar::HEIGHT, ActionBar::WIDTH,
                    ActionBar::HEIGHT}},
        };
        for (const auto& [name, place] : PARTS) {
            EXPECT_TRUE(
                place.width > 0 && place.x >= 0 && place.y >= 0 && place.right() <= size.x && place.bottom() <= size.y)
                << name << " leaves a window of " << window.width;
            for (const auto& [other, there] : PARTS)
                EXPECT_TRUE(name == other || place.common(there).width <= 0 || place.common(there).height <= 0)
                    << name << " over " << other << " at " << window.width;
        }
    }
}

TEST(HUD, TheResultOfARoundHidesNothing)
{
    for (const Display& window : {Display{960, 540}, Display{1280, 720}, Display{1920, 1080}}) {
        GuiStage stage(window.width, window.height, window.interface_scale());
        PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
        const Owned<PlayerCharacter> player = make<PlayerCharacter>(Record{{"id", 1}});
        TeamMatch& match = stage.tree.root().add<TeamMatch>();
        match.round.result_text = round_result({{0, 1, 2, 3}, {1, 0, 0, 0}, {2, 0, 0, 0}, {3, 0, 0, 0}});
        const std::string notice = "Lager Blau: sicherer Bereich", help = "DU BIST DOWN!\n\nRespawn moeglich in 9 s";
        hud.show_notice(notice, 20);
        hud.show_message(help);
        hud.update_match(match, *player);
        stage.tree.keep<MapMarks>().wanted.connect(hud, [](std::vector<MapMark>& marks) {
            marks.push_back({.kind = MapMark::TARGET, .name = "Hanne", .near_enough = -1});
        });
        stage.robot.wait(0.1);
        const Rect result = stage.robot.find(result_text(match.round))->on_screen(),
                   panel = stage.robot.find(match_text(match.round, 0))->on_screen(),
                   way = stage.robot.find("Gehe zum Hanne  (0 m)")->on_screen();
        EXPECT_LE(panel.bottom(), way.y) << window.height;
        EXPECT_LE(stage.robot.find(notice)->on_screen().bottom(), way.y) << window.height;
        EXPECT_LE(way.bottom(), result.y) << window.height;
        EXPECT_LE(result.bottom(), stage.robot.find(help)->on_screen().y) << window.height;
    }
}

TEST(HUD, NewsStandBelowNoticesOnTouchScreens)
{
    GuiStage stage;
    stage.tree.keep<TouchSettings>().mode = TouchSettings::Mode::ON;
    stage.tree.keep<TouchSettings>().apply();
    PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
    hud.apply_touch_layout(true);
    const Owned<ChatManager> chat = make<ChatManager>();
    stage.tree.root().add<ChatBox>(*chat);
    const std::string notice(200, 'x'), news = "Anna hat die Quest angenommen.";
    hud.show_notice(notice, 20);
    chat->heard(ChatKind::QUEST, "", 0, news);
    stage.robot.wait(0.1);
    EXPECT_GE(stage.robot.find(news)->on_screen().y, stage.robot.find(notice)->on_screen().bottom());
}

TEST(HUD, FingersMissSlotsByLittle)
{
    GuiStage stage;
    PlayerHUD& hud = stage.tree.root().add<PlayerHUD>();
    hud.update_weapon_bar(0, {}, {true, false, true}, {"Gewehr", "", "Pistole"});
    stage.robot.wait();
    const double left = (1280 - 894) / 2;
    const struct {
        const char* what;
        double x;
        int slot;
    } TAPS[] = {{"middle", 42, 0}, {"empty", 90 + 42, -1}, {"gap, nearer to the left", 84 + 1, 0},
        {"between an empty and a filled one", 2 * 90 - 3, -1}};
    for (const auto& t : TAPS)
        EXPECT_EQ(hud.weapon_slot_at({left + t.x, 680}), t.slot) << t.what;
    stage.robot.point({640, 680});
    stage.robot.click();
    EXPECT_TRUE(stage.robot.game_got_it()) << "the display lets presses through";
}

TEST(ItemTooltip, FindsItsPlace)
{
    const struct {
        const char* what;
        Rect target;
        Vector2 place;
    } CASES[] = {{"right", {100, 100, 64, 64}, {170, 100}}, {"left at the right edge", {900, 100, 64, 64}, {594, 100}},
        {"below a wide one", {0, 100, 1000, 64}, {6, 170}}, {"above at the foot", {0, 500, 1000, 64}, {6, 294}},
        {"over a full one", {0, 0, 1000, 600}, {6, 6}}};
    for (const auto& c : CASES)
        EXPECT_EQ(place_beside(c.target, {300, 200}, {1000, 600}), c.place) << c.what;
}

} // namespace
