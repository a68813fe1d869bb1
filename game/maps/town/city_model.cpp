#include "game/maps/town/city_model.h"

#include "base/text.h"
#include "files/content.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/playfield.h"
#include "math/placing.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"
#include "render/static_batch.h"
#include "scene/tree.h"

static Triangles triangles_of(const Surface& surface)
{
    return {surface.places, {surface.indices.begin(), surface.indices.end()}};
}

CityMesh::CityMesh(std::string name, Surface surface, Outline outline)
    : StaticBody(Shape(triangles_of(surface), Shape::OPEN), WORLD, std::move(name))
    , _surface(std::move(surface))
    , _outline(std::move(outline))
    , _box(_surface.bounds())
{
}

void CityMesh::change(Surface surface)
{
    _surface = std::move(surface);
    set_shape(Shape(triangles_of(_surface), Shape::OPEN));
}

bool CityMesh::cut(const Passage& passage, Passage::Sides* sides)
{
    Surface left = _surface;
    if (!passage.cut(left, _box.low.y, sides))
        return false;
    change(std::move(left));
    _passages.push_back(passage);
    return true;
}

void CityMesh::set_switched_off(bool off)
{
    _is_switched_off = off;
    _update();
}

void CityMesh::set_replaced(bool replaced)
{
    _is_replaced = replaced;
    _update();
}

void CityMesh::_update()
{
    is_shown = is_there();
    layers = is_there() ? WORLD : 0;
    if (is_in_world())
        place();
}

// Flat ground of one rectangle without another inside it. Texture places cover `picture` once.
static Surface sheet(const Rect& whole, const Rect& hole, const Rect& picture)
{
    Surface ground;
    auto add = [&](double left, double top, double right, double bottom) {
        if (right <= left || bottom <= top)
            return;
        auto corner = [](double x, double z) { return Vector3{float(x), GROUND_Y, float(z)}; };
        ground.add_quad(corner(left, bottom), corner(left, top), corner(right, top), corner(right, bottom));
    };
    add(whole.x, whole.y, whole.right(), hole.y);
    add(whole.x, hole.y, hole.x, hole.bottom());
    add(hole.right(), hole.y, whole.right(), hole.bottom());
    add(whole.x, hole.bottom(), whole.right(), whole.bottom());
    for (std::size_t i = 0; i < ground.places.size(); ++i)
        ground.texture_places[i] = {float((ground.places[i].x - picture.x) / picture.width),
            float((ground.places[i].z - picture.y) / picture.height)};
    return ground;
}

CityModel::CityModel(const Record& town) : Node3D(NAME)
{
    constexpr double BEYOND = 3000; // up to the horizon
    Array corners = town.array("ground"), buildings = town.array("buildings");
    if (corners.size() < 4 || buildings.size() == 0)
        return;
    _is_empty = false;
    Rect whole{corners[0].number(), corners[1].number(), corners[2].number() - corners[0].number(),
        corners[3].number() - corners[1].number()};
    add<CityMesh>(AREA, sheet(whole, PLAYFIELD, whole));
    add<CityMesh>(DETAIL, sheet(PLAYFIELD, {PLAYFIELD.x, PLAYFIELD.bottom(), 0, 0}, PLAYFIELD));
    add<CityMesh>("Umland", sheet(whole.grown(BEYOND), whole, whole));

    for (const Value& value : buildings) { // name, height, x, z, x, z, ...
        Array row = value.array();
        Outline outline;
        for (int i = 2; i + 1 < row.size(); i += 2)
            outline.push_back({row[i].number(), row[i + 1].number()});
        float top = GROUND_Y + float(row[1].number());
        if (outline.size() >= 3)
            add<CityMesh>(row[0].text(), make_slab(outline, GROUND_Y, top), outline);
    }
}

void CityModel::finish_ground()
{
    const Rect area = rect_of(AREA);
    for (const auto& [ground, picture] : {std::pair{AREA, "osm_ground_area"}, {DETAIL, "osm_ground_detail"}})
        if (!has_content(format("textures/%s.jpg", picture)))
            warn("Boden %s oder Textur fehlt.", ground);
    if (has_display())
        for (const char* road : {"asphalt", "paint"})
            map_material(*this, road)
                ->set("land_area", float(area.x), float(area.y), float(area.width), float(area.height));
    for (Node& child : children()) {
        CityMesh& mesh = static_cast<CityMesh&>(child);
        if (!mesh.is_ground())
            continue;
        Surface ground = mesh.surface();
        holes.cut(ground);
        mesh.change(ground);
        if (!has_display())
            continue;
        ground.material = map_material(*this,
            mesh.name() == AREA         ? "ground_area"
                : mesh.name() == DETAIL ? "ground_detail"
                                        : "ground_far");
        MeshInstance& seen = mesh.add<MeshInstance>("Boden", share<Mesh>(std::move(ground)));
        seen.shadow = Visual::NONE;
    }
}

void CityModel::add_water(const Array& outlines)
{
    constexpr float LEVEL = GROUND_Y + 0.065f; // who wades through a brook gets wet feet
    if (!has_display())
        return;
    StaticBatch water(true, 128);
    for (const Value& value : outlines) {
        Array numbers = value.array();
        Outline outline;
        for (int i = 0; i + 1 < numbers.size(); i += 2)
            outline.push_back({numbers[i].number(), numbers[i + 1].number()});
        std::vector<int> corners;
        if (!triangulate(outline, corners))
            continue;
        const bool turns = signed_area(outline) < 0;
        Surface flat;
        for (Vector2 p : outline) {
            flat.places.push_back(lifted(p, LEVEL));
            flat.normals.push_back(UP);
        }
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            for (int k : {0, turns ? 2 : 1, turns ? 1 : 2})
                flat.indices.push_back(std::uint32_t(corners[i + std::size_t(k)]));
        water.add(flat, {}, {.material = map_material(*this, "water"), .shadow = Visual::NONE});
    }
    water.place_in(*parent(), "Wasser"); // below this node are only buildings and ground
}

void CityModel::add_deep_water(const Array& outlines)
{
    constexpr float TOP = GROUND_Y + 2; // nobody jumps onto it; shots and thrown things fly over the water
    for (const Value& value : outlines) {
        Array numbers = value.array();
        Outline outline;
        for (int i = 0; i + 1 < numbers.size(); i += 2)
            outline.push_back({numbers[i].number(), numbers[i + 1].number()});
        if (outline.size() >= 3)
            parent()->add<StaticBody>(
                Shape(triangles_of(make_slab(outline, GROUND_Y, TOP)), Shape::OPEN), WALK_ONLY, "Tiefes Wasser");
    }
}

Rect CityModel::rect_of(const char* name) const
{
    const CityMesh* ground = child<CityMesh>(name);
    if (!ground) {
        warn("Satellitenboden %s nicht gefunden, keine Minikarte.", name);
        return {};
    }
    Vector3 size = ground->box().size();
    return {ground->box().low.x, ground->box().low.z, size.x, size.z};
}

CityModel* city_model(const Node& node)
{
    Node* scene = node.tree().scene();
    return scene ? scene->child<CityModel>(CityModel::NAME) : nullptr;
}
