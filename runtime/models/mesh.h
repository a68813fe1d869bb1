#pragma once

#include "base/function.h"
#include "base/shared.h"
#include "math/box3.h"
#include "models/packed_surface.h"

#include <string>

struct Material;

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
    void shrink();       // to what it needs: for what is kept for long and was made bit by bit
    Box3 bounds() const;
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

    // Most are read again: clothing is cut from models, maps are merged from them. Of all others this leaves only what
    // the graphics chip takes, bounds and materials.
    void pack();
    std::vector<SqueezedSurface> packed; // none or one a surface

    // For what is sooner made than kept, such as a shared mesh with other features: called whenever it has to go to the
    // graphics chip. The one surface holds only its material.
    Shared<Function<Surface()>> make_surface;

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
