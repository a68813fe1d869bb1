#include "game/looks/effects/snow_tracks.h"

#include "game/core/layers.h"
#include "physics/physics_body.h"
#include "play/match.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/mesh_instance.h"

#include <gtest/gtest.h>

class SnowTracksTest : public testing::Test {
protected:
    SnowTracksTest()
    {
        match.world().add<Camera>().make_current();
        match.server.keep<SurfaceWeather>().snow = 1;
        match.run(0.1);
    }
    std::size_t count(const char* layer) { return tracks.child<InstancedMesh>(layer)->count(); }
    std::size_t after_walking(std::initializer_list<Vector3> way)
    {
        const std::size_t before = count("Spuren");
        Node3D& walker = match.world().add<Node3D>();
        for (Vector3 place : way) {
            walker.position = place;
            tracks.follow(walker, SnowTracks::PERSON);
        }
        return count("Spuren") - before;
    }

    Match match;
    SnowTracks& tracks = match.world().add<SnowTracks>();
};

TEST_F(SnowTracksTest, StepsInTheOpen)
{
    match.world().add<StaticBody>(Shape::box({6, 0.2f, 6}, {20, 3, 0}), WORLD, "Dach");
    match.run(0.1);
    EXPECT_EQ(after_walking({{0, 0, 0}}), 0u) << "nobody knows yet where he came from";
    EXPECT_EQ(after_walking({{0, 0, 0}, {0.7f, 0, 0}, {0.8f, 0, 0}}), 1u);
    EXPECT_EQ(after_walking({{0, 0, 0}, {3, 0, 0}, {3, 0, 0}}), 4u) << "three at once, the rest next time";
    EXPECT_EQ(after_walking({{0, 0, 0}, {5, 0, 0}}), 0u) << "a jump to another place";
    EXPECT_EQ(after_walking({{19, 0, 0}, {21, 0, 0}}), 0u) << "under a roof";
    EXPECT_EQ(after_walking({{80, 0, 0}, {82, 0, 0}}), 0u) << "too far to be seen";
}

TEST_F(SnowTracksTest, ShotsAndGrenadesBareTheGround)
{
    match.world().add<StaticBody>(Shape::box({0.2f, 2, 40}, {1, 1, 0}), WORLD, "Wand");
    match.run(0.1);
    SnowTracks::shot(match.world(), {-5, 1.5f, 0}, {0.9f, 1, 0});
    EXPECT_EQ(count("Einschlaege"), 0u) << "a wall has no snow";
    SnowTracks::shot(match.world(), {-5, 1.5f, 0}, {-2, 0, 0});
    EXPECT_EQ(count("Einschlaege"), 1u);
    SnowTracks::grenade(match.world(), {0, 0.1f, 0});
    EXPECT_GT(count("Einschlaege"), 60u);
    for (const InstancedMesh::Instance& mark : tracks.child<InstancedMesh>("Einschlaege")->instances())
        EXPECT_LT(mark.place.place().x, 0.9f) << "behind the wall";
    match.server.keep<SurfaceWeather>().snow = 0.3f;
    const std::size_t before = count("Einschlaege");
    SnowTracks::grenade(match.world(), {-8, 0, 0});
    EXPECT_EQ(count("Einschlaege"), before) << "too little snow";
}
