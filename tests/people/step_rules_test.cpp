#include "game/people/npc/step_rules.h"

#include "files/ini.h"
#include "game/core/map_area.h"

#include <gtest/gtest.h>

using Outcome = StepRules::Outcome;

static const std::map<std::string, MapArea> AREAS = {
    {"markt", MapArea({{"form", "kreis"}, {"x", 10}, {"z", 0}, {"radius", 4}})},
    {"hof", MapArea({{"breite", 6}, {"tiefe", 6}})},
};

static QuestStep step(const char* wanted, const char* failing = "", double limit = 0)
{
    const std::string text = std::string("[s]\nwenn = [") + wanted + "]\nsonst_wenn = [" + failing + "]";
    Record record = parse_ini(text).sections.record("s");
    record.set("zeitlimit", limit);
    EXPECT_TRUE(QuestStep::unknown_names(record).empty()) << wanted << failing;
    return QuestStep::read(record, 1);
}

// What happened, where the player is, and what becomes of the step within a tenth of a second.
TEST(StepRules, ConditionsOfAStep)
{
    const StepRun nothing;
    const StepRun busy{.seconds = 20,
        .waited = 500,
        .still = 12,
        .kills = 3,
        .picked_up = {{"apfel", 2}},
        .talked = {{"theo", false}, {"greta", true}},
        .signs = {{"brunnen", true}},
        .hits = {{10, 2}, {20, 3}},
        .series = {{10, 30}},
        .pressed_r = true};
    const StepView here{.areas = &AREAS};
    const StepView market{
        .place = {12, 0, 0}, .darkness = 0.3, .weather = {.sky = {0, 0, 0, 0, 25, 0}}, .areas = &AREAS};
    const StepView night{.is_alive = false,
        .crouches = true,
        .darkness = 0.7,
        .weather = {.sky = {0, 1, 0, 0, 0, 0}},
        .areas = &AREAS,
        .count_item = [](const std::string& item) { return item == "apfel" ? 2 : 0; }};
    const struct {
        const char* condition;
        const StepRun& run;
        const StepView& view;
        bool is_met;
    } CASES[] = {
        {R"({"ereignis": "im_bereich", "bereich": "markt"})", nothing, market, true},
        {R"({"ereignis": "im_bereich", "bereich": "markt"})", nothing, here, false},
        {R"({"ereignis": "im_bereich", "bereich": "gibt_es_nicht"})", nothing, here, false},
        {R"({"ereignis": "ausserhalb_bereich", "bereich": "markt"})", nothing, here, true},
        {R"({"ereignis": "ausserhalb_bereich", "bereich": "gibt_es_nicht"})", nothing, here, false},
        {R"({"ereignis": "ausserhalb_bereich", "bereich": "markt", "nur_mit_items": "birne, apfel"})", nothing, night,
            true},
        {R"({"ereignis": "ausserhalb_bereich", "bereich": "markt", "nur_mit_items": "birne"})", nothing, night, false},
        {R"({"ereignis": "gegner_getoetet", "anzahl": 3})", busy, here, true},
        {R"({"ereignis": "gegner_getoetet", "anzahl": 4})", busy, here, false},
        {R"({"ereignis": "item_gesammelt", "item": "apfel", "anzahl": 2})", busy, here, true},
        {R"({"ereignis": "item_in_tasche", "item": "apfel", "anzahl": 2})", nothing, night, true},
        {R"({"ereignis": "item_in_tasche", "item": "apfel"})", nothing, here, false},
        {R"({"ereignis": "npc_gesprochen", "npc": "theo"})", busy, here, true},
        {R"({"ereignis": "npc_gesprochen_nachts", "npc": "theo"})", busy, here, false},
        {R"({"ereignis": "npc_gesprochen_nachts", "npc": "greta"})", busy, here, true},
        {R"({"ereignis": "nachts"})", nothing, night, true},
        {R"({"ereignis": "daemmerung"})", nothing, market, true},
        {R"({"ereignis": "daemmerung"})", nothing, night, false},
        {R"({"ereignis": "nicht_nachts"})", nothing, market, true},
        {R"({"ereignis": "scheibe_treffer", "anzahl": 5})", busy, here, true},
        {R"({"ereignis": "scheibe_treffer", "anzahl": 5, "entfernung": 20})", busy, here, false},
        {R"({"ereignis": "scheibe_serie"})", busy, here, true},
        {R"({"ereignis": "scheibe_serie", "punkte": 31})", busy, here, false},
        {R"({"ereignis": "taste_r", "bereich": "hof"})", busy, here, true},
        {R"({"ereignis": "taste_r", "bereich": "markt"})", busy, here, false},
        {R"({"ereignis": "sturm"})", nothing, night, true},
        {R"({"ereignis": "sturm", "sekunden": 15})", busy, here, true},
        {R"({"ereignis": "wind"})", nothing, market, true},
        {R"({"ereignis": "wind"})", busy, here, false},
        {R"({"ereignis": "liegt_still"})", busy, night, true},
        {R"({"ereignis": "liegt_still"})", busy, here, false}, // has stood up
        {R"({"ereignis": "tafel_gelesen", "tafel": "brunnen"})", busy, here, true},
        {R"({"ereignis": "zeit", "sekunden": 20})", busy, here, true},
        {R"({"ereignis": "wartezeit", "sekunden": 500})", busy, here, true},
        {R"({"ereignis": "spieler_down"})", nothing, night, true},
    };
    for (const auto& c : CASES) {
        StepRun run = c.run;
        EXPECT_EQ(StepRules::update(step(c.condition), run, c.view, 0.1), c.is_met ? Outcome::DONE : Outcome::GOES_ON)
            << c.condition;
    }
}

TEST(StepRules, TimeAndFailure)
{
    const char *in_yard = R"({"ereignis": "im_bereich", "bereich": "hof"})", *down = R"({"ereignis": "spieler_down"})";
    const StepView yard{.areas = &AREAS}, dead_yard{.is_alive = false, .areas = &AREAS};
    const StepView away{.place = {50, 0, 0}, .areas = &AREAS}, dead{.place = {50, 0, 0}, .is_alive = false};
    StepRun run;
    EXPECT_EQ(StepRules::update(step(in_yard, down), run, dead_yard, 1), Outcome::DONE) << "success wins";
    EXPECT_EQ(StepRules::update(step(in_yard, down), run, dead, 1), Outcome::FAILED);
    EXPECT_EQ(StepRules::update(step("", "", 60), run, yard, 1), Outcome::GOES_ON) << "nothing wanted, nothing done";
    EXPECT_EQ(StepRules::update(step(in_yard, "", 60), run, away, 60), Outcome::FAILED);

    // A lamp must shine three seconds in all, but may not fall on the wrong place at all.
    const StepView shines{.shine = ShineHit{.point = {10, 0, 0}, .is_lamp = true}, .areas = &AREAS};
    const char* light = R"({"ereignis": "licht_in_bereich", "bereich": "markt", "werkzeug": "lampe"})";
    const char* laser = R"({"ereignis": "licht_in_bereich", "bereich": "markt", "werkzeug": "laser"})";
    run = {};
    EXPECT_EQ(StepRules::update(step(light), run, shines, 2), Outcome::GOES_ON);
    EXPECT_EQ(StepRules::update(step(light), run, yard, 2), Outcome::GOES_ON);
    EXPECT_EQ(StepRules::update(step(light), run, shines, 1), Outcome::DONE);
    EXPECT_EQ(StepRules::update(
                  step(in_yard, light), run = {}, {.place = {50, 0, 0}, .shine = shines.shine, .areas = &AREAS}, 0.1),
        Outcome::FAILED);
    EXPECT_EQ(StepRules::update(step(laser), run = {}, shines, 9), Outcome::GOES_ON);
}

TEST(StepRules, WhereItGoesOn)
{
    const struct {
        std::vector<const char*> actions;
        Outcome outcome;
        int next;
    } CASES[] = {
        // from the second of four steps
        {{}, Outcome::DONE, 2}, {{}, Outcome::FAILED, 0}, {{"meldung", "weiter", "scheitern"}, Outcome::FAILED, 2},
        {{"fertig"}, Outcome::DONE, 4}, {{"scheitern"}, Outcome::FAILED, -1},
        {{"schritt"}, Outcome::DONE, 2}, // with "nummer" 3
    };
    for (const auto& c : CASES) {
        std::vector<StepAction> actions;
        for (const char* name : c.actions)
            actions.push_back(StepAction::read({{"aktion", name}, {"nummer", 3}}));
        EXPECT_EQ(StepRules::next(actions, c.outcome, 1, 4), c.next) << (c.actions.empty() ? "-" : c.actions[0]);
    }
    EXPECT_EQ(StepRules::next({StepAction::read({{"aktion", "schritt"}, {"nummer", 9}})}, Outcome::DONE, 1, 4), 3);
}
