#include "files/ini.h"
#include "game/core/fear_zones.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_border.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/open_ground.h"
#include "game/maps/city/house_fence.h"
#include "game/maps/city/underground_garage.h"
#include "game/maps/houses/church.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/red_house.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/neighborhood.h"
#include "game/maps/town/plant_rule.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_definition.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "only_the_map.h"
#include "physics/physics_world.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

namespace {

struct Town : testing::Test {
    static void SetUpTestSuite()
    {
        tree = new Tree;
        tree->change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
        tree->advance(Tree::STEP);
    }
    static void TearDownTestSuite()
    {
        delete tree;
        tree = nullptr;
    }

    GameWorld& world() { return *tree->scene<GameWorld>(); }
    CityModel& city() { return *world().child<CityModel>(CityModel::NAME); }
    float ground(float x, float z)
    {
        RayHit hit = physics(world()).ray({x, 80, z}, {x, -20, z}, 1);
        return hit ? hit.point.y : -99;
    }

    static inline Tree* tree = nullptr;
};

} // namespace

TEST_F(Town, PeopleStandOnWhatTheySee)
{
    const struct {
        const char* where;
        float x, z, height;
    } PLACES[] = {
        {"paving before the meeting house", 12, 86, 0.1f},
        {"carriageway", -30, -64, 0.045f},
        {"lawn of the common", -190, 30, 0.03f},
        {"roof of the supermarket", 123, -64, 6.03f},
        {"edge of the map's ground", -1190, 440, 0.03f},
    };
    for (const auto& place : PLACES)
        EXPECT_NEAR(ground(place.x, place.z), place.height, 0.011) << place.where;
}

TEST_F(Town, SpawnsAreFreeAndInside)
{
    for (Node& spawn : world().child("TeamSpawns")->children()) {
        Vector3 place = static_cast<Node3D&>(spawn).position;
        EXPECT_TRUE(is_clear_of_buildings(world(), place, 3)) << spawn.name();
        EXPECT_TRUE(map_border(world()).inside_trigger({place.x, place.z})) << spawn.name();
    }
    EXPECT_EQ(world().child("TeamSpawns")->children().begin() != world().child("TeamSpawns")->children().end(), true);
    EXPECT_FALSE(map_border(world()).inside_hard({-1100, 300}));
    const Box3& house = city().child<CityMesh>("Sparkasse")->box();
    EXPECT_FALSE(is_clear_of_buildings(world(), house.middle().flat(), 1)) << "else trees grow in rooms";
}

TEST_F(Town, NobodyIsPutDownOnAPlot)
{
    HouseFence& fences = *world().child<HouseFence>("HouseFences");
    const Box3& house = city().child<CityMesh>("RotesHaus")->box();
    std::optional<Vector2> place = fences.push_outside({house.middle().x, house.middle().z}, 3.5);
    ASSERT_TRUE(place);
    EXPECT_GT(house.distance({float(place->x), house.low.y, float(place->y)}), 4.5);
    Vector2 street{-30, -64};
    EXPECT_EQ(*fences.push_outside(street), street);
}

TEST_F(Town, EnemiesAppearBesideHousesInsteadOfInThem)
{
    const Box3& house = city().child<CityMesh>("Sparkasse")->box();
    const int before = world().count(STREET_ENEMIES);
    world().part<EnemyWaves>()->server_spawn_enemies("enemy", 8, house.middle().flat(), 4);
    EXPECT_EQ(world().count(STREET_ENEMIES), before + 8);
    for (StreetEnemy& enemy : world().all(STREET_ENEMIES)) {
        EXPECT_GT(house.distance({enemy.position.x, house.low.y, enemy.position.z}), 3.5)
            << enemy.position.x << " " << enemy.position.z;
        enemy.remove();
    }
}

// A quest sends people to draw it out. Its enemy turns at what it fears, also inside its own door.
TEST_F(Town, NothingFearedLiesBeforeTheRedHouse)
{
    for (double out : {-1.2, 0.0, 2.5, 8.0})
        EXPECT_FALSE(tree->keep<FearZones>().reached(world().part<RedHouse>()->door_point(out))) << out;
}

// Somebody inside a wall is talked to by nobody, and nobody gets to a place that is all walls.
TEST_F(Town, PeopleAndGoalsOfQuestsHaveRoomAboutThem)
{
    const auto room_about = [&](Vector3 place, float distance) {
        int free = 0;
        for (int i = 0; i < 12; ++i) {
            const Vector3 beside = place + direction_of(static_cast<float>(i * TAU / 12)) * distance;
            const Vector3 feet = floor_at(world(), beside, place.y) + UP * 0.3f; // over kerbs and steps
            free += !physics(world()).touches({feet, 0.3f, 1.5f}, WORLD);
        }
        return free;
    };
    for (const MapFile& file : map_files(tree->keep<CommandLine>(), "npc", "Wendelmoor")) {
        const NpcDefinition npc = NpcDefinition::read(file.id, read_ini(file.path).sections);
        const Vector3 place = place_of(world(), npc).place;
        if (npc.section.whole("schlitten") == 0 && !npc.section.flag("unsichtbar")) // these mark where others sleep
            EXPECT_GE(room_about(place, npc.quests.empty() ? 2.2f : 1.2f), 4) << npc.name; // some sell in a stall
    }
    for (const auto& [id, area] : quest_areas(world())) {
        const Vector3 middle{static_cast<float>(area.centre.x), 0, static_cast<float>(area.centre.y)};
        EXPECT_GE(std::max(room_about(floor_at(world(), middle, 0), 2), room_about(floor_at(world(), middle, 0), 6)), 4)
            << id;
    }
}

TEST_F(Town, WhoRunsStraightToAGoalIsNotTakenHomeOnTheWay)
{
    constexpr double LONGEST = MapBorder::DRAIN_SECONDS * 4; // metres, for whoever walks
    for (Node& camp : world().child("TeamSpawns")->children())
        for (const auto& [id, area] : quest_areas(world())) {
            const Vector2 from{static_cast<Node3D&>(camp).position.x, static_cast<Node3D&>(camp).position.z};
            const int steps = static_cast<int>((area.centre - from).length() / 5) + 1;
            double outside = 0, longest = 0;
            for (int i = 0; i <= steps; ++i) {
                const Vector2 place = from + (area.centre - from) * (double(i) / steps);
                outside = map_border(world()).inside_trigger(place) ? 0 : outside + 5;
                longest = std::max(longest, outside);
            }
            EXPECT_LT(longest, LONGEST) << "from " << camp.name() << " to " << id;
        }
}

TEST_F(Town, HiddenBuildingsLetEverybodyThrough)
{
    CityMesh& house = *city().child<CityMesh>("Sparkasse");
    Vector3 middle = house.box().middle();
    EXPECT_GT(ground(middle.x, middle.z), 6);
    house.set_replaced(true);
    EXPECT_LT(ground(middle.x, middle.z), 0.2f);
    house.set_replaced(false);
    EXPECT_GT(ground(middle.x, middle.z), 6);
}

TEST(GroundHoles, AreOpenToTheirEdge)
{
    GroundHoles holes;
    holes.add({10, 20}, {1, 1}, {4, 2});
    Surface ground;
    ground.add_quad({-50, 0, 50}, {-50, 0, -50}, {50, 0, -50}, {50, 0, 50});
    holes.cut(ground);
    double area = 0;
    for (std::size_t i = 0; i + 2 < ground.indices.size(); i += 3) {
        Vector3 a = ground.places[ground.indices[i]], b = ground.places[ground.indices[i + 1]],
                c = ground.places[ground.indices[i + 2]];
        EXPECT_GE(cross(c - a, b - a).y, -1e-4f) << "a face looks down";
        area += cross(c - a, b - a).length() / 2;
        Vector3 middle = (a + b + c) / 3;
        EXPECT_FALSE(holes.contains({middle.x, middle.z}, -0.001));
    }
    EXPECT_NEAR(area, 100 * 100 - 8 * 4, 0.02);
}

TEST(MapObjectList, AServersListReplacesItsKinds)
{
    MapObjectList list;
    const std::string path = "data/map_objects.json";
    auto count = [&](const char* type) {
        int found = 0;
        for (const Record& object : list.shared_objects(path))
            found += object.text("type") == type;
        return found;
    };
    const int points = count("ctf"), hedges = count("hedge");
    ASSERT_GT(points, 0);
    ASSERT_GT(hedges, 0);
    list.set_server_objects(
        {{{"type", "area"}, {"x", 1}, {"z", 2}}, {{"type", "hedge"}, {"x", 1}, {"z", 2}}, {{"type", "ctf"}}});
    EXPECT_EQ(list.server_objects().size(), 1u) << "other kinds and things without a place are refused";
    EXPECT_EQ(count("ctf"), 0);
    EXPECT_EQ(count("area"), 1);
    EXPECT_EQ(count("hedge"), hedges);
    list.clear_server_objects();
    EXPECT_EQ(count("ctf"), points);
    const int revision = list.server_revision();
    list.clear_server_objects();
    EXPECT_EQ(list.server_revision(), revision);
}

TEST(PlantRule, GrowsTheSameEverywhere)
{
    EXPECT_NEAR(PlantRule::hash({0, 0}, 1), 0.219445388, 1e-8);
    EXPECT_NEAR(PlantRule::hash({10, 20}, 1), 0.306641155, 1e-8);
    EXPECT_NEAR(PlantRule::hash({-300, 200}, 2), 0.076815352, 1e-8);
}

// Goes from point to point, and answers where it stands after some seconds.
static Vector3 walk(GameWorld& world, Vector3 from, std::vector<Vector2> points)
{
    struct Walker : PlayerBrain {
        void update(PlayerCharacter& player, double seconds) override
        {
            const Vector2 way = points.front() - Vector2{player.position.x, player.position.z};
            if (way.length() < 0.4 && points.size() > 1)
                points.erase(points.begin());
            player.turn(yaw_of({float(way.x), 0, float(way.y)}) - player.rotation.y, 0);
            player.movement.update({.way = {0, way.length() < 0.2 ? 0.0 : -1.0}}, seconds);
        }
        std::vector<Vector2> points;
    };
    auto& player = static_cast<PlayerCharacter&>(
        world.players.spawn({{"t", "player"}, {"id", -1}, {"name", "A"}, {"ghost", true}, {"p", from}}));
    auto brain = make<Walker>();
    brain->points = std::move(points);
    player.brain = std::move(brain);
    for (int i = 0; i < 60 * 15; ++i)
        world.tree().advance(Tree::STEP);
    const Vector3 end = player.position;
    player.remove();
    world.tree().advance(Tree::STEP);
    return end;
}

TEST_F(Town, TheChurchIsEnteredByItsDoors)
{
    Church* church = world().child<Church>("Church");
    ASSERT_TRUE(church);
    EXPECT_TRUE(is_enclosed_area(world(), church->altar_point()));
    const Vector2 before = church->door_front(1);
    const Vector3 outside{float(before.x), 1.2f, float(before.y)},
        way = church->to_world({-5, 0, 0}) - church->position;
    auto can_enter = [&](const char* name) { // through the middle of that leaf
        const Vector3 from = outside + church->child<HouseDoor>(name)->world().axis(0) * -0.6f;
        return !physics(world()).ray(from, from + way, 1);
    };
    for (const char* name : {"EntranceDoor", "EntranceDoor2"}) {
        EXPECT_FALSE(can_enter(name)) << name;
        church->child<HouseDoor>(name)->set_open(true);
    }
    for (int i = 0; i < 60; ++i)
        tree->advance(Tree::STEP);
    EXPECT_TRUE(can_enter("EntranceDoor"));
    EXPECT_TRUE(can_enter("EntranceDoor2"));

    // Between the open leaf and the pews to the aisle
    const Vector2 inside = church->door_front(-2.6);
    const Vector3 own = church->to_local({float(inside.x), 0, float(inside.y)}),
                  aisle = church->to_world({own.x, 0, 6.3f}), altar = church->altar_point(),
                  end = walk(world(), outside, {inside, {aisle.x, aisle.z}, {altar.x, altar.z}});
    EXPECT_LT(end.flat_distance(altar), 0.5f);
}

TEST_F(Town, TheGarageIsReachedByEveryRampAndStair)
{
    ASSERT_TRUE(world().child("UndergroundGarage"));
    for (const GaragePlan::Ramp& ramp : GaragePlan::RAMPS) {
        const Vector2 top = ramp.start - ramp.way * 2, bottom = ramp.start + ramp.way * (ramp.length() + 2);
        EXPECT_NEAR(walk(world(), {float(top.x), 0.3f, float(top.y)}, {bottom}).y, GaragePlan::FLOOR_Y, 0.05f)
            << top.x << ", " << top.y;
    }
    for (const GaragePlan::Stair& stair : GaragePlan::STAIRS) {
        const Vector2 top = stair.centre() + stair.along() * 5, door = stair.facade - stair.along() * 2.5;
        const Vector3 end = walk(
            world(), {float(top.x), 0.3f, float(top.y)}, {stair.centre() - stair.along() * 2.5, door - stair.out * 3});
        EXPECT_NEAR(end.y, GaragePlan::FLOOR_Y, 0.05f) << top.x << ", " << top.y;
        EXPECT_LT((Vector2{end.x, end.z} - (door - stair.out * 3)).length(), 0.5) << top.x << ", " << top.y;
    }
}
