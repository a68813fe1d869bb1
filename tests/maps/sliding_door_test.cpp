#include "game/maps/houses/sliding_door.h"

#include "game/core/quest_schedule.h"
#include "game/maps/houses/shop_ban.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_npc.h"
#include "game/people/npc/quest_progress.h"
#include "game/people/npc/quest_server.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_forces.h"
#include "physics/physics_body.h"
#include "play/match.h"

#include <gtest/gtest.h>

TEST(SlidingDoor, OpensForCustomersButNotForWhoIsBanned)
{
    Match match({}, [](GameWorld& world) {
        for (float side : {-1.0f, 1.0f})
            world.add<StaticBody>(Shape::box({20, 3, 0.3f}, {side * 11, 1.5f, 0}), WORLD);
        Owned<SlidingDoor> door = make<SlidingDoor>("Tuer", Vector2{2, 2.4}, 1, SlidingDoor::Look{});
        door->position = {-1, 0, 0};
        door->ban.shop = "markt";
        world.adopt(std::move(door));
    });
    QuestServer& quests = match.world().part<QuestManager>()->server;
    match.world().npcs.spawn(QuestNpc::spawn_record("theo", Record(), {50, 0, 50}, 0)); // no quests without people
    quests.adopt_npcs();
    PlayerCharacter& customer = match.add(1000, 0, {0.3f, 0.1f, 6});
    PlayerCharacter& thief = match.add(1001, 0, {-0.3f, 0.1f, 9});
    for (int peer : {1000, 1001})
        match.world().part<Admission>()->player_joined(peer, {{"key", ""}});
    match.run(0.3);
    QuestPlayer& banned = quests.players().at(1001);
    banned.progress.ban("markt");
    banned.progress.record.record("hausverbote").set("markt", QuestSchedule::now_unix() + 3600); // also at midnight
    quests.tell(banned);
    match.run(0.3);
    const SlidingDoor& seen_by_thief = *match.world_on(thief.tree()).first(SLIDING_DOORS);
    for (PlayerCharacter* player : {&customer, &thief}) {
        Match::look_at(*player, {player->position.x, 1.6f, -20});
        Match::press(*player, MOVE_FORWARD);
    }
    match.run(3);
    EXPECT_LT(customer.position.z, -3);
    EXPECT_GT(thief.position.z, 0) << "right behind him, through the open door";
    EXPECT_EQ(thief.controls->door_notice, "Du hast Hausverbot bis morgen.");
    EXPECT_EQ(customer.controls->door_notice, "");
    match.run(4);
    EXPECT_FALSE(seen_by_thief.is_open()) << "nobody else is near";

    thief.position = {-0.3f, 0.1f, -6}; // banned while he was inside
    Match::look_at(thief, {-0.3f, 1.6f, 20});
    match.run(3);
    EXPECT_GT(thief.position.z, 3) << "a ban keeps out, not in";
    EXPECT_EQ(thief.controls->door_notice, "") << "he has gone";
    Match::look_at(thief, {-0.3f, 1.6f, -20});
    match.run(3);
    EXPECT_GT(thief.position.z, 0);
}

TEST(SlidingDoor, IsHeardOpeningAndClosing)
{
    Match match({}, [](GameWorld& world) {
        world.adopt(make<SlidingDoor>("Tuer", Vector2{2, 2.4}, 1, SlidingDoor::Look{}));
    });
    PlayerCharacter& customer = match.add(1000, 0, {1, 0.1f, 2});
    SoundLog& heard = customer.tree().keep<SoundLog>();
    match.run(1);
    EXPECT_TRUE(match.world_on(customer.tree()).first(SLIDING_DOORS)->is_open());
    heard.is_kept = true;
    match.on_server(customer).forces.server_move_to({1, 0.1f, 9});
    match.run(3);
    EXPECT_EQ(std::ranges::count(heard.played, "door_close"), 1);
    match.on_server(customer).forces.server_move_to({1, 0.1f, 2});
    match.run(1);
    EXPECT_EQ(std::ranges::count(heard.played, "door_open"), 1);
}
