#pragma once

#include "base/color.h"
#include "base/shared.h"

#include <string>

class Mesh;
class Record;

// How a souvenir badge looks: cloth with a border in one of four forms, on it a raised symbol or a picture.
struct BadgeShape {
    std::string form = "rund";    // rund, eckig, schild, raute
    std::string symbol = "keins"; // stern, winkel, kristall, stein, schnur, wappen; motiv: a picture
    std::string picture;          // its file in textures/andenken/motive
    double width = 1, height = 1;
    Color cloth{0.278, 0.373, 0.22}, border{0.902, 0.851, 0.651}, symbol_color{0.949, 0.863, 0.431};

    static BadgeShape read(const Record& section); // of the catalogue
};

// About one unit across, its front at +z.
Shared<Mesh> make_badge(const BadgeShape& shape);
// As a model file, to go on with in a modelling tool. Badges with a file of their own are shown as it stands there.
bool write_badge(const BadgeShape& shape, const std::string& path);
