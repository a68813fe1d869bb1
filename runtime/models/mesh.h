#pragma once

#include "base/color.h"
#include "base/shared.h"
#include "math/box3.h"

#include <cstdint>
#include <string>
#include <vector>

struct Material;

// Where a corner lies on its picture; v runs down.
struct TexturePlace {
    float u = 0, v = 0;
    bool operator==(const TexturePlace&) const = default;
};

// sRGB, one byte a channel.
struct ByteColor {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    constexpr ByteColor() = default;
    constexpr ByteColor(Color c) : r(_byte(c.r)), g(_byte(c.g)), b(_byte(c.b)), a(_byte(c.a)) {}
    constexpr operator Color() const { return {r / 255.0, g / 255.0, b / 255.0, a / 255.0}; }
    bool operator==(const ByteColor&) const = default;

private:
    static constexpr std::uint8_t _byte(float v)
    {
        return static_cast<std::uint8_t>(v <= 0 ? 0 : v >= 1 ? 255 : v * 255 + 0.5f);
    }
};

struct FourFloats {
    float x = 0, y = 0, z = 0, w = 0;
};

// The triangles of a mesh that share a material.
// Every array but places and indices may be empty; else it is as long as places.
struct Surface {
    std::vector<Vector3> places;
    std::vector<Vector3> normals; // empty: made when drawn, smooth where corners are shared
    std::vector<TexturePlace> texture_places;
    std::vector<ByteColor> colors;
    std::vector<std::uint32_t> indices; // three a triangle, clockwise seen from the front

    // Skinned meshes: 4 or 8 influences a corner, side by side; unused ones weigh 0.
    int influences = 0;
    std::vector<std::uint16_t> joints; // places in the skin's list, not in the skeleton's
    std::vector<float> weights;

    std::vector<FourFloats> extra[2]; // free numbers for a hook: a_extra0, a_extra1

    Shared<Material> material; // nothing: plain grey

    // Four corners, clockwise seen from the front; it shows the whole picture, a at its bottom left.
    void add_quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color color = WHITE);
    void add_triangle(Vector3 a, Vector3 b, Vector3 c, Color color = WHITE);
    void add(const Surface& other, const Transform& where, Color tint = WHITE);
    void make_normals(); // corners at the same place share one, whatever their other values
    Box3 bounds() const;
    void shrink(); // gives back what the arrays have set aside for more
};

class Mesh {
public:
    Mesh() = default;
    explicit Mesh(Surface surface) { surfaces.push_back(std::move(surface)); }

    std::string name;
    std::vector<Surface> surfaces;

    // Drawn instead when the camera is further away than that many metres; always the last one in shadows.
    struct Far {
        float from;
        Shared<Mesh> mesh;
    };
    std::vector<Far> far_versions; // nearest first

    // Most are read again: clothing is cut from models, maps are merged from them. Else the arrays go as soon as they
    // are on the graphics chip, and only the bounds and materials stay.
    bool keeps_arrays = true;
    void drop_arrays();

    // After any change to the arrays above. Meshes that change often are fine, a thousand triangles take microseconds.
    void changed();
    int version() const { return _version; }
    const Box3& bounds() const; // in the mesh's own axes
    int triangles() const;

private:
    mutable Box3 _bounds;
    mutable bool _has_bounds = false;
    int _version = 0;
};
