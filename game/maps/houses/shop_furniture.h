#pragma once

struct FurnitureItem;

// What shops are fitted out with. Goods look random, but the same item carries the same goods on every machine.
class ShopFurniture {
public:
    static bool build(const FurnitureItem& item); // false when it isn't one of its kinds
};
