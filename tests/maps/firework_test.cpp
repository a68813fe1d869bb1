#include "game/maps/seasonal/firework_manager.h"
#include "game/maps/seasonal/firework_show.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_items.h"
#include "play/match.h"

#include <gtest/gtest.h>

namespace {

struct Cans : PlayerItems { // a bag with nothing but fireworks
    int left = 3;
    int count(ItemKind) const override { return left; }
    bool take(ItemKind, std::string_view) override { return left > 0 && left--; }
};

} // namespace

TEST(Firework, OneAnHourForEachFaction)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000, 0));
    PlayerCharacter& bert = match.on_server(match.add(1001, 0, {5, 0, 0}));
    PlayerCharacter& cora = match.on_server(match.add(1002, 1, {10, 0, 0}));
    Cans annas, berts, coras;
    anna.use_items(annas);
    bert.use_items(berts);
    cora.use_items(coras);
    FireworkManager& fireworks = *match.world().part<FireworkManager>();
    const auto shows = [&](bool forbidden) {
        int count = 0;
        for (const FireworkShow& show : match.world().all(FIREWORK_SHOWS))
            count += show.is_forbidden == forbidden;
        return count;
    };

    fireworks.server_ignite(anna, {1, 0, 0});
    fireworks.server_ignite(anna, {1, 0, 0}); // a double click
    EXPECT_EQ(annas.left, 2);
    EXPECT_EQ(shows(false), 1);
    fireworks.server_ignite(cora, {10, 0, 1});
    EXPECT_EQ(shows(false), 2);
    fireworks.server_ignite(bert, {5, 0, 1});
    EXPECT_EQ(berts.left, 0) << "all of them are confiscated";
    EXPECT_EQ(shows(true), 1);

    match.run(8);
    EXPECT_FALSE(fireworks.lure_for({})) << "fuses burn ten seconds";
    Tree& late = match.join(1003);
    match.run(3);
    EXPECT_NEAR(late.scene()->find<FireworkShow>()->state.passed, 11, 0.5) << "whoever comes later sees the right part";
    const auto far_away = fireworks.lure_for({0, 0, 31.5f});
    ASSERT_TRUE(far_away);
    EXPECT_FALSE(far_away->holds);
    EXPECT_EQ(far_away->place, (Vector3{1, 0, 0})) << "the nearest one";
    EXPECT_TRUE(fireworks.lure_for({1, 0, 29})->holds);
    match.run(5);
    EXPECT_EQ(shows(true), 0) << "put out";

    fireworks.gm_clear_cooldown();
    berts.left = 1;
    fireworks.server_ignite(bert, {5, 0, 1});
    EXPECT_EQ(shows(false), 3);
}

TEST(Firework, DrawsEnemiesFromFarAway)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {0, 0, 150}));
    GameWorld& world = match.world();
    auto& enemy = static_cast<StreetEnemy&>(world.spawn(world.enemies, {{"t", "enemy"}, {"p", Vector3{0, 0, -150}}}));
    Cans cans;
    anna.use_items(cans);
    world.part<FireworkManager>()->server_ignite(anna, {60, 0, -150});
    match.run(10.5);
    const float before = enemy.position.x;
    match.run(3);
    EXPECT_GT(enemy.position.x - before, 2.5 * 3 * enemy.kind.speed * 0.6) << "three times as fast";
}
