#include "game/maps/houses/template_house.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/open_ground.h"
#include "game/maps/houses/green_garden.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/house_plan.h"
#include "game/maps/houses/sliding_door.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "net/spawn_root.h"
#include "only_the_map.h"
#include "physics/capsule_body.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <set>

namespace {

// Somebody who always walks straight to the next point.
struct Walker : CapsuleBody {
    Walker() : CapsuleBody("Walker", PLAYERS, WORLD | WALK_ONLY) {}

    // Empty when it got there, else where it stuck.
    std::string walk(const std::vector<Vector3>& way)
    {
        position = way[0] + UP * 0.1f;
        place();
        velocity = {};
        for (std::size_t i = 0; i < way.size(); ++i) {
            for (int step = 0; position.flat_distance(way[i]) > 0.15f; ++step) {
                if (step > 60 * 6)
                    return format("stuck at %s on its way to %s", show(position), show(way[i]));
                const Vector3 ahead = normalized((way[i] - position).flat()) * 3.f;
                velocity = {ahead.x, is_on_floor() ? 0 : velocity.y - 9.8f / 60, ahead.z};
                move(1.0 / 60);
            }
            if (std::abs(position.y - way[i].y) > 0.35f)
                return format("%s above or below %s", show(position), show(way[i]));
        }
        return "";
    }
    static std::string show(Vector3 p) { return format("(%.2f, %.2f, %.2f)", p.x, p.y, p.z); }
};

// A player who does the same.
struct Visitor : PlayerBrain {
    explicit Visitor(std::vector<Vector3> way) : way(std::move(way)) {}
    void update(PlayerCharacter& player, double seconds) override
    {
        if (next < way.size() && player.position.flat_distance(way[next]) < 0.2f)
            ++next;
        if (next == way.size())
            return;
        player.rotation.y = yaw_of(way[next] - player.position);
        player.movement.update({.way = {0, -1}}, seconds);
    }
    std::vector<Vector3> way;
    std::size_t next = 1;
};

// The home town with all its doors open.
struct OpenTown {
    OpenTown()
    {
        tree.change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
        tree.advance(Tree::STEP);
        for (HouseDoor& door : world().all(HOUSE_DOORS))
            door.set_open(true);
        for (SlidingDoor& door : world().all(SLIDING_DOORS)) // they would shut again behind nobody
            for (Node& leaf : door.children())
                for (Node& part : leaf.children())
                    if (auto* glass = dynamic_cast<StaticBody*>(&part)) {
                        glass->layers = 0;
                        glass->place();
                    }
        for (int i = 0; i < 60; ++i)
            tree.advance(Tree::STEP);
    }
    GameWorld& world() { return *tree.scene<GameWorld>(); }

    Tree tree;
};

} // namespace

TEST(TemplateHouses, PeopleGetThroughEveryDoorAndUpEveryStair)
{
    OpenTown town;
    GameWorld& world = town.world();
    Walker& walker = world.add<Walker>();
    int houses = 0;
    for (Node& child : world.children()) {
        auto* house = dynamic_cast<TemplateHouse*>(&child);
        if (!house)
            continue;
        ++houses;
        for (Node& part : house->children())
            if (auto* door = dynamic_cast<HouseDoor*>(&part)) {
                const Vector3 middle = door->centre() - UP, across = door->world().axis(2);
                for (float side : {-1.0f, 1.0f})
                    EXPECT_EQ(walker.walk({middle - across * (side * 0.75f), middle + across * (side * 0.75f)}), "")
                        << house->name() << ", " << door->name();
            }
        auto level = [&](const std::string& name) {
            for (const Record& floor : house->data.array("floors").records())
                if (floor.text("name") == name)
                    return floor.number("level");
            return -99.0;
        };
        for (const Record& stair : house->data.array("stairs").records()) {
            const Range e = Range::of(stair["e"]), n = Range::of(stair["n"]), divider = Range::of(stair["divider"]);
            const double first = (n.from + divider.from) / 2, second = (divider.to + n.to) / 2,
                         turn = stair.number("turn_e");
            const double low = level(stair.text("from")), high = level(stair.text("to")),
                         out = (e.from + turn) / 2 - 0.1;
            auto share = [&](double of) { return low + (high - low) * of; };
            std::vector<Vector3> way = {house->at(e.to + 0.7, first, low), house->at(turn, first, share(0.37)),
                house->at(out, first + 0.1, share(0.42)), house->at(out, second - 0.1, share(0.6)),
                house->at(turn, second, share(0.66)), house->at(e.to + 0.6, second, high)};
            EXPECT_EQ(walker.walk(way), "") << house->name() << ", up";
            std::reverse(way.begin(), way.end());
            EXPECT_EQ(walker.walk(way), "") << house->name() << ", down";
        }
    }
    EXPECT_GE(houses, 5);
}

// Everywhere in a house that somebody gets to who comes in at its front door and stands upright.
struct Visited {
    Visited(PhysicsWorld& physics, const TemplateHouse& house) : physics(physics), house(house)
    {
        for (const Vector2 front : house.door_fronts(0.5)) {
            const Vector3 step{float(front.x), 0, float(front.y)}; // some doors have a landing
            if (const RayHit ground = physics.ray(step + UP * 0.6f, step - UP * 0.2f, WORLD | WALK_ONLY))
                go(ground.point, ground.point.y);
        }
        while (!waiting.empty()) {
            const Vector3 from = waiting.back();
            waiting.pop_back();
            for (const Vector3 way : {Vector3{STEP, 0, 0}, {-STEP, 0, 0}, {0, 0, STEP}, {0, 0, -STEP}})
                go(from + way, from.y);
        }
    }
    void go(Vector3 to, float before)
    {
        constexpr float RISE = 0.18f;                  // as high as one walks up without a jump
        constexpr float RADIUS = 0.3f, HEIGHT = 1.75f; // a little slim: people find the middle of a narrow door
        const RayHit floor = physics.ray(to + UP * (RISE + 0.1f), to - UP * 1.0f, WORLD | WALK_ONLY);
        if (!house.contains(to, 1.5) || !floor || std::abs(floor.point.y - before) > RISE)
            return;
        to.y = floor.point.y;
        if (physics.touches({to + UP * RISE, RADIUS, HEIGHT - RISE}, WORLD | WALK_ONLY))
            return;
        if (seen.insert({std::lround(to.x / STEP), std::lround(to.z / STEP), std::lround(to.y / 1.2f)}).second) {
            waiting.push_back(to);
            places.push_back(to);
        }
    }
    static constexpr float STEP = 0.07f;
    PhysicsWorld& physics;
    const TemplateHouse& house;
    std::set<std::array<long, 3>> seen;
    std::vector<Vector3> waiting, places;
};

TEST(TemplateHouses, EveryRoomIsReachedFromTheStreet)
{
    OpenTown town;
    int rooms = 0;
    for (Node& child : town.world().children()) {
        auto* house = dynamic_cast<TemplateHouse*>(&child);
        if (!house)
            continue;
        const Visited visited(physics(town.world()), *house);
        for (const Record& floor : house->data.array("floors").records())
            for (const Record& room : floor.array("rooms").records()) {
                ++rooms;
                const Range e = Range::of(room["e"]), n = Range::of(room["n"]);
                const Vector3 a = house->to_local(house->at(e.from, n.from, floor.number("level"))),
                              b = house->to_local(house->at(e.to, n.to, floor.number("level")));
                int reached = 0;
                for (const Vector3 point : visited.places) {
                    const Vector3 place = house->to_local(point);
                    reached += std::abs(place.y - a.y) < 0.2f && place.x > std::min(a.x, b.x)
                        && place.z > std::min(a.z, b.z) && place.x < std::max(a.x, b.x) && place.z < std::max(a.z, b.z);
                }
                EXPECT_GE(reached, 20) << house->name() << ", " << floor.text("name") << ": the room at (" << e.middle()
                                       << ", " << n.middle() << ")";
            }
    }
    EXPECT_GE(rooms, 100);
}

TEST(TemplateHouses, NobodyJumpsThroughAWindow)
{
    constexpr double JUMP = 0.6;
    OpenTown town;
    for (Node& child : town.world().children())
        if (auto* house = dynamic_cast<TemplateHouse*>(&child))
            for (const Record& floor : house->data.array("floors").records())
                for (const Record& window : floor.array("windows").records()) {
                    const Range up = Range::of(window["y"]);
                    const std::string side = window.text("side");
                    if (up.from >= JUMP || up.to < 1 || (side != "front" && side != "back"))
                        continue;
                    const double line = side == "front" ? 0 : house->data.array("size")[1].number(),
                                 at = window.number("at"), y = floor.number("level") + up.middle();
                    EXPECT_TRUE(
                        physics(town.world()).ray(house->at(at, line - 0.8, y), house->at(at, line + 0.8, y), WORLD))
                        << house->name() << ", " << side << " window at " << at;
                }
}

TEST(TemplateHouses, FromTheStreetThroughTheGreenHouseToItsTerraceAndRound)
{
    OpenTown town;
    auto* house = town.world().child<TemplateHouse>(GreenGarden::HOUSE);
    ASSERT_TRUE(house);
    constexpr double FLOOR_Y = 0.32, SOUTH = 10.3;
    const struct {
        double e, n, height;
    } PLACES[] = {
        {1.2, -8, 0},
        {1, -2.4, 0},
        {1, -0.8, FLOOR_Y},
        {1, 0.6, FLOOR_Y}, // in at the front door
        {3, 1.6, FLOOR_Y},
        {3, 4.6, FLOOR_Y},
        {3, 6, FLOOR_Y},
        {4.6, 7.4, FLOOR_Y}, // hall and living room
        {6.07, 9.4, FLOOR_Y},
        {6.07, SOUTH + 0.8, FLOOR_Y},
        {4.9, SOUTH + 2.7, FLOOR_Y}, // winter garden
        {3.2, SOUTH + 2.85, 0},
        {2, SOUTH + 3.6, 0},
        {2.6, SOUTH + 6, 0}, // terrace
        {6, SOUTH + 5.2, 0},
        {11.2, SOUTH + 4, 0},
        {11.2, -1.8, 0},
        {7, -3, 0},
        {4, -2, 0}, // round the firewood
        {2.4, -2.4, 0},
        {1, -2.4, 0},
    };
    std::vector<Vector3> way;
    for (const auto& place : PLACES)
        way.push_back(house->to_world(GreenGarden::at(place.e, place.n, place.height)));
    auto& player = static_cast<PlayerCharacter&>(town.world().players.spawn(
        {{"t", "player"}, {"id", -1}, {"name", "Gast"}, {"team", 0}, {"ghost", true}, {"p", way[0]}}));
    player.brain = make<Visitor>(way);
    const auto& visitor = static_cast<const Visitor&>(*player.brain);
    for (int i = 0; i < 60 * 40 && visitor.next < way.size(); ++i)
        town.tree.advance(Tree::STEP);
    EXPECT_EQ(visitor.next, way.size()) << "stuck at " << Walker::show(player.position);
    const GreenGarden& garden = *house->child<GreenGarden>("Outside");
    const Vector3 roses = house->to_world(GreenGarden::at(-0.9, -4));
    EXPECT_TRUE(garden.brush[0].rect.contains({roses.x, roses.z})) << "they rustle";
    const Vector3 table = house->to_world(GreenGarden::at(6.3, SOUTH + 2.4));
    EXPECT_TRUE(is_enclosed_area(town.world(), table)) << "in the winter garden";
    EXPECT_TRUE(open_place(town.world(), way[12])) << "on the terrace";
}
