// How long the main thread of a client takes for each picture of a whole game in the town. Nothing is really drawn, and
// the software renderer isn't known as one: so the client behaves as on a graphics chip.

#include "benchmark.h"
#include "measured_window.h"

#include "game/app/start/test_bot.h"
#include "game/core/game_world.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/session/admission.h"
#include "game/play/session/look_round.h"
#include "gui/screen.h"
#include "net/network.h"
#include "net/simulated_line.h"
#include "system/command_line.h"
#include "system/give_back_memory.h"
#include "system/sparse_blocks.h"

#include <SDL2/SDL_video.h>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <epoxy/gl.h>
#include <fstream>
#include <unistd.h>

namespace {

// Draws take no time from here on.
void leave_out_drawing()
{
    epoxy_glDrawElementsInstanced = [](GLenum, GLsizei, GLenum, const void*, GLsizei) {};
    epoxy_glDrawElements = [](GLenum, GLsizei, GLenum, const void*) {};
    epoxy_glDrawArrays = [](GLenum, GLint, GLsizei) {};
    epoxy_glGetString = [](GLenum name) {
        static const auto told = reinterpret_cast<PFNGLGETSTRINGPROC>(SDL_GL_GetProcAddress("glGetString"));
        return name == GL_RENDERER ? reinterpret_cast<const GLubyte*>("Chip") : told(name);
    };
}

class Town {
public:
    Town()
    {
        _server.keep<CommandLine>().game = {"--server", "--daylight-time=12:00"};
        _server.change_scene([] { return Owned<Node>(make<GameWorld>()); });
        _server.advance(Tree::STEP);
        _server.network().admits_everybody = false;
        _server.network().start(_line.server());
        GameWorld& world = *_server.scene<GameWorld>();
        ItemCatalog::of(world).load(_server.keep<CommandLine>());
        world.part<PickupSupply>()->server_start();
        world.part<CtfManager>()->server_start();
        world.part<QuestManager>()->server.start();
        window.tree.keep<CommandLine>().game = {"--join"};
        window.tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
        window.tree.advance(Tree::STEP);
        window.tree.network().start(_line.client(1000));
        pictures(0.5);
        window.tree.scene<GameWorld>()->part<Admission>()->join_open_server({{"name", "Wanderer"}});
        GhostManager& bots = *world.part<GhostManager>();
        for (int team = 0; team < 4; ++team)
            bots.spawn_many(team, 3, 1, "", 0.4);
        window.tree.scene()->add<TestBot>("weit", "Wanderer");
    }

    enum Part { GAME, INTERFACE, WORLD, ALL };
    using Times = std::array<std::vector<double>, ALL + 1>;
    Times pictures(double seconds)
    {
        Times times;
        for (int i = 0; i < seconds / Tree::STEP; ++i) {
            _line.advance(Tree::STEP);
            _server.advance(Tree::STEP);
            const double start = thread_milliseconds();
            window.tree.advance(Tree::STEP);
            const double played = thread_milliseconds();
            _screen.resize(960, 540);
            _screen.update(Tree::STEP);
            _screen.collect();
            const double laid_out = thread_milliseconds();
            window.renderer->draw(window.tree, 960, 540);
            const double drawn = thread_milliseconds();
            _screen.paint(window.renderer->frame_buffer());
            const double end = thread_milliseconds();
            const double parts[] = {played - start, laid_out - played + end - drawn, drawn - laid_out, end - start};
            for (std::size_t part = 0; part < times.size(); ++part)
                times[part].push_back(parts[part]);
        }
        return times;
    }

private:
    SimulatedLine _line{{0.02, 0.002, 0}};
    Tree _server;

public:
    MeasuredWindow window;

private:
    Screen _screen{window.tree.root()};
};

double memory()
{
    std::ifstream file("/proc/self/statm");
    double all = 0, used = 0;
    file >> all >> used;
    return used * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

void measure()
{
    setenv("WENDELMOOR_HOME", "/tmp/wendelmoor-messung", 1);
    setenv("ALSOFT_DRIVERS", "null", 1); // heard by nobody, but unpacked
    share_heap();                        // as every client does
    use_sparse_blocks();
    leave_out_drawing();
    Town town;
    town.pictures(2);
    for (LookRound look_round; !look_round.is_done(town.window.tree);) // behind the cover, as in the game
        town.pictures(Tree::STEP);
    town.pictures(8); // all that is near has come
    Town::Times times = town.pictures(60);
    for (std::vector<double>& part : times)
        std::sort(part.begin(), part.end());
    const std::vector<double>& all = times[Town::ALL];
    report("a picture, median", all[all.size() / 2], "ms", "no more than 4");
    report("  99 of 100 below", all[all.size() * 99 / 100], "ms", "no more than 8");
    report("  the longest", all.back(), "ms");
    for (auto [name, part] : {std::pair{"  of it game and physics", Town::GAME},
             std::pair{"  choosing what is drawn", Town::WORLD}, std::pair{"  interface", Town::INTERFACE}})
        report(name, times[part][all.size() / 2], "ms");
    report("memory, the server's too", memory(), "MB");
}

const Benchmark EVENNESS("evenness", measure);

} // namespace
