#pragma once

#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "input/input.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "party.h"
#include "system/command_line.h"

#include <algorithm>

struct EmptyWorld : GameWorld {
    bool has_map() const override { return false; }
};

// A server and its players in one process. Their machines are told by the same actions as by keys.
struct Match : Party {
    static constexpr const char* NOWHERE = "Leerer Platz"; // a map without objects: reading the town's takes a while

    explicit Match(SimulatedLine::Quality quality = {}, void (*furnish)(GameWorld&) = nullptr)
        : Party(
            [furnish]() -> Owned<Node> {
                auto world = make<EmptyWorld>();
                world->add<StaticBody>(Shape::box({400, 1, 400}, {0, -0.5f, 0}), WORLD, "Floor");
                if (furnish)
                    furnish(*world);
                return world;
            },
            quality, [](Tree& tree) { tree.keep<MapProfile>().current = NOWHERE; })
    {
        world().part<DayCycle>()->configure({.game = {"--daylight-time=12:00"}}); // by night bots see less
    }

    GameWorld& world() { return static_cast<GameWorld&>(*server.scene()); }
    GameWorld& world_on(Tree& tree) { return static_cast<GameWorld&>(*tree.scene()); }

    // The figure on its own machine.
    PlayerCharacter& add(int id, int team = 0, Vector3 at = {}, const Record& more = {})
    {
        Tree& tree = join(id);
        tree.keep<CommandLine>().game = {"--join"}; // when it loses its server it doesn't become one
        run(0.3);
        world().part<Admission>()->let_in(id);
        Record record{{"t", "player"}, {"id", id}, {"name", "P" + std::to_string(id)}, {"team", team}, {"p", at}};
        for (auto [key, value] : more)
            record.set(key, value);
        world().players.spawn(record);
        run(0.3);
        return *world_on(tree).find_player(id);
    }
    PlayerCharacter& on_server(const PlayerCharacter& player) { return *world().find_player(player.peer_id); }
    PlayerCharacter& seen_by(const PlayerCharacter& viewer, const PlayerCharacter& player)
    {
        return *world_on(viewer.tree()).find_player(player.peer_id);
    }

    static void press(PlayerCharacter& player, const Action& action, bool down = true)
    {
        player.tree().keep<Input>().feed(action, player, down ? 1 : 0);
    }
    static void look_at(PlayerCharacter& player, Vector3 point)
    {
        const Vector3 way = point - player.eye();
        player.rotation.y = yaw_of(way);
        player.head.rotation.x = pitch_of(way);
    }
};
