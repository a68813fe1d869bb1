#include "game/play/combat/world_effects.h"

#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/core/teams.h"
#include "game/looks/effects/effects.h"
#include "game/looks/effects/shock_effects.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/play/player/player_character.h"
#include "net/remote_calls.h"

constexpr double EXPLOSION_HEAR_DISTANCE = 200;

WorldEffects::WorldEffects() : Node("Effects")
{
    static const RemoteCalls CALLS = {
        {"fx_explosion", &WorldEffects::fx_explosion, SERVER},
        {"fx_levelup", &WorldEffects::fx_levelup, SERVER},
        {"fx_mine_explosion", &WorldEffects::fx_mine_explosion, SERVER},
        {"fx_shimmer", &WorldEffects::fx_shimmer, SERVER},
        {"fx_sound", &WorldEffects::fx_sound, SERVER, {.delivery = UNRELIABLE}},
    };
    answers(CALLS);
}

void WorldEffects::server_sound(const std::string& id, Vector3 point, double hearing_distance)
{
    to_all(&WorldEffects::fx_sound, id, point, hearing_distance);
}

void WorldEffects::server_explosion(Vector3 point, int thrower_team, float flash_radius)
{
    to_all(&WorldEffects::fx_explosion, point, thrower_team, flash_radius);
}

void WorldEffects::server_mine_explosion(Vector3 point) { to_all(&WorldEffects::fx_mine_explosion, point); }

void WorldEffects::fx_sound(Text<64> id, Place point, float hearing_distance)
{
    play_at(*this, SFX::of(*this).pick_variant(id), point, hearing_distance);
}

void WorldEffects::fx_explosion(Place point, int team, float flash_radius)
{
    Effects::explosion(world_of(*this), point);
    Effects::grenade_bbs(world_of(*this), point, bb_color(team));
    if (flash_radius > 0)
        ShockEffects::blast(world_of(*this), point, ShockGun::IMPACT, bb_color(team), flash_radius);
    SnowTracks::grenade(*this, point);
    play_at(*this, "grenade_explosion", point, EXPLOSION_HEAR_DISTANCE);
}

void WorldEffects::fx_mine_explosion(Place point)
{
    Effects::explosion(world_of(*this), point);
    play_at(*this, "mine_explosion", point, EXPLOSION_HEAR_DISTANCE);
}

void WorldEffects::server_level_up(const PlayerCharacter& player)
{
    to_all(&WorldEffects::fx_levelup, player.peer_id, player.team);
}

void WorldEffects::server_shimmer(Vector3 point, int team) { to_all(&WorldEffects::fx_shimmer, point, team); }

void WorldEffects::fx_shimmer(Place point, int team) { Effects::shimmer(world_of(*this), point, Teams::color(team)); }

void WorldEffects::fx_levelup(int peer, int team)
{
    if (PlayerCharacter* player = world_of(*this).find_player(peer))
        Effects::level_up(*player, Teams::color(team), player->is_local());
}
