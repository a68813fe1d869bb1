#include "game/maps/city/shop_front.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/open_ground.h"
#include "game/maps/city/shop_fittings.h"
#include "game/maps/city/shop_mirror.h"
#include "game/maps/city/shop_works.h"
#include "game/maps/town/city_model.h"
#include "math/placing.h"
#include "render/label3d.h"
#include "render/light.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double SILL = 0.9, LINTEL = 0.45; // of all glass walls; the latter below the ceiling
constexpr double FRAME = 0.06, PANE = 0.02, DOOR_HEIGHT = 2.4, SIDE_WALL = 0.25;
constexpr Color LETTERS{1.0, 0.85, 0.1};
constexpr float CAPITALS = 0.72f; // of the size of letters

float yaw_to(Vector2 facing) { return float(std::atan2(facing.x, facing.y)); } // turns +z there

void fit(Label3D& label, double height, double width)
{
    label.size = 104;
    label.spacing = 18;
    label.is_bold = true;
    label.metres_per_pixel = float(height) / (label.size * CAPITALS);
    label.metres_per_pixel *= std::min(1.f, float(width) / std::max(text_width(label), 0.01f));
    label.facing = Label3D::FIXED;
}

// Nothing grows in it and right before its front.
void clear_ground(GameWorld& world, const ShopRoom& room)
{
    constexpr double STEP = 0.6, BESIDE = 0.3, AROUND = 0.4;
    Outline cleared = room.glass;
    cleared.push_back(room.at(STEP, room.front.to + BESIDE));
    cleared.push_back(room.at(STEP, room.front.from - BESIDE));
    world.open_ground.enclosed.push_back([cleared](Vector3 point, double margin) {
        const Vector2 at{point.x, point.z};
        return contains(cleared, at) || distance_to_outline(cleared, at) < AROUND + margin;
    });
}

} // namespace

void ShopFront::build_all(GameWorld& world, CityModel& city, const std::vector<Record>& objects)
{
    world.ground.has_own_music = [rooms = music_rooms(objects)](Vector3 place) {
        return std::any_of(rooms.begin(), rooms.end(), [&](const Outline& room) {
            return contains(room, {place.x, place.z});
        });
    };
    for (const Record& object : objects) {
        if (object.text("type") != "shopfront")
            continue;
        const std::string name = object.text("mesh");
        const ShopRoom room(object);
        if (!room.outline.empty())
            clear_ground(world, room);
        const std::vector<Passage> openings = room.openings();
        if (!openings[0].cut(city, name)) {
            warn("Laden: Haus %s nicht gefunden oder Front trifft keine Wand.", name);
            continue;
        }
        for (std::size_t i = 1; i < openings.size(); ++i)
            if (!openings[i].cut(city, name))
                warn("Laden: Wandstueck %d von glass_path trifft keine Wand.", int(i));
        world.add<ShopFront>(*city.child<CityMesh>(name), object);
    }
}

ShopFront::ShopFront(const CityMesh& building, const Record& object)
    : Node3D("Laden_" + building.name())
    , room(object)
    , _object(object)
    , _building_size{building.box().size().x, building.box().size().z}
{
    position = building.box().middle().flat();
}

std::vector<Vector2> ShopFront::door_fronts(double distance) const
{
    std::vector<Vector2> fronts;
    for (Range door : room.doors)
        fronts.push_back(room.at(distance, door.middle()));
    return fronts;
}

void ShopFront::enter_world()
{
    ShopWorks works(*this, _building_size);
    const Range panes{SILL, room.height - LINTEL};
    works.window(room.at(-room.recess, room.front.from), room.at(-room.recess, room.front.to), room.out, panes);
    for (std::size_t i = 0; i + 1 < room.glass.size(); ++i)
        works.window(room.glass[i], room.glass[i + 1], room.outward(i), panes);
    _build_front(works);
    ShopFittings(works).build(_object);
    if (!room.outline.empty()) {
        _build_glass_walls(works);
        _build_canopy(works);
        works.sheet(room.outline, ShopRoom::FLOOR, true, ShopWorks::FLOOR);
        works.sheet(room.outline, room.height, false, ShopWorks::CEILING);
        _light(works);
    }
    if (has_display()) {
        _add_stickers();
        for (const Record& sign : _object.array("signs").records())
            _hang_sign(works, sign);
    }
    works.place();
    if (room.has_music)
        add<ShopMirror>(ShopRoom::FLOOR);
}

void ShopFront::_build_front(ShopWorks& works) const
{
    const double back = -room.recess, height = room.height;
    auto across = [&](double ahead, Range side, double thickness, Range high, ShopWorks::Stuff stuff) {
        works.wall(room.at(ahead, side.from), room.at(ahead, side.to), thickness, high, stuff);
    };
    constexpr double EAVES = 0.15, PILLAR = 0.4, FACE = 0.02; // over what is left of the building
    across((back - FRAME + EAVES) / 2, room.front.grown(EAVES), room.recess + FRAME + EAVES, {height, room.top()},
        ShopWorks::CANOPY);
    for (const Value& pillar : _object.array("pillars"))
        across(-PILLAR / 2, Range::around(pillar.number(), PILLAR / 2), PILLAR, {0, height}, ShopWorks::PILLAR);
    auto side_wall = [&](Range side) {
        across((back + FACE) / 2, side, room.recess + FACE, {0, room.top()}, ShopWorks::OUTER_WALL);
    };
    side_wall({room.front.from - SIDE_WALL - FACE, room.front.from});
    if (!room.outline.empty())
        side_wall({room.front.to, room.front.to + SIDE_WALL});
    for (Range pane : room.panes) {
        if (pane.to - pane.from < 0.05)
            continue;
        across(back - FRAME / 2, pane, FRAME, {0, SILL}, ShopWorks::PANEL);
        across(back - FRAME / 2, pane, PANE, {SILL, height - LINTEL}, ShopWorks::GLASS);
        across(back - FRAME / 2, pane, FRAME, {height - LINTEL, height}, ShopWorks::PANEL);
    }
    for (Range door : room.doors) {
        constexpr double RAMP = 1.2, BESIDE = 0.2;
        across(back - FRAME / 2, door, FRAME, {DOOR_HEIGHT, height}, ShopWorks::PANEL);
        works.ramp(works.local(room.at(back, door.middle()), ShopRoom::FLOOR),
            works.local(room.at(back + RAMP, door.middle()), 0), door.length() + 2 * BESIDE);
    }
}

void ShopFront::_build_glass_walls(ShopWorks& works) const
{
    for (std::size_t i = 0; i + 1 < room.glass.size(); ++i) {
        const Vector2 from = room.glass[i], to = room.glass[i + 1];
        works.wall(from, to, FRAME, {0, SILL}, ShopWorks::PANEL);
        works.wall(from, to, PANE, {SILL, room.height - LINTEL}, ShopWorks::GLASS);
        works.wall(from, to, FRAME, {room.height - LINTEL, room.top()}, ShopWorks::PANEL);
    }
    const Vector2 aside = room.along * (SIDE_WALL / 2);
    works.wall(room.at(-room.recess, room.front.to) + aside, room.glass.back() + aside, SIDE_WALL, {0, room.top()},
        ShopWorks::WALL);
}

// Over the glass walls, as wide at their corners as elsewhere.
void ShopFront::_build_canopy(ShopWorks& works) const
{
    constexpr double REACH = 1.25;
    const std::size_t last = room.glass.size() - 2;
    Outline outline = room.glass;
    for (std::size_t i = room.glass.size(); i-- > 0;) {
        const Vector2 before = room.outward(i ? i - 1 : 0), after = room.outward(std::min(i, last));
        Vector2 way = before + after;
        way = way.length() < 0.01 ? after : way / way.length();
        outline.push_back(room.glass[i] + way * (REACH / std::max(0.3, dot(way, after))));
    }
    works.slab(outline, {room.height, room.top()}, ShopWorks::CANOPY);
}

void ShopFront::_light(ShopWorks& works)
{
    constexpr double PANELS = 3, HALF_PANEL = 0.29, TO_WALL = 0.64;
    const Rect all = bounds_of(room.outline);
    auto is_free = [&](Vector2 at) {
        for (Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
            if (!contains(room.outline, at + corner * TO_WALL))
                return false;
        return true;
    };
    for (double x = (std::floor(all.x / PANELS) + 0.5) * PANELS; x < all.right(); x += PANELS)
        for (double z = (std::floor(all.y / PANELS) + 0.5) * PANELS; z < all.bottom(); z += PANELS)
            if (is_free({x, z}))
                works.wall({x - HALF_PANEL, z}, {x + HALF_PANEL, z}, 2 * HALF_PANEL, {room.height - 0.02, room.height},
                    ShopWorks::LED, ShopWorks::THIN_AIR);
    if (!has_display())
        return;
    constexpr double LAMPS = 7, SPILL = 4;
    constexpr int MOST_LAMPS = 10;
    int count = 0;
    for (double x = all.x + LAMPS / 2; x < all.right(); x += LAMPS)
        for (double z = all.y + LAMPS / 2; z < all.bottom(); z += LAMPS) {
            if (!contains(room.outline, {x, z}) || count == MOST_LAMPS)
                continue;
            ++count;
            PointLight& lamp = add<PointLight>("Lampe");
            lamp.position = works.local({x, z}, room.height - 0.3);
            lamp.color = {1, 0.97, 0.9};
            lamp.energy = 0.9f;
            lamp.range = 9;
            lamp.fade_from = 40;
            // Some of it falls through the glass.
            lamp.room.add(works.local({all.x - SPILL, all.y - SPILL}, 0) - lamp.position);
            lamp.room.add(works.local({all.right() + SPILL, all.bottom() + SPILL}, room.top()) - lamp.position);
        }
}

void ShopFront::_add_stickers()
{
    if (_object.text("sticker").empty())
        return;
    constexpr double MARGIN = 0.4;
    const double end = room.doors.empty() ? 0 : room.doors[0].from;
    double start = room.front.from;
    for (const Value& pillar : _object.array("pillars"))
        if (pillar.number() < end - MARGIN / 2)
            start = std::max(start, pillar.number() + 0.3);
    _add_sticker(room.at(-room.recess, (start + end) / 2), room.out, end - start - MARGIN);
    for (Vector2 side : {Vector2{0, -1}, Vector2{-1, 0}}) {
        double longest = 0;
        std::size_t wall = 0;
        for (std::size_t i = 0; i + 1 < room.glass.size(); ++i)
            if (const double length = (room.glass[i + 1] - room.glass[i]).length();
                dot(room.outward(i), side) > 0.7 && length > longest) {
                longest = length;
                wall = i;
            }
        if (longest > 0)
            _add_sticker((room.glass[wall] + room.glass[wall + 1]) * 0.5, room.outward(wall), longest - 0.6);
    }
}

void ShopFront::_add_sticker(Vector2 at, Vector2 facing, double width)
{
    constexpr double HEIGHT = 0.5, MIDDLE = 1.7, BEFORE_GLASS = 0.015;
    const Vector3 out = lifted(facing, 0), along = cross(UP, out);
    for (bool is_shadow : {true, false}) {
        Label3D& label = add<Label3D>("Aufkleber", _object.text("sticker"));
        fit(label, HEIGHT, width);
        const float capitals = label.metres_per_pixel * label.size * CAPITALS;
        label.position = lifted(at, MIDDLE) - position + out * float(BEFORE_GLASS)
            + (is_shadow ? (along - UP) * (capitals * 0.1f) - out * 0.004f : Vector3{});
        label.rotation.y = yaw_to(facing);
        label.color = is_shadow ? Color{0, 0, 0, 0.85} : LETTERS;
        label.is_two_sided = true;
        label.to = 120;
    }
}

void ShopFront::_hang_sign(ShopWorks& works, const Record& sign)
{
    constexpr double TALL = 0.45, THICK = 0.04, ROD = 0.012, BEFORE = 0.025; // less would flicker from afar
    const Range at = Range::of(sign["at"]), face = Range::of(sign["face"]);
    const double width = sign.number("width", 2), middle = room.height - 0.45;
    const Vector2 place{at.from, at.to}, facing = Vector2{face.from, face.to} / std::hypot(face.from, face.to),
                                         along{facing.y, -facing.x};
    works.wall(place - along * (width / 2), place + along * (width / 2), THICK, Range::around(middle, TALL / 2),
        ShopWorks::SIGN, ShopWorks::THIN_AIR);
    for (int side : {-1, 1}) {
        const Vector2 rod = place + along * (side * (width / 2 - 0.15));
        works.wall(rod - along * (ROD / 2), rod + along * (ROD / 2), ROD, {middle + TALL / 2, room.height},
            ShopWorks::ROD, ShopWorks::THIN_AIR);
        Label3D& text = add<Label3D>("Schild", sign.text("text"));
        fit(text, 0.2, width - 0.3);
        text.position = works.local(place + facing * (side * (THICK / 2 + BEFORE)), middle);
        text.rotation.y = yaw_to(facing * side);
        text.color = LETTERS;
        text.to = 40;
    }
}
