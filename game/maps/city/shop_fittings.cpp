#include "game/maps/city/shop_fittings.h"

#include "base/value.h"
#include "game/maps/city/shop_room.h"
#include "game/maps/city/shop_works.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <cmath>
#include <string>
#include <vector>

// A line that fittings stand along. Seen from its front one walks it from right to left, whichever way it was given.
struct ShopLine {
    ShopLine(const ShopWorks& works, const Record& record) : ShopLine(works, record, false) {}
    ShopLine(const ShopWorks& works, const Record& record, bool is_back) : works(works)
    {
        auto point = [&](const char* key) {
            const Range pair = Range::of(record[key]);
            return Vector2{pair.from, pair.to};
        };
        start = point("from");
        Vector2 end = point("to"), wanted = point("front") * (is_back ? -1 : 1);
        length = (end - start).length();
        along = (end - start) / std::max(length, 1e-6);
        is_reversed = along.y * wanted.x - along.x * wanted.y < 0;
        if (is_reversed) {
            start = end;
            along = along * -1;
        }
        front = {along.y, -along.x};
    }

    Vector2 at(double way, double ahead = 0) const { return start + along * way + front * ahead; }
    // Models have their length along x and their back at +z.
    Transform place(double way, double ahead, double height) const
    {
        return upright_along(lifted(along, 0), works.local(at(way, ahead), ShopRoom::FLOOR + height));
    }
    // Distances from the end that was given first.
    Range stretch(Range given) const { return is_reversed ? Range{length - given.to, length - given.from} : given; }

    const ShopWorks& works;
    Vector2 start, along, front;
    double length;
    bool is_reversed;
};

namespace {

constexpr const char *PISTOL = "pistole_schwarz", *TAN_PISTOL = "pistole_tan", *RIFLE = "gewehr_m4_schwarz",
                     *TAN_RIFLE = "gewehr_m4_tan", *SNIPER = "gewehr_sniper_schwarz",
                     *OLIVE_SNIPER = "gewehr_sniper_oliv", *MAGAZINE = "zubehoer_magazin", *SIGHT = "zubehoer_visier",
                     *CARTON = "zubehoer_karton", *TIN = "zubehoer_bb_dose";

constexpr struct {
    const char* name;
    double length;
} LENGTHS[]
    = {{PISTOL, 0.21}, {TAN_PISTOL, 0.21}, {RIFLE, 0.82}, {TAN_RIFLE, 0.82}, {SNIPER, 1.04}, {OLIVE_SNIPER, 1.04},
        {MAGAZINE, 0.07}, {SIGHT, 0.1}, {CARTON, 0.3}, {TIN, 0.1}, {"theke_glas", 2}, {"theke_kasse", 1.2}};

double length_of(std::string_view model)
{
    for (const auto& row : LENGTHS)
        if (row.name == model)
            return row.length;
    return 1;
}

using Goods = std::vector<const char*>; // one after the other, again and again

constexpr double GUN_ROWS[] = {0.6, 1.05, 1.5, 1.95}; // above the floor
const Goods FRONT_ROWS[]
    = {{PISTOL, TAN_PISTOL}, {RIFLE, TAN_RIFLE}, {SNIPER, RIFLE, OLIVE_SNIPER, TAN_RIFLE}, {OLIVE_SNIPER, SNIPER}};
const Goods BACK_ROWS[] = {{}, {}, {TAN_RIFLE, RIFLE, SNIPER}, {OLIVE_SNIPER, RIFLE, SNIPER, TAN_RIFLE}};
constexpr int LONG_GUNS = 2; // the first row of them

struct Shelf {
    double height;
    Goods goods;
};
const Shelf SHELVES[] = {{1.03, {MAGAZINE, SIGHT, MAGAZINE, MAGAZINE}}, {0.58, {CARTON, TIN, TIN, TIN}}};

void hang_guns(ShopWorks& works, const ShopLine& line, double face, const Goods (&rows)[4], int first_row, Range way)
{
    constexpr double MARGIN = 0.2, STAGGER = 0.25, GAP = 0.12, OFF_WALL = 0.03;
    for (int row = first_row; row < 4; ++row) {
        double at = way.from + MARGIN + (row % 2 ? STAGGER : 0);
        for (std::size_t i = 0; !rows[row].empty(); ++i) {
            const char* gun = rows[row][i % rows[row].size()];
            const double length = length_of(gun);
            if (at + length > way.to - MARGIN)
                break;
            works.model(gun, line.place(at + length / 2, face + OFF_WALL, GUN_ROWS[row]));
            at += length + GAP;
        }
    }
}

void add_shelves(ShopWorks& works, const ShopLine& line, double face, Range way)
{
    constexpr double DEPTH = 0.2, BOARD = 0.03, GAP = 0.07;
    for (const Shelf& shelf : SHELVES) {
        const double top = shelf.height + BOARD, middle = face + DEPTH / 2;
        works.wall(line.at(way.from + 0.15, middle), line.at(way.to - 0.15, middle), DEPTH,
            {ShopRoom::FLOOR + shelf.height, ShopRoom::FLOOR + top}, ShopWorks::SHELF, ShopWorks::THIN_AIR);
        double at = way.from + 0.3;
        for (std::size_t i = 0;; ++i) {
            const char* thing = shelf.goods[i % shelf.goods.size()];
            const double width = length_of(thing);
            if (at + width > way.to - 0.4)
                break;
            works.model(thing, line.place(at + width / 2, middle, top));
            at += width + GAP;
        }
    }
}

} // namespace

void ShopFittings::build(const Record& shopfront)
{
    for (const Record& wall : shopfront.array("slatwalls").records())
        _build_slat_wall(wall);
    if (shopfront.has("counter"))
        _build_counter(shopfront.record("counter"));
    for (const Record& rack : shopfront.array("racks").records())
        _build_rack(rack);
    for (const Record& prop : shopfront.array("props").records())
        _put_prop(prop);
}

void ShopFittings::_build_slat_wall(const Record& wall)
{
    constexpr double HEIGHT = 2.4;
    const bool is_free = wall.flag("free");
    const double thickness = is_free ? 0.12 : 0.05, face = is_free ? thickness / 2 : thickness,
                 middle = is_free ? 0 : thickness / 2;
    const ShopLine line(_works, wall);
    _works.wall(line.at(0, middle), line.at(line.length, middle), thickness,
        {ShopRoom::FLOOR, ShopRoom::FLOOR + HEIGHT}, ShopWorks::SLAT);
    if (!_works.is_seen())
        return;
    const Range whole{0, line.length};
    if (wall.array("accessory_zone").size() == 2) {
        const Range zone = line.stretch(Range::of(wall["accessory_zone"]));
        hang_guns(_works, line, face, FRONT_ROWS, 0, {0, zone.from});
        hang_guns(_works, line, face, FRONT_ROWS, LONG_GUNS, zone);
        hang_guns(_works, line, face, FRONT_ROWS, 0, {zone.to, line.length});
        add_shelves(_works, line, face, zone);
    } else {
        hang_guns(_works, line, face, FRONT_ROWS, 0, whole);
    }
    if (is_free) {
        const ShopLine back(_works, wall, true);
        hang_guns(_works, back, face, BACK_ROWS, LONG_GUNS, whole);
        add_shelves(_works, back, face, whole);
    }
}

void ShopFittings::_build_counter(const Record& counter)
{
    constexpr double DEPTH = 0.7;
    constexpr Range HIGH{ShopRoom::FLOOR, ShopRoom::FLOOR + 1};
    const ShopLine line(_works, counter);
    std::vector<std::string> segments;
    for (const Value& segment : counter.array("segments"))
        segments.insert(line.is_reversed ? segments.begin() : segments.end(), segment.text());
    double at = 0;
    int showcases = 0;
    for (const std::string& segment : segments) {
        const double length = length_of(segment);
        _works.block(line.at(at), line.at(at + length), DEPTH, HIGH);
        _works.model(segment.c_str(), line.place(at + length / 2, 0, 0));
        if (segment == "theke_glas")
            _fill_showcase(line, at + length / 2, showcases++);
        at += length;
    }
    const double back = counter.number("return_length");
    if (back <= 0)
        return;
    // At the end that was given first, away from the customers.
    const double start = line.is_reversed ? line.length - DEPTH / 2 : DEPTH / 2;
    _works.block(line.at(start), line.at(start, -back), DEPTH, HIGH);
    constexpr double MODELLED = 1.5;
    const Vector2 inward = line.along * (line.is_reversed ? -1 : 1);
    const Vector3 z = lifted(inward, 0);
    _works.model("theke_seite",
        Transform::from_axes(
            cross(UP, z) * float(back / MODELLED), UP, z, _works.local(line.at(start, -back / 2), ShopRoom::FLOOR)));
}

void ShopFittings::_fill_showcase(const ShopLine& line, double middle, int variant)
{
    constexpr Vector2 PLACES[]
        = {{-0.82, 0.12}, {-0.5, -0.1}, {-0.18, 0.08}, {0.05, -0.12}, {0.14, 0.1}, {0.45, 0}, {0.78, 0.1}};
    constexpr const char* GOODS[] = {PISTOL, TAN_PISTOL, SIGHT, MAGAZINE, MAGAZINE, PISTOL, TIN};
    constexpr double BOARD = 0.645, HALF_PISTOL = 0.015;
    for (int i = 0; i < 7; ++i) {
        const char* thing = GOODS[(i + 2 * variant) % 7];
        const bool lies = thing == PISTOL || thing == TAN_PISTOL;
        Transform place = line.place(middle + PLACES[i].x, PLACES[i].y, BOARD + (lies ? HALF_PISTOL : 0));
        if (lies)
            place = Transform::from_axes(place.axis(0), place.axis(2), -UP, place.place());
        _works.model(thing, place);
    }
}

void ShopFittings::_build_rack(const Record& rack)
{
    constexpr double LENGTH = 1.8, DEPTH = 0.64, HEIGHT = 1.2, SPACING = 0.21, FIRST = 0.2;
    constexpr int GUNS = int((LENGTH - FIRST) / SPACING);
    constexpr const char* MODELS[] = {RIFLE, TAN_RIFLE, RIFLE, RIFLE, TAN_RIFLE};
    const Range at = Range::of(rack["at"]), way = Range::of(rack["along"]);
    const Vector2 middle{at.from, at.to}, unit = Vector2{way.from, way.to} / std::hypot(way.from, way.to);
    _works.block(
        middle - unit * (LENGTH / 2), middle + unit * (LENGTH / 2), DEPTH, {ShopRoom::FLOOR, ShopRoom::FLOOR + HEIGHT});
    if (!_works.is_seen())
        return;
    const Vector3 along = lifted(unit, 0), across = cross(along, UP);
    const Vector3 foot = _works.local(middle, ShopRoom::FLOOR);
    _works.model("gewehrstaender_holz", upright_along(along, foot));
    const float lean = float(radians(15.5)), rise = std::cos(lean), slant = std::sin(lean);
    for (int side : {-1, 1}) {
        const Vector3 out = across * float(side), up = UP * rise - out * slant, off = UP * slant + out * rise;
        for (int i = 0; i < GUNS; ++i) {
            const Vector3 stands = foot + UP * 0.2f + out * (0.3f - 0.09f * std::tan(lean));
            const Vector3 origin
                = stands + along * float(-LENGTH / 2 + FIRST + SPACING * i) + up * 0.31f + off * 0.045f;
            Vector3 y = along, z = cross(up, y);
            if (dot(z, off) > 0) {
                y = -along;
                z = -z;
            }
            _works.model(MODELS[(i + (side < 0 ? 0 : 3)) % 5], Transform::from_axes(up, y, z, origin));
        }
    }
}

void ShopFittings::_put_prop(const Record& prop)
{
    const Range at = Range::of(prop["at"]), face = Range::of(prop["face"]);
    const Vector2 middle{at.from, at.to}, ahead = Vector2{face.from, face.to} / std::hypot(face.from, face.to);
    const Vector3 z = lifted(ahead * -1, 0), x = cross(UP, z);
    const Array box = prop.array("box");
    auto side = [&](int i) { return i < box.size() ? box[i].number() : 1.0; };
    const Vector2 half = Vector2{x.x, x.z} * (side(0) / 2);
    _works.block(middle - half, middle + half, side(1), {ShopRoom::FLOOR, ShopRoom::FLOOR + side(2)});
    _works.model(prop.text("model").c_str(), upright_facing(z, _works.local(middle, ShopRoom::FLOOR)));
}
