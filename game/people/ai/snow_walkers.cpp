#include "game/people/ai/snow_walkers.h"

#include "game/core/game_world.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/people/ai/street_cat.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"

void SnowWalkers::frame(double seconds)
{
    SnowTracks* tracks = world_of(*this).part<SnowTracks>();
    if (!tracks || (_left -= seconds) > 0)
        return;
    _left = SnowTracks::LOOK_SECONDS;
    if (!tracks->holds())
        return;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        tracks->follow(player, SnowTracks::PERSON);
    for (const StreetEnemy& enemy : all(STREET_ENEMIES))
        tracks->follow(enemy, SnowTracks::ENEMY, enemy.kind.size);
    for (const StreetCat& cat : all(STREET_CATS))
        tracks->follow(cat, SnowTracks::CAT);
}
