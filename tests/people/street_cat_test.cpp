#include "game/people/ai/street_cat.h"

#include "game/core/layers.h"
#include "game/people/ai/street_cats.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/team_match.h"
#include "game/play/session/play_time.h"
#include "play/match.h"

#include <gtest/gtest.h>

static StreetCat& add_cat(Match& match, Vector3 from, Vector3 to, bool is_duzide = false)
{
    GameWorld& world = match.world();
    return world.spawn<StreetCat>(world.animals, StreetCat::spawn_record(from, to, is_duzide));
}

TEST(StreetCat, CrossesTheStreetForAllAndIsGone)
{
    Match match;
    PlayerCharacter& anna = match.add(1000);
    const StreetCat& cat = add_cat(match, {-5, 0, -8}, {5, 0, -8});
    match.run(4);
    const StreetCat* seen = anna.first(STREET_CATS);
    ASSERT_TRUE(seen);
    EXPECT_NEAR(cat.position.x, -5 + 4 * 1.3, 0.3);
    EXPECT_LT(seen->position.distance(cat.position), 0.3f);
    match.run(4);
    EXPECT_FALSE(anna.first(STREET_CATS));
}

TEST(StreetCat, GivesUpAtAWall)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({0.2f, 2, 30}, {0, 1, -8}), WORLD, "Wall");
    });
    const Handle<StreetCat> cat(add_cat(match, {-3, 0, -8}, {9, 0, -8}));
    match.run(4);
    EXPECT_TRUE(cat);
    match.run(3);
    EXPECT_FALSE(cat);
}

TEST(StreetCat, ShootingItIsAFoul)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000, 2));
    match.world().part<TeamMatch>()->server_start(600);
    StreetCat& cat = add_cat(match, {-5, 0, -8}, {35, 0, -8});
    match.run(1);
    const int before = match.world().part<TeamMatch>()->round.penalties[2];
    const Vector3 head = cat.position + direction_of(cat.rotation.y) * 0.25f + UP * 0.3f;
    const RayHit hit = physics(cat).ray(head + Vector3{0, 0, 3}, head - Vector3{0, 0, 3}, CATS);
    ASSERT_TRUE(hit);
    ShotServer::hit(*hit.body, {anna, hit.point, anna.position});
    match.run(1);
    EXPECT_EQ(match.world().part<TeamMatch>()->round.penalties[2], before + 1);
    EXPECT_GT(cat.position.x, 2) << "it runs";
}

TEST(StreetCat, KeepsCompanyUntilItsFriendIsDown)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000));
    StreetCats& cats = match.world().add<StreetCats>();
    cats.server_call_duzide(anna);
    const StreetCat* duzide = match.world().first(STREET_CATS);
    ASSERT_TRUE(duzide && duzide->is_duzide);
    match.run(5);
    for (int i = 0; i < 20; ++i) {
        match.run(1);
        EXPECT_NEAR(duzide->position.flat_distance(anna.position), 2, 0.9) << i;
    }
    cats.server_call_duzide(anna); // she is tired of it for ten minutes
    EXPECT_EQ(match.world().count(STREET_CATS), 1);
    anna.state.state = LifeState::DOWN;
    match.run(3);
    EXPECT_GT(duzide->position.flat_distance(anna.position), 15);
}

TEST(StreetCats, AppearWhereTheyBegin)
{
    Match match;
    PlayerCharacter& anna = match.add(1000, 0, {100, 0, 100});
    match.server.keep<CommandLine>().game = {"--cat-interval=1"};
    match.world().add<StreetCats>();
    match.world().part<PlayTime>()->begin();
    int frames = 0;
    for (int i = 0; i < 180; ++i) {
        match.run(Tree::STEP);
        if (const StreetCat* seen = anna.first(STREET_CATS)) {
            ++frames;
            ASSERT_LT(seen->position.flat_distance(anna.position), 40) << "in frame " << frames;
        }
    }
    EXPECT_GT(frames, 60);
}

TEST(StreetCats, CrossBeforeSomebodysEyes)
{
    Match match;
    PlayerCharacter& anna = match.on_server(match.add(1000));
    StreetCats& cats = match.world().add<StreetCats>();
    for (int i = 0; i < 20; ++i) {
        ASSERT_TRUE(cats.spawn_cat(i % 2));
        StreetCat& cat = *match.world().first(STREET_CATS);
        const Vector3 middle = cat.position + direction_of(cat.rotation.y) * 20;
        EXPECT_GT(dot(normalized(middle - anna.position), direction_of(anna.rotation.y)), 0.8f);
        EXPECT_NEAR(middle.flat_distance(anna.position), 13, 5.2);
        cat.remove();
    }
}
