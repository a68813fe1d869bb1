#include "game/maps/zedivavezid/garrison.h"

#include "game/core/game_world.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "game/play/session/play_time.h"

#include <algorithm>

static constexpr double INTERVAL = 1.5; // they come one after the other

void Garrison::step(double seconds)
{
    if (!is_server() || (_wait -= seconds) > 0)
        return;
    _wait = INTERVAL;
    std::erase_if(_bots, [](const Handle<PlayerCharacter>& bot) { return !bot; });
    int people[Teams::COUNT] = {}, all_people = 0, levels = 0;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (!player.ghost && !player.companion) {
            ++people[player.team];
            ++all_people;
            levels += player.state.level;
        }
    if (all_people == 0 && _bots.empty())
        return;
    for (int team = 0; team < Teams::COUNT; ++team)
        if (all_people == 0)
            _serve(team, FACTION_SIZE, 0); // nobody is missing
        else
            _serve(team, people[team], double(levels) / all_people);
    if (all_people == 0 && _bots.empty() && _world.part<Admission>()->active_player_count() == 0)
        _world.part<PlayTime>()->reset(); // they had kept the round going
}

// One more or one less at a time.
void Garrison::_serve(int team, int people, double level)
{
    const auto is_of_team = [team](const Handle<PlayerCharacter>& bot) { return bot->team == team; };
    const int wanted = people > 0 ? std::max(FACTION_SIZE - people, 0) : FACTION_SIZE - 1; // people are the stronger side
    const auto present = int(std::count_if(_bots.begin(), _bots.end(), is_of_team));
    GhostManager& ghosts = *_world.part<GhostManager>();
    if (present < wanted) {
        const double accuracy = std::clamp(0.03 + 0.012 * level, 0.04, 0.4); // beginners shall live to see the yard
        if (PlayerCharacter* bot = ghosts.spawn(team, GhostSight::MODE_ALL, "", accuracy))
            _bots.push_back(*bot);
    } else if (present > wanted) {
        const auto one = std::find_if(_bots.begin(), _bots.end(), is_of_team);
        ghosts.remove_ghost((*one)->peer_id);
        _bots.erase(one);
    }
}
