#include "game/play/items/loot_manager.h"

static constexpr double RETRY = 10; // when there was no free place

void LootManager::setup(std::vector<LootPoint> points, Spawn spawn)
{
    _places.clear();
    for (LootPoint& point : points)
        _places.push_back({std::move(point)});
    _spawn = std::move(spawn);
}

void LootManager::update(double seconds)
{
    for (Place& place : _places) {
        if (place.pickup)
            continue;
        if (place.wait > 0) {
            place.wait -= seconds;
            continue;
        }
        place.pickup = _spawn(place.point);
        place.wait = place.pickup ? 0 : RETRY;
    }
}

void LootManager::collected(const std::string& id)
{
    for (Place& place : _places)
        if (place.point.id == id) {
            place.wait = place.point.respawn;
            place.pickup = {};
            return;
        }
}
