#pragma once

#include "game/maps/houses/house_pieces.h"
#include "math/polygon.h"

// What a shop behind glass is built with: things stand on the ground of the town, most of them along a line.
class ShopWorks {
public:
    ShopWorks(Node3D& shop, Vector2 size); // of the building round it

    enum Stuff { FLOOR, CEILING, WALL, SLAT, SIGN, ROD, SHELF, LED, CANOPY, OUTER_WALL, PILLAR, PANEL, GLASS, STUFFS };
    using Body = HousePieces::Body;
    static constexpr Body SOLID = HousePieces::SOLID, THIN_AIR = HousePieces::THIN_AIR;

    void wall(Vector2 from, Vector2 to, double thickness, Range height, Stuff stuff, Body body = SOLID);
    void block(Vector2 from, Vector2 to, double thickness, Range height); // unseen
    void ramp(Vector3 from, Vector3 to, double width);                    // its upper face
    void sheet(const Outline& outline, double height, bool faces_up, Stuff stuff);
    void slab(const Outline& outline, Range height, Stuff stuff);
    void model(const char* name, const Transform& place);             // of those made for such shops; a server has none
    void window(Vector2 from, Vector2 to, Vector2 out, Range height); // before anything that it shines on
    void place();

    Vector3 local(Vector2 at, double height) const;
    bool is_seen() const { return _pieces.is_seen; }

private:
    void _add(const Surface& surface, const Transform& place, Stuff stuff);
    StaticBatch::Look _look(Stuff stuff);
    HousePieces _pieces;
    Shared<Material> _outside[STUFFS];
};
