#pragma once

#include "math/polygon.h"
#include "math/squares.h"

#include <cstdint>
#include <unordered_map>

class Record;

// Where detailed grass grows: the packaged raster of square metres, and over it what the map's objects say.
class GrassMask {
public:
    enum Kind : std::uint8_t { NONE, MEADOW, PARK, SPORT };

    GrassMask(const Record& file, const std::vector<Record>& objects);

    Kind on_metre(int x, int z) const;          // of the square that begins there
    bool is_earth(int x, int z) const;          // moss and soil lie there, also below a bench
    Kind at(Vector2 place) const;               // the same, but sharp along paths and drawn areas
    bool is_crossed(int x, int z) const;        // by the outline of a drawn area
    std::vector<Piece> cut(int x, int z) const; // what drawn areas cover of such a square

private:
    struct Shape {
        Outline outline; // two points: a band, or a circle
        double margin;   // half the width of a band; else a strip around
        Kind kind;       // what grows in it
    };
    int _index(int x, int z) const; // of a square metre; -1 beyond the raster
    static std::vector<std::uint8_t> _unpacked(const Record& file, const char* key, std::vector<std::uint8_t> squares);
    void _sow(const std::vector<int>& areas, const std::vector<std::uint8_t>& full);
    int _add(Shape shape);
    void _clear(const Shape& shape);
    static bool _holds(const Shape& shape, Vector2 place);

    int _x = 0, _z = 0, _width = 0, _height = 0;
    std::vector<std::uint8_t> _metres, _earth;
    std::vector<bool> _is_crossed;
    std::vector<Shape> _shapes;
    ThingsBySquare<int> _by_place{16};
};
