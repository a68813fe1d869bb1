#pragma once

#include "base/color.h"

#include <string>
#include <string_view>
#include <vector>

// A picture in main memory: four bytes a pixel, the top row first.
struct Pixels {
    Pixels() = default;
    Pixels(int width, int height, Color color = CLEAR);

    int width = 0, height = 0;
    std::vector<unsigned char> rgba;

    bool is_empty() const { return rgba.empty(); }
    Color at(int x, int y) const;        // outside: the nearest pixel of the edge
    void set(int x, int y, Color color); // outside: nothing
    void fill(int x, int y, int width, int height, Color color);
    Pixels part(int x, int y, int width, int height) const;
    Pixels halved() const; // the next smaller mip level; clear pixels don't bleed into the others
};

// PNG, JPEG, WebP. Empty, and a warning, when there is no such file or it isn't a picture.
Pixels read_picture(const std::string& path);
Pixels decode_picture(std::string_view file, const std::string& name); // the name is for the warning
// Makes the folders above it. Leaves alpha out.
bool write_png(const std::string& path, const Pixels& picture);
