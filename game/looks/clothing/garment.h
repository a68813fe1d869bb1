#pragma once

#include "base/function.h"
#include "game/looks/clothing/body_mesh.h"

// One garment of a body at rest, with the bones that pull it. Colours come later: many people share the mesh.
struct Garment {
    Surface surface;
    std::vector<std::uint32_t> corners; // by corner: the one of the body it was cut from; empty: made otherwise
};

// Cuts a garment out of the body: a triangle belongs to it when its three corners do. Each corner moves outwards, never
// down, by `push`; cloth that hangs loose stands further off.
struct Cut {
    Function<bool(const BodyMesh& body, Vector3 place, BodyPart part)> covers;
    Function<float(const BodyMesh& body, Vector3 place, BodyPart part)> push;
    int cloth = -1;       // BodyMesh::Cloth; -1: follows the skin
    float over = 0;       // lies that much over this cloth instead of being made of it
    bool is_sewn = false; // its picture is laid out as the skin's is
    float loosest = 1;    // metres off the skin
};
Garment cut_from(const BodyMesh& body, const Cut& cut);

// Smooth over all corners at the same place of the body; keeps the facing of those it has.
void renew_normals(const BodyMesh& body, Garment& garment);

// Gives cloth its thickness: from the edges of the garment down to the skin. `surface` is what is left of the garment;
// `corners` are those of the body.
void close_hems(
    const BodyMesh& body, const Garment& whole, Surface& surface, const std::vector<std::uint32_t>& corners);

// The inside of cuffs: one sees it when the hand bends away. `sleeves`: of a shirt.
void line_cuffs(const BodyMesh& body, Surface& sleeves);

// A box that follows the garment where it is fixed: laces, pouches. From a to b; half_width lies across, half_depth
// towards the front.
void add_box(Surface& to, Vector3 a, Vector3 b, float half_width, float half_depth, const Surface& fixed_to,
    bool is_flat = false); // flat: seen from the front only

// Round a neck, from the corners at one height.
class Ring {
public:
    Ring(const std::vector<Vector3>& places, float height);
    Vector3 middle() const { return _middle; }
    Vector3 towards(Vector3 place, float further = 0) const; // the point of the ring that lies in its direction

private:
    const float _height;
    Vector3 _middle;
    std::vector<Vector3> _points;
};

// Without sleeves and with a square neck, along rows of the body's corners.
bool is_vest(Vector3 place, BodyPart part);

Garment cut_trousers(const BodyMesh& body, bool has_pockets = true); // without them they fall straight, too
Garment cut_shirt(const BodyMesh& body, bool is_loose = false);
Garment cut_carrier(const BodyMesh& body); // a vest for plates
Garment make_pouches(const Garment& carrier);
Surface make_armbands(const BodyMesh& body, const Surface& sleeves, float width = 0.08f);
Garment cut_mask(const BodyMesh& body);
Garment cut_gloves(const BodyMesh& body);
