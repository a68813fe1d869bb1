#include "game/app/start/net_stats.h"

#include "base/text.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "net/network.h"

#include <algorithm>

NetStats::NetStats(double interval) : Node("NetStats"), _interval(std::max(interval, 1.0)), _left(_interval) {}

void NetStats::ready()
{
    network().take_traffic(); // the first report tells of its own time only
    print("NETZ: Messung alle %.0f s.", _interval);
}

void NetStats::frame(double seconds)
{
    _left -= seconds;
    if (_left > 0)
        return;
    double elapsed = _interval - _left;
    _left = _interval;
    if (!network().is_online())
        return;
    Transport::Traffic traffic = network().take_traffic();
    int players = 0, enemies = count(STREET_ENEMIES), seen = 0, near = 0;
    for (const PlayerCharacter& player : all(ALL_PLAYERS)) {
        ++players;
        for (const StreetEnemy& enemy : all(STREET_ENEMIES)) {
            const StreetEnemy::Tier tier = enemy.tier_for(player.peer_id);
            seen += tier != StreetEnemy::NONE;
            near += tier == StreetEnemy::NEAR;
        }
    }
    auto each = [&](int all) { return static_cast<int>(nearest(static_cast<double>(all) / std::max(players, 1))); };
    print("NETZ gesendet %.0f kbit/s, empfangen %.0f kbit/s, Pakete %.0f/s, Spieler %d, Gegner %d (je Spieler "
          "uebertragen %d, davon nah %d)",
        static_cast<double>(traffic.bytes_out) * 8 / elapsed / 1000,
        static_cast<double>(traffic.bytes_in) * 8 / elapsed / 1000,
        static_cast<double>(traffic.datagrams_out) / elapsed, players, enemies, each(seen), each(near));
}
