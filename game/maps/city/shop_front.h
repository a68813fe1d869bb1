#pragma once

#include "game/maps/city/shop_room.h"
#include "scene/node3d.h"

class CityMesh;
class CityModel;
class GameWorld;
class ShopWorks;

// A shop in the ground floor of a building of the town: map objects of the type "shopfront" open its walls and put
// glass, floor, lamps and fittings there.
class ShopFront : public Node3D {
public:
    // Before the town gets its facades.
    static void build_all(GameWorld& world, CityModel& city, const std::vector<Record>& objects);

    ShopFront(const CityMesh& building, const Record& object);

    const ShopRoom room;
    std::vector<Vector2> door_fronts(double distance) const; // on the ground before its doors

private:
    void enter_world() override;
    void _build_front(ShopWorks& works) const;
    void _build_glass_walls(ShopWorks& works) const;
    void _build_canopy(ShopWorks& works) const;
    void _light(ShopWorks& works);
    void _add_stickers();
    void _add_sticker(Vector2 at, Vector2 facing, double width);
    void _hang_sign(ShopWorks& works, const Record& sign);

    const Record _object;
    const Vector2 _building_size;
};
