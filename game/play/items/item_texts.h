#pragma once

#include "base/color.h"
#include "game/play/items/item_catalog.h"

// What the interface shows of an item.
namespace ItemTexts {
inline constexpr Color DEFAULT_COLOR{0.75, 0.75, 0.8};

Color color(const ItemType& type);
Color name_color(const ItemType& type); // of its class, else its own, else white
std::string icon(std::string_view id);  // the picture's name in the content; empty when there is none

// Categories are written "Kleidung/Hosen".
std::string main_category(const ItemType& type);
std::string sub_category(const ItemType& type);
std::vector<std::string> main_categories(const ItemCatalog& catalog);
std::vector<std::string> sub_categories(const ItemCatalog& catalog, std::string_view main);

struct Filter {
    std::string main{}, sub{}, search{}; // empty: all
    bool with_hidden = false;
};
std::vector<std::string> items_in(const ItemCatalog& catalog, const Filter& filter); // ids, by name

std::vector<std::string> bonus_lines(const ItemType& type); // "+10 % Schussrate"
std::vector<std::string> extra_lines(const ItemType& type); // "Reichweite: 40 m"
std::string duration(double seconds);                       // "45 s", "1,5 Min", "1 Std"
} // namespace ItemTexts
