#include "game/people/bots/ghost_host.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_brain.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <numeric>

constexpr double INTERVAL = 1.5;      // one comes or goes at a time
constexpr float UNSEEN_DISTANCE = 60; // nobody should see one vanish
constexpr double WORST_AIM = 0, BEST_AIM = 0.35;

std::array<int, 4> GhostHost::places(const std::array<int, 4>& people, int fighters)
{
    const int present = std::accumulate(people.begin(), people.end(), 0);
    std::array<int, 4> all = people, bots{};
    for (int i = present; present > 0 && i < fighters; ++i)
        ++*std::min_element(all.begin(), all.end());
    for (std::size_t team = 0; team < bots.size(); ++team)
        bots[team] = all[team] - people[team];
    return bots;
}

void GhostHost::ready()
{
    _fighters = tree().keep<CommandLine>().whole("ghosts");
    if (_fighters > 0)
        call_every(INTERVAL, [this] { _look_after(); });
}

void GhostHost::_look_after()
{
    const GameWorld& world = world_of(*this);
    if (!is_server())
        return;
    GhostManager& ghosts = *world.part<GhostManager>();
    std::erase_if(_guests, [](const Handle<PlayerCharacter>& guest) { return !guest; });
    const std::array<int, 4> wanted = places(world.part<Admission>()->team_counts(), _fighters);
    for (int team = 0; team < Teams::COUNT; ++team) {
        std::vector<PlayerCharacter*> there;
        for (const Handle<PlayerCharacter>& guest : _guests)
            if (guest->team == team)
                there.push_back(guest.get());
        const int missing = wanted[static_cast<std::size_t>(team)] - static_cast<int>(there.size());
        if (missing > 0)
            return _invite(ghosts, team);
        if (missing < 0 && _send_away(ghosts, there))
            return;
    }
}

void GhostHost::_invite(GhostManager& ghosts, int team)
{
    PlayerCharacter* guest = ghosts.spawn(team, GhostSight::MODE_ALL, "", Random().real(WORST_AIM, BEST_AIM));
    if (!guest)
        return;
    // In the realm people have other things to do than to fight.
    static_cast<GhostBrain&>(*guest->brain).sight.spares_peaceful = session(*this).realm;
    _guests.push_back(guest);
}

// The one farthest from all people, once it is out of their sight
bool GhostHost::_send_away(GhostManager& ghosts, const std::vector<PlayerCharacter*>& team)
{
    const PlayerCharacter* farthest = nullptr;
    float distance = UNSEEN_DISTANCE;
    for (const PlayerCharacter* guest : team) {
        float nearest = 1e9f;
        for (const PlayerCharacter& player : all(ALL_PLAYERS))
            if (!player.ghost)
                nearest = std::min(nearest, player.position.distance(guest->position));
        if (nearest > distance) {
            farthest = guest;
            distance = nearest;
        }
    }
    if (farthest)
        ghosts.remove_ghost(farthest->peer_id);
    return farthest;
}
