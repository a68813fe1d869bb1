#pragma once

#include "base/value.h"
#include "game/maps/houses/house_pieces.h"

// A piece of furniture as its template has it, and the storey it stands in; heights count from its floor.
struct FurnitureItem {
    const Record& record;
    HousePieces& pieces;
    double floor, ceiling; // in the house

    Range e() const { return Range::of(record["e"]); }
    Range n() const { return Range::of(record["n"]); }
    Vector2 at() const;
    double above(double height) const { return ceiling - floor - height; }
    Range up(Range height) const { return {floor + height.from, floor + height.to}; }
    void box(Range e, Range n, Range height, std::string_view material, HousePieces::Body body) const
    {
        pieces.add_box(e, n, up(height), material, body);
    }

    // Directions on the plan: "n-", "e-", "n+", "e+", or degrees.
    static Vector2 way(std::string_view name);
    static Vector2 facing(const Value& facing);
};

// Where the parts of a piece count from: metres across it, ahead and up.
class FurnitureStand {
public:
    explicit FurnitureStand(const FurnitureItem& item); // at its place, as it faces
    FurnitureStand(const FurnitureItem& item, Vector2 at, Vector2 way);

    Vector3 at(double across, double forward, double up) const
    {
        return origin + side * float(across) + ahead * float(forward) + UP * float(up);
    }

    struct Part {
        Range side, ahead, up;
        std::string_view material;
        HousePieces::Body body = HousePieces::THIN_AIR;
        float rounding = 0; // of upholstery
    };
    using Parts = std::vector<Part>;
    void place(HousePieces& pieces, const Parts& parts) const;
    // Upright, up to the ceiling.
    void add_riser(const FurnitureItem& item, double across, double forward, double from, double radius,
        std::string_view material) const;

    Vector3 origin, side, ahead;
};
