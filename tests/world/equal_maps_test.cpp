#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/session/admission.h"
#include "only_the_map.h"
#include "physics/near.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <numeric>

namespace {

struct Machine {
    Machine(const char* map, bool has_display)
    {
        tree.has_display = has_display;
        tree.keep<MapProfile>().current = map;
        tree.change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
        tree.advance(Tree::STEP);
    }
    // Everything that can be bumped into, with its place.
    std::vector<std::string> solid_things() const
    {
        std::vector<std::string> all;
        _collect(*tree.scene(), all);
        return all;
    }
    Tree tree;

private:
    static void _collect(const Node& node, std::vector<std::string>& all)
    {
        if (auto* body = dynamic_cast<const StaticBody*>(&node)) {
            Box3 box = body->world() * body->shape().bounds();
            char text[200];
            std::snprintf(text, sizeof text, "%d %a %a %a %a %a %a", body->layers, box.low.x, box.low.y, box.low.z,
                box.high.x, box.high.y, box.high.z);
            all.push_back(text);
        }
        for (const Node& child : node.children())
            _collect(child, all);
    }
};

void expect_equal_worlds(Machine& server, Machine& client)
{
    std::vector<std::string> on_server = server.solid_things(), on_client = client.solid_things();
    ASSERT_GE(on_server.size(), 2u);
    EXPECT_EQ(on_server, on_client);
    Box3 all;
    for (const std::string& text : on_server) {
        Box3 box;
        int layers;
        std::sscanf(text.c_str(), "%d %f %f %f %f %f %f", &layers, &box.low.x, &box.low.y, &box.low.z, &box.high.x,
            &box.high.y, &box.high.z);
        all.add(box);
    }
    Random random(1);
    auto point = [&] {
        Vector3 size = all.size(), share;
        for (int axis = 0; axis < 3; ++axis)
            share[axis] = static_cast<float>(random.share());
        return all.low + size * share;
    };
    int hits = 0;
    for (int i = 0; i < 5000; ++i) {
        Vector3 from = point(), to = point();
        RayHit one = physics(*server.tree.scene()).ray(from, to, -1),
               other = physics(*client.tree.scene()).ray(from, to, -1);
        ASSERT_EQ(static_cast<bool>(one), static_cast<bool>(other));
        ASSERT_EQ(one.point, other.point);
        hits += static_cast<bool>(one);
    }
    EXPECT_GT(hits, 500);
}

} // namespace

class EqualMaps : public testing::TestWithParam<const char*> {};

TEST_P(EqualMaps, ServerAndClientBumpIntoTheSame)
{
    Machine server(GetParam(), false), client(GetParam(), true);
    expect_equal_worlds(server, client);
    if (auto* dungeon = server.tree.scene<GameWorld>()->part<DungeonWorld>())
        for (int seed : {77, 1234567}) {
            dungeon->rebuild_obstacles(seed);
            client.tree.scene<GameWorld>()->part<DungeonWorld>()->rebuild_obstacles(seed);
            expect_equal_worlds(server, client);
        }
}

// A body stays where it entered the world: what is moved later is seen here and stops people there.
TEST_P(EqualMaps, EverythingStopsPeopleWhereItIsSeen)
{
    const Machine server(GetParam(), false);
    std::vector<Obstacle> found;
    const std::function<void(const Node&)> look = [&](const Node& node) {
        auto* body = dynamic_cast<const StaticBody*>(&node);
        if (body && body->layers && body->shape()) {
            const Box3 box = body->world() * body->shape().bounds();
            physics(node).collect(box.grown(0.01f), {}, body->layers, {}, found);
            EXPECT_TRUE(std::ranges::any_of(found, [&](const Obstacle& part) { return part.body == body; }))
                << node.parent()->name() << "/" << node.name() << " at " << box.middle().x << ", " << box.middle().z;
        }
        for (const Node& child : node.children())
            look(child);
    };
    look(*server.tree.scene());
}

TEST_P(EqualMaps, NobodyArrivesInsideAnother)
{
    const Machine server(GetParam(), false);
    const GameWorld& world = *server.tree.scene<GameWorld>();
    std::vector<int> slots(Teams::MAX_PLAYERS_PER_TEAM);
    std::iota(slots.begin(), slots.end(), 0);
    if (map_profile(world).is_zedivavezid()) // it has bots of its own
        slots.insert(slots.end(), {Admission::FIRST_GHOST_SLOT, Admission::FIRST_GHOST_SLOT + 1});
    std::vector<Vector3> taken;
    for (int team = 0; team < Teams::COUNT; ++team)
        for (int slot : slots) {
            const Vector3 place = player_spawn_position(world, team, slot);
            for (Vector3 other : taken)
                EXPECT_GT(place.distance(other), 1) << Teams::team_name(team) << " " << slot;
            taken.push_back(place);
        }
}

INSTANTIATE_TEST_SUITE_P(Maps, EqualMaps,
    testing::Values(
        MapProfile::BUNKER, MapProfile::DUNGEON, MapProfile::HOME, MapProfile::ZEDIVAVEZID, MapProfile::ZEITREISE));
