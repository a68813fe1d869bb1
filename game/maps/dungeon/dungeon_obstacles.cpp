#include "game/maps/dungeon/dungeon_obstacles.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

using Corner = DungeonShell::Corner;
constexpr float HALF = DungeonPath::WIDTH / 2, TILE = DungeonShell::TILE;

DungeonObstacles::DungeonObstacles(const DungeonWorld& dungeon)
    : Node3D("Hindernisse")
    , _dungeon(dungeon)
    , _path(dungeon.path)
{
}

void DungeonObstacles::ready()
{
    constexpr double CHUNK = DungeonSight::CHUNK;
    const DungeonLayout& layout = _dungeon.layout();
    std::vector<DungeonShell> pieces(
        static_cast<std::size_t>(_path.length() / CHUNK) + 1, DungeonShell(_dungeon.concrete));
    for (const DungeonCoverPoint& cover : layout.cover_points)
        pieces[static_cast<std::size_t>(cover.arc / CHUNK)].wall_box(
            cover.pos, {cover.length, cover.height, DungeonLayout::COVER_THICKNESS}, cover.yaw);
    for (const ArcSpan& gallery : layout.galleries)
        _build_gallery(gallery, pieces);
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (!pieces[i].is_empty())
            pieces[i].finish(*this, "Teil" + std::to_string(i));
    if (_dungeon.sight)
        _dungeon.sight->add_chunks(*this, "Teil");
    _place_props();
}

// A walkway along the wall, with a ramp at each end and something to hide behind.
void DungeonObstacles::_build_gallery(const ArcSpan& gallery, std::vector<DungeonShell>& pieces)
{
    const auto piece_at = [&](double arc) -> DungeonShell& { return pieces[std::size_t(arc / DungeonSight::CHUNK)]; };
    constexpr float TOP = DungeonLayout::GALLERY_HEIGHT, RAMP = DungeonLayout::GALLERY_RAMP;
    const auto side = static_cast<float>(gallery.side);
    auto height_at = [&](double arc) {
        double way = std::min(arc - gallery.from, gallery.to - arc);
        return static_cast<float>(clamp(TOP * way / RAMP, 0.0, static_cast<double>(TOP)));
    };
    int last = _path.index_at(gallery.to);
    for (int i = std::max(_path.index_at(gallery.from) - 1, 0); i < last; ++i) {
        Corner inner[2], outer[2], foot[2];
        for (int k : {0, 1}) {
            Vector3 up{0, height_at(_path.arc(i + k)), 0};
            auto v = static_cast<float>(_path.arc(i + k)) / TILE;
            Vector3 edge = _path.beside(i + k, side * (HALF - DungeonLayout::GALLERY_WIDTH));
            inner[k] = {edge + up, 0, v};
            outer[k] = {_path.beside(i + k, side * HALF) + up, DungeonLayout::GALLERY_WIDTH / TILE, v};
            foot[k] = {edge, 0, v};
        }
        DungeonShell& shell = piece_at(_path.arc(i));
        shell.quad(DungeonShell::FLOOR, inner[0], inner[1], outer[1], outer[0], UP);
        auto upright = [](Corner corner, float height) { return Corner{corner.at, corner.v, -height / TILE}; };
        shell.quad(DungeonShell::WALL, upright(foot[0], 0), upright(foot[1], 0),
            upright(inner[1], inner[1].at.y - foot[1].at.y), upright(inner[0], inner[0].at.y - foot[0].at.y),
            _path.side(i) * -side);
    }
    for (double arc = gallery.from + 15; arc + 2 <= gallery.to - 13; arc += 5) {
        Vector3 at = _path.beside(arc, side * (HALF - DungeonLayout::GALLERY_WIDTH + 0.2f));
        Vector3 tangent = _path.tangent_at(arc);
        piece_at(arc).wall_box(at + Vector3{0, TOP, 0}, {4, 1.1f, 0.25f}, std::atan2(tangent.x, tangent.z));
    }
}

void DungeonObstacles::_place_props()
{
    double start = passed_seconds();
    Node3D& objects = add<Node3D>("Objekte");
    for (const DungeonProp& prop : _dungeon.layout().props) {
        StaticBody& body = objects.add<StaticBody>(Shape::box(prop.box.size(), prop.box.middle()), WORLD, "Objekt");
        body.position = prop.place;
        body.rotation.y = prop.yaw;
        body.place();
        if (!has_display())
            continue;
        if (Shared<const Model> model = Model::load(prop.model))
            body.adopt(build_model(*model));
        const double arc = _path.nearest_arc(prop.place, prop.place.y);
        _dungeon.sight->add(body, arc - 4, arc + 4);
    }
    std::string vehicles;
    std::size_t others = _dungeon.layout().props.size();
    for (double arc : _dungeon.layout().vehicle_arcs) {
        vehicles += (vehicles.empty() ? "" : ", ") + format("%.0f", arc);
        others -= arc >= 0;
    }
    print("Dungeon: %d Objekte im Gang, Fahrzeuge bei %s (%d ms)", others, vehicles,
        static_cast<int>((passed_seconds() - start) * 1000));
}
