#include "game/core/notices.h"
#include "game/core/pve_zones.h"
#include "game/core/session.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/team_match.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/player/player_events.h"
#include "game/play/session/play_time.h"
#include "game/play/weapons/thrown_grenade.h"
#include "play/match.h"

#include <gtest/gtest.h>

#include <map>

TEST(Combat, WhoMayHurtWhom)
{
    const struct {
        const char* what;
        Hit hit;
        bool friendly_fire, counts;
    } CASES[] = {
        {"team mate, friendly fire off", {.attacker_team = 1, .victim_team = 1}, false, false},
        {"team mate, friendly fire on", {.attacker_team = 1, .victim_team = 1}, true, true},
        {"beam on a team mate", {.attacker_team = 1, .victim_team = 1, .forced = true}, false, true},
        {"bot on its own team", {.attacker_team = 1, .victim_team = 1, .forced = true, .by_bot = true}, true, false},
        {"other team", {.attacker_team = 1, .victim_team = 2}, false, true},
        {"other team in a zone", {.attacker_team = 1, .victim_team = 2, .zone_protects = true}, true, false},
        {"enemy's grenade in a zone", {.victim_team = 2, .by_somebody = false, .zone_protects = true}, false, true},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(hit_counts(c.hit, c.friendly_fire), c.counts) << c.what;
}

TEST(Combat, ZonesOfAMap)
{
    PveZones zones;
    zones.load({
        {{"type", "area"}, {"pve", true}, {"form", "kreis"}, {"radius", 20}, {"name", "Markt"}},
        {{"type", "area"}, {"sicher", true}, {"x", 5}, {"breite", 4}, {"tiefe", 10}, {"rot", 90}},
        {{"type", "area"}, {"sicher", true}, {"x", 50}, {"breite", 4}, {"tiefe", 10}, {"rot", 90}},
        {{"type", "area"}, {"cqb", true}, {"form", "vieleck"}, {"pts", Array{-10, -10, 0, -10, 0, 0, -10, 0}}},
        {{"type", "house"}, {"pve", true}, {"x", 100}},
    });
    const struct {
        Vector3 place;
        bool has_zone, is_safe;
    } CASES[] = {
        {{5, 0, 0}, true, false}, // the first one counts
        {{54, 0, 0}, true, true}, // turned, it reaches to the east
        {{50, 0, 4}, false, false},
        {{-5, 0, -5}, false, false}, // fights between walls know no protection
        {{-5, 0, 5}, true, false},
        {{5, 101, 0}, false, false},
        {{100, 0, 0}, false, false},
    };
    for (const auto& c : CASES) {
        EXPECT_EQ(zones.zone_at(c.place) != nullptr, c.has_zone) << c.place.x << ", " << c.place.z;
        EXPECT_EQ(zones.safe_at(c.place), c.is_safe) << c.place.x << ", " << c.place.z;
    }
}

TEST(Combat, ShootingOutOfAZoneGivesItsProtectionUp)
{
    Match match;
    PlayerCharacter& inside = match.on_server(match.add(1000, 0, {0, 0, 0}));
    PlayerCharacter& outside = match.on_server(match.add(1001, 1, {40, 0, 0}));
    pve_zones(match.world()).load({{{"type", "area"}, {"pve", true}, {"pvp_sekunden", 5}}});
    inside.state.protection_left = outside.state.protection_left = 0;
    match.run(0.5);
    damage_player(inside, {.amount = 10, .attacker = &outside, .attacker_team = 1});
    EXPECT_EQ(inside.state.health, 100);
    damage_player(outside, {.amount = 10, .attacker = &inside, .attacker_team = 0});
    EXPECT_EQ(outside.state.health, 90);
    damage_player(inside, {.amount = 10, .attacker = &outside, .attacker_team = 1});
    EXPECT_EQ(inside.state.health, 90);
    match.run(6);
    damage_player(inside, {.amount = 10, .attacker = &outside, .attacker_team = 1});
    EXPECT_EQ(inside.state.health, 90) << "forgiven";
}

TEST(Combat, WhoWalksHearsWhereHeIsSafe)
{
    Match match;
    PlayerCharacter& player = match.add(1000, 0, {12, 0, 0});
    const std::vector<Record> areas = {
        {{"type", "area"}, {"pve", true}, {"form", "kreis"}, {"radius", 10}},
        {{"type", "area"}, {"cqb", true}, {"form", "kreis"}, {"radius", 5}},
        {{"type", "area"}, {"sicher", true}, {"name", "Lager"}, {"form", "kreis"}, {"x", 20}, {"radius", 5}},
        {{"type", "area"}, {"sicher", true}, {"name", "Markt"}, {"form", "kreis"}, {"x", 28}, {"radius", 5}},
    };
    pve_zones(match.world()).load(areas);
    pve_zones(player).load(areas);
    std::string told;
    player.tree().keep<NoticeLine>().show = [&](const std::string& text, double) { told += text + "|"; };
    const struct {
        float x;
        const char* told;
    } WAY[] = {
        {12, ""},
        {8, "PvE-Gebiet: hier können dich Spieler anderer Gruppen nicht hitten.|"},
        {4, "Kampfzone (CQB): hier wird gehittet.|"},
        {8, "Du verlässt die Kampfzone.|"},
        {12, "Du verlässt das PvE-Gebiet.|"},
        {20, "Lager: sicherer Bereich, hier greift dich niemand an.|"},
        {28, ""},
        {35, "Du verlässt das PvE-Gebiet.|"},
    };
    for (const auto& place : WAY) {
        told.clear();
        for (int step = 0; step < 40; ++step) { // not too fast for the server
            player.position.x += (place.x - player.position.x) / static_cast<float>(40 - step);
            match.run(Tree::STEP);
        }
        match.run(0.5);
        EXPECT_EQ(told, place.told) << place.x;
    }
}

TEST(Combat, GrenadesReachAroundNoCorner)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({10, 4, 0.3f}, {0, 2, -12}), WORLD, "Wand");
    });
    PlayerCharacter& thrower = match.add(1000);
    PlayerCharacter& open = match.add(1001, 1, {4, 0, -8});
    PlayerCharacter& behind = match.add(1002, 1, {0, 0, -14});
    match.run(11);
    thrower.motion.active_slot = 1;
    match.run(0.2);
    match.look_at(thrower, {0, 0.5f, -11.8f});
    match.press(thrower, SHOOT);
    match.run(1.5);
    EXPECT_EQ(match.on_server(thrower).state.grenades, 2);
    EXPECT_FALSE(open.is_alive());
    EXPECT_TRUE(behind.is_alive());
    EXPECT_TRUE(thrower.is_alive());
}

TEST(Combat, GrenadesMeetInTheAir)
{
    Match match;
    PlayerCharacter& shooter = match.on_server(match.add(1000, 0, {0, 0, 20}));
    const auto fly = [&](Vector3 from, Vector3 velocity) {
        ThrownThings::server_spawn_grenade(match.world(), from, velocity, 1, ThrownThings::BY_ENEMY);
    };
    fly({-5, 20, 0}, {15, 0, 0});
    fly({5, 20, 0}, {-15, 0, 0});
    match.run(0.25);
    EXPECT_EQ(match.world().count(GRENADES), 2);
    match.run(0.2);
    EXPECT_EQ(match.world().count(GRENADES), 0) << "both go off";

    StreetEnemy& enemy = static_cast<StreetEnemy&>(
        match.world().spawn(match.world().enemies, {{"t", "enemy"}, {"p", Vector3{0, 0, 0}}}));
    const int health = enemy.state.health;
    const auto shoot = [&] {
        const Vector3 from = shooter.position + UP * 1.2f; // the enemy may have taken a step
        match.world().part<ShotServer>()->server_fire(shooter, from, normalized(enemy.position + UP * 1.2f - from));
        match.run(0.4);
    };
    fly({0, 1.2f, 10}, {0, 0.5f, 0});
    shoot();
    EXPECT_EQ(enemy.state.health, health) << "the pellet ended at the grenade";
    match.run(1);
    for (int i = 0; i < 5 && enemy.state.health == health; ++i) // it walks
        shoot();
    EXPECT_LT(enemy.state.health, health);

    fly(enemy.position + UP * 1.2f, {-5, 5, 5});
    match.run(0.2);
    EXPECT_EQ(match.world().count(GRENADES), 1) << "it leaves the hand of who throws it";
}

TEST(Combat, AMateStopsShotsOnlyInFrontOfTheShooter)
{
    Match match;
    const PlayerCharacter& front = match.on_server(match.add(1000, 0, {0, 0, 10}));
    const PlayerCharacter& back = match.on_server(match.add(1001, 0, {0, 0, 10.2f})); // nearly in one place
    EXPECT_FALSE(player_on_ray(match.world(), front.eye(), {0, 0, -1}, 50, &front));
    EXPECT_TRUE(player_on_ray(match.world(), back.eye(), {0, 0, -1}, 50, &back));
}

TEST(TeamMatch, CountsRestartsAndTellsNewcomers)
{
    Match party;
    party.add(1000, 1);
    TeamMatch& match = *party.world().part<TeamMatch>();
    std::string heard;
    match.round_began.connect(match, [&](const std::string&) { heard += "began "; });
    match.round_restarted.connect(match, [&] { heard += "restarted "; });
    match.server_start(5);
    match.record_hit(1, 2);
    match.record_hit(1, 1);
    match.record_hit(4, 1);
    match.record_penalty(1, 3);
    party.run(9);
    TeamMatch& seen = *party.world_on(*party.clients[0]).part<TeamMatch>();
    EXPECT_EQ(seen.balance(1), -2);
    EXPECT_NEAR(seen.round.time_left, 1, 0.1);
    party.run(2);
    PlayerCharacter& late = party.add(1001, 1);
    const TeamMatch::Round& result = party.world_on(late.tree()).part<TeamMatch>()->round;
    EXPECT_EQ(result.result_text,
        "[b]RUNDE VORBEI[/b]\n[font_size=40]Sieger: [color=#f21f1a]Team Rot[/color][/font_size]\n\n"
        "[color=#f21f1a]Team Rot[/color]   getroffen 1   kassiert 0   Strafe -3   Bilanz -2");
    EXPECT_NEAR(result.result_left, match.round.result_left, 0.1);
    match.record_hit(1, 2);
    party.run(14);
    EXPECT_EQ(heard, "began began restarted ");
    EXPECT_EQ(match.balance(1), 0);
}

TEST(TeamRounds, EverybodyComesBackOnce)
{
    Match party;
    PlayerCharacter& anna = party.on_server(party.add(1000, 0, {5, 0, 0}));
    PlayerCharacter& bert = party.on_server(party.add(1001, 1, {-5, 0, 0}));
    std::map<int, int> returns;
    party.server.keep<PlayerEvents>().happened.connect(party.world(), [&](const PlayerEvent& event) {
        if (std::string_view(event.name) == "respawn")
            ++returns[event.player.peer_id];
    });
    session(party.world()).round_minutes = 0; // the shortest there is: ten seconds
    party.world().part<PlayTime>()->begin();
    anna.state.mines = 3;
    Handle<Node> firework
        = party.world().spawn(party.world().projectiles, {{"t", "firework"}, {"p", Vector3{60, 0, 0}}, {"b", 300.0}});
    Handle<Node> light = party.world().spawn(
        party.world().projectiles, {{"t", "glowstick"}, {"p", Vector3{9, 0, 0}}, {"by", 1000}, {"left", 300.0}});
    bert.state.protection_left = 0;
    damage_player(bert, {.amount = 1000, .forced = true});
    EXPECT_FALSE(bert.is_alive());
    party.run(9);
    EXPECT_TRUE(returns.empty());
    EXPECT_TRUE(light);
    party.run(18); // the result stands for fifteen
    EXPECT_EQ(returns, (std::map<int, int>{{1000, 1}, {1001, 1}}));
    EXPECT_TRUE(bert.is_alive());
    EXPECT_EQ(anna.state.mines, 0);
    EXPECT_FALSE(light);
    EXPECT_TRUE(firework) << "burns on";
}
