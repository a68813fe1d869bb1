#pragma once

#include "base/color.h"
#include "base/shared.h"

#include <string>

class Mesh;
class Record;

// How a souvenir badge looks: cloth with a border in one of four forms, a raised symbol on it.
struct BadgeShape {
    std::string form = "rund";    // rund, eckig, schild, raute
    std::string symbol = "keins"; // stern, winkel, kristall, stein, schnur, wappen
    double width = 1, height = 1;
    Color cloth{0.278, 0.373, 0.22}, border{0.902, 0.851, 0.651}, symbol_color{0.949, 0.863, 0.431};

    static BadgeShape read(const Record& section); // of the catalogue
};

// About one unit across, its front at +z.
Shared<Mesh> make_badge(const BadgeShape& shape);
