#pragma once

#include "game/people/bots/ghost_legs.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_self.h"
#include "game/play/items/item_catalog.h"
#include "play/match.h"

#include <memory>

// The whole town, where nobody plays yet.
struct Town : GameWorld {
    bool starts_session() const override { return false; }
    void enter_world() override
    {
        GameWorld::enter_world();
        ItemCatalog::of(*this).load(tree().keep<CommandLine>());
    }
};

// Somebody who spends some minutes in the town, as people do who sit at a machine of their own.
class TownGuest : public PlayerBrain {
public:
    TownGuest(PlayerCharacter& player, GhostManager& ghosts, int number) : _self{player, ghosts, Random(number + 7)} {}
    int downs = 0;
    int kills() const { return _self.player.state.hit_count; }

protected:
    virtual void live(PlayerCharacter& player, double seconds) = 0;
    virtual void begin_anew() = 0; // after a defeat

    GhostSelf _self;
    GhostLegs _legs{_self};

private:
    void update(PlayerCharacter& player, double seconds) final;
    bool _was_alive = true;
};

// The whole town's server, with enemies. Nobody has come yet.
std::unique_ptr<Party> open_town();

template<class Guest, class... More>
Guest& let_in(Party& town, int number, More... more)
{
    GameWorld& world = *town.server.scene<GameWorld>();
    GhostManager& ghosts = *world.part<GhostManager>();
    auto& player = static_cast<PlayerCharacter&>(
        *world.part<Admission>()->server_add_ghost(number % 4, ghosts.take_id(), "Neuling", 1, {}));
    player.brain = make<Guest>(player, ghosts, number, more...);
    return static_cast<Guest&>(*player.brain);
}

TownGuest& let_in_newcomer(Party& town, int number); // he fights
