#pragma once

#include "math/vector2.h"

class Record;
class ShopWorks;
struct ShopLine;

// What stands in a shop behind glass: slat walls full of guns, a counter, gun racks and single things. Everybody
// bumps into them; the goods are only for the eye.
class ShopFittings {
public:
    explicit ShopFittings(ShopWorks& works) : _works(works) {}
    void build(const Record& shopfront);

private:
    void _build_slat_wall(const Record& wall);
    void _build_counter(const Record& counter);
    void _fill_showcase(const ShopLine& line, double middle, int variant);
    void _build_rack(const Record& rack);
    void _put_prop(const Record& prop);

    ShopWorks& _works;
};
