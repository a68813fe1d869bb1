#include "game/maps/bunker/bunker_enemies.h"

#include "game/core/game_world.h"
#include "game/core/pve_zones.h"
#include "game/maps/bunker/bunker_world.h"
#include "game/people/ai/path_queue.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "game/play/session/play_time.h"
#include "net/spawn_root.h"

#include <algorithm>

constexpr double INTERVAL = 15;
constexpr int MOST_AT_ONCE = 3, ATTEMPTS = 12; // a room, an enemy
constexpr float FROM_PLAYERS = 12;
constexpr double SIZE = 1.15; // so that they get through its doors

BunkerEnemies::BunkerEnemies(GameWorld& world, const std::vector<BunkerRoom>& rooms)
    : Node("Gegner")
    , _world(world)
    , _rooms(rooms)
{
}

void BunkerEnemies::ready()
{
    if (PathQueue* paths = _world.part<PathQueue>())
        paths->cell = WaySearch::DOOR_CELL;
}

void BunkerEnemies::frame(double seconds)
{
    const PlayTime* play_time = _world.part<PlayTime>();
    if (!is_server() || !play_time || !play_time->is_running() || !first(ALL_PLAYERS) || (_wait -= seconds) > 0)
        return;
    _wait = INTERVAL;
    _refill();
}

void BunkerEnemies::_refill()
{
    int free = -count(STREET_ENEMIES);
    for (const BunkerRoom& room : _rooms)
        free += room.enemies;
    for (const BunkerRoom& room : _rooms)
        for (int missing = std::min({room.enemies - _count(room), MOST_AT_ONCE, free}); missing > 0; --missing)
            if (std::optional<Vector3> place = _free_place(room)) {
                _world.spawn(_world.enemies, {{"t", "enemy"}, {"p", *place}, {"ss", SIZE}});
                --free;
            }
}

int BunkerEnemies::_count(const BunkerRoom& room) const
{
    int count = 0;
    for (const StreetEnemy& enemy : all(STREET_ENEMIES))
        count += room.holds({enemy.position.x, enemy.position.z}, enemy.position.y);
    return count;
}

std::optional<Vector3> BunkerEnemies::_free_place(const BunkerRoom& room)
{
    const Rect& rect = room.rect;
    for (int i = 0; i < ATTEMPTS; ++i) {
        const Vector3 point{float(_random.real(rect.x + 1, rect.right() - 1)), room.floor(),
            float(_random.real(rect.y + 1, rect.bottom() - 1))};
        if (pve_zones(*this).safe_at(point + UP * 0.5f))
            continue;
        bool is_near_player = false;
        for (const PlayerCharacter& player : all(ALL_PLAYERS))
            is_near_player |= std::abs(player.position.y - point.y) < 0.6f * STOREY
                && player.position.flat_distance(point) < FROM_PLAYERS;
        if (!is_near_player)
            if (std::optional<Vector3> floor = BunkerWorld::floor_at(_world, point))
                return floor;
    }
    return {};
}
