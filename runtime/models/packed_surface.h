#pragma once

#include "math/vector3.h"
#include "models/corner_values.h"

#include <vector>

struct Surface;

// A surface as graphics chips take it: two thirds of the size, and only they can read it.
struct PackedSurface {
    PackedSurface() = default;
    explicit PackedSurface(const Surface& surface);

    struct Corner {
        Vector3 place;
        std::uint32_t normal; // ten bits an axis
        ByteColor color;
    };
    struct TexturedCorner { // in their place with has_texture_places
        Corner corner;
        TexturePlace texture;
    };
    struct Joints { // one or two of them a corner
        std::uint8_t joint[4];
        std::uint16_t weight[4];
    };
    bool has_texture_places = false, has_short_indices = false;
    int influences = 0, index_count = 0;
    std::vector<unsigned char> corners, indices;
    std::vector<Joints> joints;
    std::vector<FourFloats> extra; // first all of one kind, then all of the other

    std::size_t corner_size() const { return has_texture_places ? sizeof(TexturedCorner) : sizeof(Corner); }
};

// The same in a third of the memory, for as long as nobody sees it: most of a town. Places are rounded to a quarter of
// a millimetre, in small things to much less.
class SqueezedSurface {
public:
    explicit SqueezedSurface(PackedSurface surface);
    PackedSurface opened() const; // a gigabyte a second; faces may begin with another one of their corners
    int triangles() const { return _surface.index_count / 3; }
    int influences() const { return _surface.influences; }
    bool has_extra() const { return !_surface.extra.empty(); }

private:
    PackedSurface _surface; // but for its corners and indices
    std::size_t _corner_count;
    float _grain; // places are whole numbers of it
};
