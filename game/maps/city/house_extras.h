#pragma once

#include "game/maps/city/town_roofs.h"
#include "render/static_batch.h"

#include <functional>

// What keeps houses of one kind from looking alike: bays and balconies, all above the heads of those who pass.
struct HouseExtras {
    const Outline& outline;
    float eaves; // metres
    const FacadeStyle& style;
    double seed; // 0 to 1
    Color wall;
    Shared<Material> opening, railing;    // of windows and balconies
    std::function<bool(Vector2)> is_free; // no other building there
    const std::vector<Vector2>& signs;    // hang over the pavement, as high as the lowest bays and balconies

    void add_to(StaticBatch& trim) const;

private:
    struct Wall;
    void _add_window(StaticBatch& trim, const Transform& outwards, Vector2 size, int number) const;
    void _add_balcony(StaticBatch& trim, const Wall& wall, float middle, float floor, float wide, float deep) const;
    void _add_bay(StaticBatch& trim, const Wall& wall, float middle) const;
};
