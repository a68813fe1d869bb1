// How long the picture stands still while a map is built: at the start, on the way to another one, and back.

#include "benchmark.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "scene/tree.h"

namespace {

struct Place : GameWorld {
    bool starts_session() const override { return false; }
};

void measure()
{
    Tree tree;
    tree.has_display = true; // though nothing is drawn
    for (auto [name, map] : {std::pair{"the town, at the start", MapProfile::HOME},
             std::pair{"the dungeon", MapProfile::DUNGEON}, std::pair{"back in the town", MapProfile::HOME}}) {
        tree.keep<MapProfile>().current = map;
        tree.change_scene([] { return Owned<Node>(make<Place>()); });
        const double start = thread_milliseconds();
        tree.advance(Tree::STEP);
        report(name, thread_milliseconds() - start, "ms", "main thread");
        for (int i = 0; i < 10; ++i)
            tree.advance(Tree::STEP);
    }
}

const Benchmark TRAVEL("travel", measure);

} // namespace
