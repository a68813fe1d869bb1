#include "game/play/player/player_zones.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_border.h"
#include "game/core/notices.h"
#include "game/core/pve_zones.h"
#include "game/core/sound/sound.h"
#include "game/core/spawn_points.h"
#include "game/core/teams.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

constexpr double PVE_CHECK_INTERVAL = 0.25;
constexpr double ARRIVAL = 1; // who comes home from another map stands where he left it until he is led to Zorize
constexpr Color PLAQUE_FRIEND{0.35, 1.0, 0.35}, PLAQUE_PVE{1.0, 0.88, 0.25}, PLAQUE_PVP{1.0, 0.3, 0.25};

PlayerZones::PlayerZones(PlayerCharacter& player) : PlayerPart(player, "Zones") {}

void PlayerZones::ready()
{
    call_after(ARRIVAL, [this] { _has_arrived = true; });
}

void PlayerZones::server_enter_pvp(double seconds)
{
    _pvp_left = std::max(_pvp_left, seconds);
    player.state.pvp_mode = true;
}

void PlayerZones::update(double seconds)
{
    _pvp_left = std::max(0.0, _pvp_left - seconds);
    player.state.pvp_mode = _pvp_left > 0;
    _check_left -= seconds;
    if (_check_left > 0)
        return;
    _check_left = PVE_CHECK_INTERVAL;
    const PveZone* zone = pve_zones(*this).zone_at(player.position);
    player.state.pve_zone = zone;
    _is_safe = zone && zone->is_safe;
}

void PlayerZones::tell_owner()
{
    if (!_has_arrived)
        return;
    _has_told = true;
    constexpr double SECONDS = 5;
    const PveZones& zones = pve_zones(*this);
    // By the own map: what the server says comes a little later and would follow the news of a fighting zone.
    const PveZone* zone = zones.zone_at(player.position);
    const bool is_cqb = zones.cqb_at(player.position), was_zone = std::exchange(_told_zone, zone != nullptr);
    if (is_cqb != std::exchange(_told_cqb, is_cqb))
        show_notice(tree(), is_cqb ? "Kampfzone (CQB): hier wird gehittet." : "Du verlässt die Kampfzone.", SECONDS);
    else if (_told_zone != was_zone)
        show_notice(tree(),
            !zone               ? "Du verlässt das PvE-Gebiet."
                : zone->is_safe ? format("%s: sicherer Bereich, hier greift dich niemand an.",
                      zone->name.empty() ? "Sicherer Bereich" : zone->name)
                                : "PvE-Gebiet: hier können dich Spieler anderer Gruppen nicht hitten.",
            SECONDS);
    if (player.state.pvp_mode == _told_pvp)
        return;
    _told_pvp = player.state.pvp_mode;
    play(player, _told_pvp ? "pvp_on" : "pvp_off");
    show_notice(tree(),
        _told_pvp ? "PvP-Modus: du kannst jetzt gehittet werden." : "Zurück im PvE-Modus: du bist wieder geschützt.",
        SECONDS);
}

void PlayerZones::update_border(double seconds)
{
    const MapBorder& border = map_border(*this);
    if (!player.is_alive() || (!border.has_hard() && !border.has_trigger())) {
        _border_level = 1;
    } else {
        const Vector2 place{player.position.x, player.position.z};
        if (border.inside_trigger(place))
            _border_level = std::min(1.0, _border_level + seconds / MapBorder::REFILL_SECONDS);
        else
            _border_level = std::max(0.0, _border_level - seconds / MapBorder::DRAIN_SECONDS);
        if (_border_level == 0 || !border.inside_hard(place, MapBorder::HARD_TOLERANCE))
            _return_from_border();
    }
    player.state.border_fill = static_cast<int>(std::ceil(_border_level * 100));
}

void PlayerZones::_return_from_border()
{
    _border_level = 1;
    player.forces.server_move_to(player_spawn_position(world_of(player), player.team, player.team_slot));
    player.play_sound("respawn");
}

Color PlayerZones::plaque_color(const PlayerCharacter* viewer) const
{
    if (viewer && viewer != &player) {
        if (viewer->team == player.team)
            return PLAQUE_FRIEND;
        if (player.state.pve_zone)
            return player.state.pvp_mode ? PLAQUE_PVP : PLAQUE_PVE;
    }
    return Teams::color(player.team).lightened(0.3);
}
