#pragma once

#include "base/calendar.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/play/session/map_travel.h"
#include "net/network.h"
#include "net/udp_socket.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"

#include <cstdlib>
#include <string>
#include <vector>

#include <gtest/gtest.h>
#include <unistd.h>

// A client inside of the test, so that it can look around. It goes the same way as a real one: the switches decide.
struct ClientHere {
    explicit ClientHere(std::vector<std::string> switches)
    {
        setenv("WENDELMOOR_HOME", (testing::TempDir() + "wendelmoor-hier").c_str(), 1);
        tree.keep<CommandLine>().game = std::move(switches);
        tree.keep<MapProfile>().apply_args(tree.keep<CommandLine>());
        tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
    }
    GameWorld& world() { return *tree.scene<GameWorld>(); }

    template<class Condition>
    bool run_until(Condition is_done, double seconds = 60)
    {
        for (double start = passed_seconds(), last = start; passed_seconds() - start < seconds;) {
            double now = passed_seconds();
            tree.advance((now - last) * MainLoop::pace(tree));
            last = now;
            if (is_done())
                return true;
            usleep(5000);
        }
        return false;
    }
    // Its own figure, as soon as it stands.
    PlayerCharacter* figure() { return tree.scene() ? world().find_player(tree.network().own_id()) : nullptr; }

    Tree tree;
};
