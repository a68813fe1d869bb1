#pragma once

#include <span>

// What the wardrobe offers, in the order in which looks count it. Read by servers too, which make no garments.
using NameList = std::span<const char* const>;

// Trousers, shirt, plate carrier, mask, gloves and peaked cap.
inline constexpr const char* CLOTH_NAMES[] = {"Schwarz", "Tan", "Woodland", "BW Flecktarn"};
inline constexpr const char* BOOT_NAMES[] = {"Schwarz", "Tan"};
inline constexpr const char* GOGGLE_NAMES[]
    = {"Vollsicht klar", "Vollsicht gelb", "Arbeitsbrille klar", "Arbeitsbrille gelb"};
inline constexpr const char* HELMET_NAMES[] = {"Schwarz", "Tan", "Woodland", "BW Flecktarn"};
inline constexpr const char* OUTFIT_NAMES[]
    = {"Bauerntracht 1", "Bauerntracht 2", "Bürgertracht blau", "Bürgertracht weinrot", "Bürgertracht grün"};
