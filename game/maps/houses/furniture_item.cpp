#include "game/maps/houses/furniture_item.h"

#include "math/scalar.h"

#include <cmath>

Vector2 FurnitureItem::at() const
{
    const Range at = Range::of(record["at"]);
    return {at.from, at.to};
}

Vector2 FurnitureItem::way(std::string_view name)
{
    return name == "e+" ? Vector2{1, 0} : name == "e-" ? Vector2{-1, 0} : name == "n+" ? Vector2{0, 1} : Vector2{0, -1};
}

Vector2 FurnitureItem::facing(const Value& facing)
{
    if (facing.is(Value::TEXT))
        return way(facing.text());
    const double turn = radians(facing.number());
    return {-std::sin(turn), -std::cos(turn)};
}

FurnitureStand::FurnitureStand(const FurnitureItem& item, Vector2 at, Vector2 way)
    : origin(item.pieces.plan.point(at.x, at.y, item.floor))
    , side(item.pieces.plan.direction(way.y, -way.x))
    , ahead(item.pieces.plan.direction(way.x, way.y))
{
}

FurnitureStand::FurnitureStand(const FurnitureItem& item)
    : FurnitureStand(item, item.at(), FurnitureItem::facing(item.record["facing"]))
{
}

void FurnitureStand::place(HousePieces& pieces, const Parts& parts) const
{
    for (const Part& part : parts)
        pieces.add_turned_box(at(part.side.middle(), part.ahead.middle(), part.up.middle()), ahead,
            {float(part.side.length()), float(part.up.length()), float(part.ahead.length())}, part.material, part.body,
            part.rounding);
}

void FurnitureStand::add_riser(const FurnitureItem& item, double across, double forward, double from, double radius,
    std::string_view material) const
{
    if (const double length = item.above(from); length > 0)
        item.pieces.add_cylinder(at(across, forward, from + length / 2), UP, radius, length, material);
}
