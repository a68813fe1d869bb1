#include "game/maps/dungeon/dungeon_shell.h"

#include "base/text.h"
#include "files/content.h"
#include "models/material.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"

#include <cmath>
#include <utility>

// Boots have polished the floor, and where the wall is damp it shines.
static const SurfaceHook CONCRETE{"concrete", "", R"(
uniform sampler2D roughness;

void surface(inout Surface s)
{
#if DETAIL > 0 && defined(PICTURE)
    s.rough = texture(roughness, v_texture).r;
#elif DETAIL > 0
    s.rough = axes(roughness, v_place, s.normal, m_surface.w).r;
#endif
})"};

DungeonShell::Concrete::Concrete(bool has_display)
{
    for (int kind = 0; kind < KINDS; ++kind) {
        auto concrete = share<Material>();
        concrete->name = kind == FLOOR ? "boden" : "wand";
        concrete->sides = Material::BOTH;
        concrete->roughness = 1;
        concrete->albedo = kind == FLOOR ? Color{0.95, 0.95, 0.93} : WHITE;
        if (has_display) {
            const std::string file = "textures/dungeon/" + concrete->name;
            if (has_content(file + "_color.jpg")) {
                concrete->picture = Texture::load(file + "_color.jpg");
                concrete->normal_map = Texture::load(file + "_normal.jpg");
                concrete->set("roughness", Texture::load(file + "_rough.jpg"));
                concrete->hook = &CONCRETE;
            } else {
                warn("Dungeon: Beton-Textur fehlt: %s", file);
            }
        }
        of[kind] = concrete;
    }
}

void DungeonShell::tri(Kind kind, Corner a, Corner b, Corner c, Vector3 normal)
{
    if (dot(cross(b.at - a.at, c.at - a.at), normal) > 0)
        std::swap(b, c); // clockwise, seen from the front
    Surface& surface = _seen[kind];
    for (const Corner& corner : {a, b, c}) {
        surface.indices.push_back(static_cast<std::uint32_t>(surface.places.size()));
        surface.places.push_back(corner.at);
        surface.normals.push_back(normal);
        surface.texture_places.push_back({corner.u, corner.v});
    }
    _solid.add_face(a.at, b.at, c.at);
}

void DungeonShell::quad(Kind kind, Corner a, Corner b, Corner c, Corner d, Vector3 normal)
{
    tri(kind, a, b, c, normal);
    tri(kind, a, c, d, normal);
}

void DungeonShell::wall_box(Vector3 floor_middle, Vector3 size, float yaw)
{
    Vector3 along{std::sin(yaw), 0, std::cos(yaw)}, across{along.z, 0, -along.x}, up{0, size.y, 0};
    Vector3 corners[4];
    for (int i = 0; i < 4; ++i)
        corners[i] = floor_middle + along * (i == 0 || i == 3 ? -size.x / 2 : size.x / 2)
            + across * (i < 2 ? -size.z / 2 : size.z / 2);
    auto on_top = [&](Vector3 corner) { return Corner{corner + up, corner.x / TILE, corner.z / TILE}; };
    quad(WALL, on_top(corners[0]), on_top(corners[1]), on_top(corners[2]), on_top(corners[3]), UP);
    for (int i = 0; i < 4; ++i) {
        Vector3 a = corners[i], b = corners[(i + 1) % 4];
        float width = a.distance(b) / TILE, height = size.y / TILE;
        quad(WALL, {a, 0, 0}, {b, width, 0}, {b + up, width, -height}, {a + up, 0, -height},
            normalized((a + b) * 0.5f - floor_middle));
    }
}

void DungeonShell::finish(Node& parent, const std::string& name)
{
    Node3D& piece = parent.add<Node3D>(name);
    Triangles solid = std::exchange(_solid, {});
    auto mesh = share<Mesh>();
    for (int kind = 0; kind < KINDS; ++kind) {
        Surface surface = std::exchange(_seen[kind], {});
        if (surface.places.empty() || !parent.has_display())
            continue;
        surface.material = _concrete.of[kind];
        mesh->surfaces.push_back(std::move(surface));
    }
    if (solid.faces.empty())
        return;
    piece.add<StaticBody>(Shape(solid, Shape::OPEN), 1, "Kollision");
    if (parent.has_display())
        piece.add<MeshInstance>("Netz", mesh);
}
