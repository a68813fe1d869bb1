#include "files/content.h"
#include "files/json.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/maps/village/village_meadow.h"
#include "game/maps/village/village_music.h"
#include "game/maps/village/village_sky.h"
#include "game/maps/village/village_world.h"
#include "only_the_map.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <cmath>

#include <gtest/gtest.h>

TEST(Village, MeadowLeavesPathsAndHousesFree)
{
    const VillageLand land({{"wege", Array{Record{{"breite", 4}, {"punkte", Array{Array{-50, 8}, Array{50, 8}}}}}}});
    MeadowPlan plan(land);
    plan.keep_free({{"typ", "haus"}, {"x", 8}, {"z", 24}});
    plan.keep_free({{"typ", "huhn_braun"}, {"x", 2}, {"z", 18}});
    plan.keep_free({{"type", "area"}, {"cqb", true}, {"x", 13}, {"z", 14}, {"breite", 2}, {"tiefe", 4}});
    int blades = 0, near_house = 0, in_yard = 0;
    for (int z : {0, 1}) {
        const MeadowPlan::Grown square = plan.grow(0, z), again = plan.grow(0, z);
        for (int kind = 0; kind < GrassPlants::COUNT; ++kind) {
            ASSERT_EQ(square.plants[kind].size(), again.plants[kind].size());
            for (std::size_t i = 0; i < square.plants[kind].size(); ++i) {
                const Vector3 at = square.plants[kind][i].place.place();
                EXPECT_EQ(at, again.plants[kind][i].place.place());
                near_house += at.flat_distance({8, 0, 24}) < 6.49f;
                in_yard += std::abs(at.x - 13) < 1.99f && std::abs(at.z - 14) < 2.99f;
                if (kind < GrassPlants::PEBBLE) {
                    EXPECT_GT(std::abs(at.z - 8), 1.85f) << "nobody mows the path";
                    ++blades;
                }
            }
        }
    }
    EXPECT_EQ(near_house, 0);
    EXPECT_EQ(in_yard, 0);
    EXPECT_GT(blades, 1000);
    for (const auto& plants : plan.grow(9, 0).plants)
        for (const InstancedMesh::Instance& plant : plants)
            EXPECT_LT(plant.place.place().x, 146.9f);
}

TEST(Village, BuildingsKeepOutTheRain)
{
    Tree tree;
    tree.keep<MapProfile>().current = MapProfile::ZEITREISE;
    tree.change_scene([]() -> Owned<Node> { return make<OnlyTheMap>(); });
    tree.advance(Tree::STEP);
    const GameWorld& world = world_of(*tree.scene());
    int buildings = 0;
    for (const Record& object : read_json(content_path("data/zeitreise_platzierung.json")).array("objekte").records())
        if (const std::string kind = object.text("typ"); kind == "haus" || kind == "scheune" || kind == "schuppen") {
            const Vector3 head
                = world.part<VillageWorld>()->on_ground(object.number("x"), object.number("z")) + UP * 1.8f;
            EXPECT_TRUE(physics(world).ray(head + UP * 40, head, WORLD)) << kind << " at " << head.x << ", " << head.z;
            ++buildings;
        }
    EXPECT_GT(buildings, 20);
}

TEST(Village, FestivalRunsAsLongAsTheLongestWish)
{
    Tree tree;
    tree.has_display = true;
    tree.change_scene([]() -> Owned<Node> {
        struct Stage : GameWorld {
            bool has_map() const override { return false; }
            bool starts_session() const override { return false; }
        };
        return make<Stage>();
    });
    tree.advance(Tree::STEP);
    tree.scene()->add<Camera>().make_current();
    tree.scene()->find<DayCycle>()->freeze_at(12 * 3600);
    VillageSky& sky = tree.scene()->add<VillageSky>();
    std::string heard;
    sky.fest_changed.connect(sky, [&](bool is_on) { heard += is_on ? "on " : "off "; });
    const auto run = [&](double seconds) {
        for (int i = 0; i < seconds / Tree::STEP; ++i)
            tree.advance(Tree::STEP);
    };
    sky.start_fest(10);
    run(2);
    sky.start_fest(5);
    run(7);
    EXPECT_TRUE(sky.fest_active());
    EXPECT_FALSE(sky.find<MeshInstance>()) << "no shooting stars by day";
    run(2);
    EXPECT_EQ(heard, "on off ");
    sky.start_fest(10);
    tree.scene()->find<DayCycle>()->freeze_at(0);
    bool has_star = false; // each is gone after half a second
    for (int i = 0; i < 50 && !has_star; ++i) {
        run(0.1);
        has_star = sky.find<MeshInstance>();
    }
    EXPECT_TRUE(has_star);
}

TEST(Village, MusicIsAsLoudAllOverTheVillage)
{
    const auto heard = [](double distance) {
        return VillageMusic::correction(distance) - 20 * std::log10(std::max(distance, 22.0) / 22);
    };
    EXPECT_NEAR(heard(5), 0, 0.01);
    EXPECT_NEAR(heard(85), -3.5, 0.1);
    EXPECT_NEAR(heard(148), -7, 0.01);
    EXPECT_NEAR(heard(296), -13.02, 0.01);
}
