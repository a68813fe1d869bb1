#include "game/maps/houses/red_house.h"

#include "game/maps/houses/brown_enemy.h"
#include "play/match.h"

#include <gtest/gtest.h>

TEST(RedHouse, WhichFloorALightFallsOn)
{
    const Vector3 size{11.6f, 7.3f, 9.6f};
    const struct {
        const char* what;
        Vector3 at;
        std::optional<RedHouse::Floor> floor;
    } CASES[] = {
        {"just below the slab", {0, 3.1f, 0}, RedHouse::GROUND},
        {"just above it", {0, 3.2f, 0}, RedHouse::UPPER},
        {"inner face of the front", {5.5f, 1, 0}, RedHouse::GROUND},
        {"outer face of the front", {5.8f, 1, 0}, {}},
        {"outer face of the side", {0, 5, 4.8f}, {}},
        {"roof", {0, 7.3f, 0}, {}},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(RedHouse::shone_on(c.at, size), c.floor) << c.what;
}

static void build_house(GameWorld& world)
{
    world.add<RedHouse>(Transform::at({0, 0.03f, 0}), Vector3{11.6f, 7.3f, 9.6f}, WHITE);
}

// The whole story: somebody lights the upper floor, what lives there comes out after him, and goes home in the end.
TEST(RedHouse, LightWakesWhatLivesThere)
{
    Match match({}, build_house);
    const RedHouse& house = *match.world().part<RedHouse>();
    PlayerCharacter& player = match.add(1000, 0, {16, 0.1f, 0});
    for (int i = 0; i < 4; ++i) { // to the laser
        Match::press(player, WEAPON_NEXT, i % 2 == 0);
        match.run(0.1);
    }
    Match::look_at(player, {5.6f, 5, 0}); // through the window
    Match::press(player, SHOOT);
    match.run(2.6);
    EXPECT_FALSE(house.is_lit(RedHouse::UPPER)) << "a laser needs three seconds";
    match.run(1);
    EXPECT_TRUE(house.is_lit(RedHouse::UPPER));
    EXPECT_FALSE(house.is_lit(RedHouse::GROUND));
    EXPECT_TRUE(match.world_on(player.tree()).part<RedHouse>()->is_lit(RedHouse::UPPER));
    Match::press(player, SHOOT, false);
    SoundLog& newcomer = match.join(1001).keep<SoundLog>();
    newcomer.is_kept = true;
    match.run(0.5);
    match.world().part<Admission>()->let_in(1001);
    EXPECT_EQ(newcomer.played, std::vector<std::string>{"light_switch"});

    BrownEnemy* enemy = match.world().first(BROWN_ENEMIES);
    ASSERT_TRUE(enemy);
    EXPECT_TRUE(house.is_in_room(enemy->position));
    float nearest = 99;
    for (int i = 0; i < 150; ++i) {
        match.on_server(player).state.protection_left = 5;
        match.run(0.1);
        nearest = std::min(nearest, enemy->position.distance(match.on_server(player).position));
    }
    EXPECT_LT(nearest, 3) << "it gets out of the door and to him";

    enemy->position = house.door_point(101);
    match.run(33);
    EXPECT_TRUE(enemy->is_waiting()) << "too far from home";
    EXPECT_LT(enemy->position.distance(house.brown_enemy_spawn_point()), 1);
    const Vector3 behind_house = house.door_point(-20); // where a firework may draw it
    enemy->position = behind_house;
    Match::press(player, SHOOT);
    match.run(0.3);
    Match::press(player, SHOOT, false);
    EXPECT_FALSE(enemy->is_waiting());
    EXPECT_TRUE(house.is_in_room(enemy->position)) << "from elsewhere it wouldn't find the door";
    enemy->position = behind_house;
    match.run(31);
    EXPECT_TRUE(enemy->is_waiting()) << "else nobody could wake it any more";
}

TEST(RedHouse, ItsEnemyHuntsOthersWhenItsManHasLeft)
{
    Match match({}, build_house);
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {16, 0.1f, 0}));
    PlayerCharacter& bert = match.on_server(match.add(1001, 0, {40, 0.1f, 0}));
    BrownEnemy::release(match.world(), anna.peer_id);
    match.run(6);
    anna.remove();
    for (int second = 0; second < 40; ++second) {
        bert.state.protection_left = 5;
        match.run(1);
    }
    EXPECT_LT(match.world().first(BROWN_ENEMIES)->position.distance(bert.position), 3);
}

TEST(RedHouse, ItsEnemyGoesHomeWhenItMayNotFollow)
{
    for (const float away : {40.f, 16.f}) { // also from somebody before its nose
        Match match({}, build_house);
        PlayerCharacter& player = match.on_server(match.add(1000, 0, {away, 0.1f, 0}));
        player.state.halo_left = 1000;
        BrownEnemy::release(match.world(), player.peer_id);
        match.run(60);
        EXPECT_TRUE(match.world().first(BROWN_ENEMIES)->is_waiting()) << away;
    }
}
