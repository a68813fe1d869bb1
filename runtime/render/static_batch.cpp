#include "render/static_batch.h"

#include "base/side_by_side.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"
#include "render/programs.h"
#include "render/visual_cell.h"

#include <cmath>
#include <map>
#include <tuple>

namespace {

// Nothing but a colour: then that goes into the corners, and all such things are one draw.
bool is_only_colour(const Material& m)
{
    return m.blend == Material::SOLID && m.sides == Material::FRONT && m.facing == Material::AS_BUILT && !m.picture
        && !m.normal_map && !m.emission_picture && !m.hook && !m.is_unshaded && m.has_fog && m.receives_shadows
        && m.tests_depth && m.metallic == 0 && (m.emission == BLACK || m.emission_energy == 0) && m.order == 0
        && m.depth_offset == 0 && m.uses_vertex_colors && !m.roughness_in_alpha;
}

// Most of a town is coloured by its place in the world; what says where its corners lie on a picture is a sixth of it.
bool needs_texture_places(const Material& m)
{
    return ((m.picture || m.emission_picture) && m.mapping == Material::BY_MESH) || m.normal_map
        || (m.hook && (mentions(m.hook->surface, "v_texture") || mentions(m.hook->vertex, "_texture")));
}

Color times(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

} // namespace

struct StaticBatch::Pieces {
    using Key = std::tuple<const Material*, int, unsigned, float, float, float, float, int, int>;
    struct Piece {
        Look look;
        Surface surface;
    };
    std::map<Key, Piece> pieces;
    Shared<Material> colours;

    Pieces() : colours(share<Material>())
    {
        colours->name = "Farben";
        colours->roughness_in_alpha = true;
    }
};

StaticBatch::StaticBatch(bool is_seen, float cell) : _is_seen(is_seen), _cell(cell), _pieces(make<Pieces>()) {}
StaticBatch::~StaticBatch() = default;

void StaticBatch::set_hook(const SurfaceHook& hook) { _pieces->colours->hook = &hook; }

Surface& StaticBatch::_piece_for(const Look& look, Vector3 middle)
{
    const int x = static_cast<int>(std::lround(middle.x / _cell)), z = static_cast<int>(std::lround(middle.z / _cell));
    Pieces::Piece& piece = _pieces->pieces[{
        look.material.get(), look.shadow, look.layers, look.to, look.fade, look.from, look.shadow_to, x, z}];
    piece.look = look;
    return piece.surface;
}

void StaticBatch::add(const Surface& surface, const Transform& place, const Look& look, Body body)
{
    if (body == SOLID) {
        Triangles triangles;
        triangles.corners = surface.places;
        triangles.faces.assign(surface.indices.begin(), surface.indices.end());
        _solid.add(triangles, place);
    }
    if (!_is_seen || surface.places.empty())
        return;
    Look merged = look;
    Color tint = look.tint;
    const Shared<Material>& material = look.material ? look.material : surface.material;
    merged.material = material;
    if (!material || is_only_colour(*material)) {
        tint = times(tint, material ? material->albedo : WHITE);
        tint.a = material ? material->roughness : 0.85f;
        merged.material = _pieces->colours;
    }
    merged.tint = WHITE;
    _piece_for(merged, (place * surface.bounds()).middle()).add(surface, place, tint);
}

void StaticBatch::add(const Model& model, const Transform& place, const Look& look, Body body)
{
    for (const Model::Part& part : model.parts)
        if (part.mesh)
            for (const Surface& surface : part.mesh->surfaces)
                add(surface, place * model.place_of(part), look, body);
}

void StaticBatch::add_box(Vector3 size, const Transform& middle, const Look& look, Body body)
{
    if (body == SOLID)
        _solid.add_box(size, middle);
    static const Surface CUBE = make_box({1, 1, 1});
    if (_is_seen)
        add(CUBE, middle * Transform::of({}, {}, size), look);
}

void StaticBatch::place_in(Node& parent, const std::string& name)
{
    VisualCells cells;
    std::vector<Shared<Mesh>> meshes;
    for (auto& [key, piece] : _pieces->pieces) {
        piece.surface.material = piece.look.material;
        if (!needs_texture_places(*piece.look.material))
            piece.surface.texture_places.clear();
        Owned<MeshInstance> seen = make<MeshInstance>("", share<Mesh>(std::move(piece.surface)));
        meshes.push_back(seen->mesh);
        seen->shadow = piece.look.shadow;
        seen->layers = piece.look.layers;
        seen->to = piece.look.to;
        seen->fade = piece.look.fade;
        seen->from = piece.look.from;
        seen->shadow_to = piece.look.shadow_to;
        Owned<VisualCell>& cell = cells[{std::get<7>(key), std::get<8>(key)}];
        if (!cell)
            cell = make<VisualCell>(name);
        cell->add(std::move(seen));
    }
    side_by_side(meshes.size(), 50, [&](std::size_t i) { meshes[i]->pack(); });
    place_quarters(parent, std::move(cells), name);
    _pieces->pieces.clear();
}
