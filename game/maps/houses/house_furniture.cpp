#include "game/maps/houses/house_furniture.h"

#include "base/text.h"
#include "game/maps/houses/furniture_item.h"
#include "game/maps/houses/shop_furniture.h"

#include <algorithm>
#include <cmath>

namespace {

using Item = FurnitureItem;
using Stand = FurnitureStand;
using Parts = FurnitureStand::Parts;

constexpr auto SOLID = HousePieces::SOLID;
constexpr auto THIN_AIR = HousePieces::THIN_AIR;

void place(const Item& item, const Stand& stand, const Parts& parts) { stand.place(item.pieces, parts); }

void legs(Parts& parts, double half, double depth, double inset, double thick, double high, std::string_view material,
    HousePieces::Body body = THIN_AIR)
{
    for (double side : {-half + inset, half - inset - thick})
        for (double ahead : {inset, depth - inset - thick})
            parts.push_back({{side, side + thick}, {ahead, ahead + thick}, {0, high}, material, body});
}

constexpr std::string_view BOWL = "#d3d8d8"; // of basins and tubs: the white of their rims, in their own shade

double width(const Item& item, double otherwise = 1) { return item.record.number("w", otherwise); }
double depth(const Item& item, double otherwise = 0.6) { return item.record.number("d", otherwise); }
double height(const Item& item, double otherwise = 2) { return item.record.number("h", otherwise); }
Range half(double of) { return {-of, of}; }

// Boxes on the plan

void box(const Item& item)
{
    item.box(item.e(), item.n(), Range::of(item.record["y"], {0, 1}), item.record.text("mat", "white"),
        item.record.flag("solid", true) ? SOLID : THIN_AIR);
}

void counter(const Item& item)
{
    item.box(item.e(), item.n(), {0, 0.86}, "white", SOLID);
    item.box(item.e(), item.n(), {0.86, 0.9}, "dark", THIN_AIR);
}

void cabinet(const Item& item)
{
    item.box(item.e(), item.n(), Range::of(item.record["y"], {1.5, 2.2}), "white", SOLID);
}

void table(const Item& item)
{
    constexpr double INSET = 0.05, THICK = 0.04;
    const double high = item.record.number("h", 0.75);
    const Range e = item.e().sorted(), n = item.n().sorted();
    item.box(e, n, {high - THICK, high}, "light_wood", SOLID);
    for (double at_e : {e.from + INSET, e.to - INSET - THICK})
        for (double at_n : {n.from + INSET, n.to - INSET - THICK})
            item.box({at_e, at_e + THICK}, {at_n, at_n + THICK}, {0, high - THICK}, "metal", THIN_AIR);
}

void bench(const Item& item)
{
    constexpr double BACK = 0.08;
    const Range e = item.e().sorted(), n = item.n().sorted();
    const std::string back = item.record.text("back", "n-");
    item.box(e, n, {0, 0.45}, "grey", SOLID);
    item.box(back == "e-"  ? Range{e.from, e.from + BACK}
            : back == "e+" ? Range{e.to - BACK, e.to}
                           : e,
        back == "n-"       ? Range{n.from, n.from + BACK}
            : back == "n+" ? Range{n.to - BACK, n.to}
                           : n,
        {0.45, 0.9}, "grey", SOLID);
}

void pews(const Item& item)
{
    constexpr double SEAT = 0.5;
    const std::string face = item.record.text("face", "n+");
    const bool lie_along_e = !face.starts_with("e");
    const double forward = face.ends_with("+") ? 1 : -1;
    const Range across = (lie_along_e ? item.e() : item.n()).sorted(),
                line = (lie_along_e ? item.n() : item.e()).sorted();
    const double length = item.record.number("bench", 3), gap = item.record.number("gap", 0.2),
                 spacing = std::max(item.record.number("spacing", 1.3), 0.1);
    const int columns = std::max(int(std::floor((across.length() + gap) / std::max(length + gap, 0.1))), 1);
    const int rows = std::max(int(std::floor((line.length() - SEAT) / spacing)) + 1, 1);
    const double start = across.middle() - (columns * length + (columns - 1) * gap) / 2;
    for (int row = 0; row < rows; ++row) {
        const double middle = forward > 0 ? line.from + SEAT / 2 + row * spacing : line.to - SEAT / 2 - row * spacing;
        const double rear = middle - forward * SEAT / 2;
        for (int column = 0; column < columns; ++column) {
            const double from = start + column * (length + gap), to = from + length;
            auto board = [&](Range along, Range deep, Range high) {
                item.box(lie_along_e ? along : deep, lie_along_e ? deep : along, high, "pew", THIN_AIR);
            };
            const Range seat = Range::around(middle, SEAT / 2);
            board({from, to}, seat, {0.42, 0.48});
            board({from, to}, {rear, rear + forward * 0.07}, {0.48, 1});
            board({from, from + 0.06}, seat, {0, 0.95});
            board({to - 0.06, to}, seat, {0, 0.95});
            const Range along{from, to};
            item.pieces.add_solid(lie_along_e ? along : seat, lie_along_e ? seat : along, item.up({0, 0.9}));
        }
    }
}

void picture(const Item& item)
{
    const std::string file = item.record.text("tex");
    if (file.empty() || !item.pieces.is_seen)
        return;
    const Range e = item.e(), n = item.n(), up = Range::of(item.record["y"], {1, 2});
    const Vector2 front = Item::way(item.record.text("front", "n-"));
    const HousePlan& plan = item.pieces.plan;
    const float wide = float(std::max(e.length(), n.length())), high = float(up.length());
    const Vector3 z = plan.direction(front.x, front.y);
    const Vector3 middle = plan.point(e.middle(), n.middle(), item.floor + up.middle()) + z * 0.02f;
    Surface sheet;
    const Vector3 right = cross(UP, z) * (wide / 2), top = UP * (high / 2);
    sheet.add_quad(middle - right - top, middle - right + top, middle + right + top, middle + right - top);
    item.pieces.add(sheet, {}, item.pieces.materials.picture(file));
}

void ramp(const Item& item)
{
    const Range e = item.e().sorted(), n = item.n().sorted(), y = Range::of(item.record["y"], {0, 0.3});
    const std::string up = item.record.text("up", "n+");
    const HousePlan& plan = item.pieces.plan;
    const bool along_e = up.starts_with("e"), rises = up.ends_with("+");
    auto end = [&](bool high) {
        const Range run = along_e ? e : n;
        const double at = high == rises ? run.to : run.from, level = item.floor + (high ? y.to : y.from);
        return along_e ? plan.point(at, n.middle(), level) : plan.point(e.middle(), at, level);
    };
    const double wide = along_e ? plan.point(0, n.from).distance(plan.point(0, n.to))
                                : plan.point(e.from, 0).distance(plan.point(e.to, 0));
    item.pieces.add_ramp(end(false), end(true), wide);
}

// Pieces that stand before a wall

void wardrobe(const Item& item)
{
    place(item, Stand(item), {{half(width(item) / 2), {0, depth(item)}, {0, height(item)}, "white", SOLID}});
}

void wc(const Item& item)
{
    constexpr double BOWL_AT = 0.49;
    const Stand stand(item);
    place(item, stand,
        {
            {half(0.19), {0, 0.16}, {0.46, 0.86}, "white", SOLID}, {half(0.205), {0, 0.18}, {0.86, 0.885}, "frame"},
            {half(0.03), {0.06, 0.12}, {0.885, 0.90}, "metal"}, {half(0.1), {0.05, 0.47}, {0, 0.28}, "white"},
            {half(0.17), {0.10, BOWL_AT}, {0.26, 0.41}, "white"}, {half(0.18), {0.14, BOWL_AT}, {0.41, 0.435}, "frame"},
            {half(0.17), {0.165, 0.185}, {0.44, 0.80}, "frame"}, // the lid, up
        });
    item.pieces.add_cylinder(stand.at(0, BOWL_AT, 0.335), UP, 0.17, 0.15, "white");
    item.pieces.add_cylinder(stand.at(0, BOWL_AT, 0.4225), UP, 0.18, 0.025, "frame");
    item.pieces.add_cylinder(stand.at(0, BOWL_AT, 0.437), UP, 0.115, 0.006, "grey");
    item.pieces.add_turned_solid(stand.at(0, 0.33, 0.21), stand.ahead, {0.36f, 0.42f, 0.66f});
}

void sink(const Item& item)
{
    constexpr double RIM = 0.035, BACK = 0.11, W = 0.275, D = 0.45, BOTTOM = 0.81;
    const Stand stand(item);
    place(item, stand,
        {
            {half(W), {0, D}, {0.78, BOTTOM}, "white"},
            {half(W), {0, BACK}, {BOTTOM, 0.9}, "white"},
            {half(W), {D - RIM, D}, {BOTTOM, 0.9}, "white"},
            {{-W, -W + RIM}, {BACK, D - RIM}, {BOTTOM, 0.9}, "white"},
            {{W - RIM, W}, {BACK, D - RIM}, {BOTTOM, 0.9}, "white"},
            {half(W - RIM), {BACK, D - RIM}, {BOTTOM, BOTTOM + 0.004}, BOWL},
            {half(0.17), {0.04, 0.34}, {0.7, 0.78}, "white"},
            {half(0.095), {0, 0.15}, {0, 0.7}, "white", SOLID},
            {half(0.016), {0.04, 0.07}, {0.9, 1.036}, "metal"},
            {half(0.013), {0.04, 0.19}, {1.016, 1.038}, "metal"},
            {half(0.045), {0.045, 0.065}, {1.038, 1.05}, "metal"},
            {half(0.255), {0, 0.02}, {1.2, 1.85}, "mirror"},
        });
    item.pieces.add_cylinder(stand.at(0, 0.25, BOTTOM + 0.005), UP, 0.022, 0.006, "metal");
    item.pieces.add_turned_solid(stand.at(0, D / 2, 0.85), stand.ahead, {2 * W, 0.1f, D});
}

void fridge(const Item& item)
{
    const double w = width(item) / 2, d = depth(item);
    place(item, Stand(item),
        {
            {half(w), {0, d}, {0, height(item)}, "white", SOLID},
            {half(w - 0.03), {d, d + 0.02}, {1.2, 1.25}, "metal"},
        });
}

void kitchen_sink(const Item& item)
{
    place(item, Stand(item),
        {{half(0.3), {0.1, 0.5}, {0.9, 0.905}, "metal"}, {{-0.02, 0.05}, {0.05, 0.12}, {0.9, 1.15}, "metal"}});
}

void hob(const Item& item) { place(item, Stand(item), {{half(0.3), {0.05, 0.55}, {0.9, 0.905}, "black"}}); }

void chair(const Item& item)
{
    Parts parts = {{half(0.22), {0, 0.45}, {0.42, 0.47}, "grey", SOLID}, {half(0.22), {0, 0.05}, {0.47, 0.9}, "grey"}};
    for (double side : {-0.2, 0.17})
        for (double ahead : {0.02, 0.41})
            parts.push_back({{side, side + 0.03}, {ahead, ahead + 0.03}, {0, 0.42}, "metal"});
    place(item, Stand(item), parts);
}

void sofa(const Item& item)
{
    const double w = width(item) / 2, d = depth(item);
    place(item, Stand(item),
        {
            {half(w), {0, d}, {0, 0.42}, "grey", SOLID, 0.04f},
            {half(w), {0, 0.22}, {0.42, 0.85}, "grey", SOLID, 0.07f},
            {{-w, -w + 0.2}, {0, d}, {0.42, 0.62}, "grey", SOLID, 0.07f},
            {{w - 0.2, w}, {0, d}, {0.42, 0.62}, "grey", SOLID, 0.07f},
            {half(w - 0.5), {0.22, d}, {0.42, 0.5}, "cushion", THIN_AIR, 0.035f},
        });
}

void tv(const Item& item)
{
    const Range at = Range::of(item.record["at"]), look = Range::of(item.record["look"]);
    const Vector2 way{look.from - at.from, look.to - at.to};
    place(item, Stand(item, {at.from, at.to}, way),
        {
            {half(0.8), half(0.21), {0, 0.45}, "white", SOLID},
            {half(0.15), half(0.1), {0.45, 0.5}, "dark"},
            {half(0.03), half(0.02), {0.5, 0.7}, "dark"},
            {half(0.65), half(0.025), {0.675, 1.425}, "black", SOLID},
        });
}

void bed_of(const Item& item, double wide, bool is_double)
{
    const double w = wide / 2, d = depth(item, 2.05);
    const std::string color = item.record.text("color", "#4a6fa5");
    Parts parts = {
        {half(w), {0, d}, {0, 0.35}, "light_wood", SOLID},
        {half(w), {0, 0.06}, {0.35, 0.95}, "light_wood", SOLID},
        {half(w - 0.03), {0.06, d - 0.03}, {0.35, 0.55}, "bedding", THIN_AIR, 0.05f},
        {half(w - 0.02), {0.55, d - 0.02}, {0.55, 0.62}, color, THIN_AIR, 0.034f},
    };
    if (is_double) {
        parts.push_back({{-w + 0.1, -0.05}, {0.1, 0.5}, {0.55, 0.67}, "bedding", THIN_AIR, 0.055f});
        parts.push_back({{0.05, w - 0.1}, {0.1, 0.5}, {0.55, 0.67}, "bedding", THIN_AIR, 0.055f});
    } else {
        parts.push_back({half(w - 0.12), {0.1, 0.5}, {0.55, 0.67}, "bedding", THIN_AIR, 0.055f});
    }
    place(item, Stand(item), parts);
}
void bed(const Item& item) { bed_of(item, width(item), false); }
void double_bed(const Item& item) { bed_of(item, width(item, 1.8), true); }

void desk(const Item& item)
{
    const double w = width(item, 1.6) / 2, d = depth(item, 0.7);
    Parts parts = {
        {half(w), {0, d}, {0.72, 0.75}, "light_wood", SOLID},
        {half(0.32), {0.12, 0.15}, {0.87, 1.25}, "black"},
        {half(0.04), {0.08, 0.12}, {0.75, 0.89}, "dark"},
        {half(0.12), {0.05, 0.2}, {0.75, 0.765}, "dark"},
        {half(0.22), {0.38, 0.52}, {0.75, 0.77}, "dark"},
        {{w - 0.3, w - 0.08}, {0.1, 0.55}, {0, 0.45}, "dark", SOLID},
    };
    legs(parts, w, d, 0.03, 0.04, 0.72, "metal");
    place(item, Stand(item), parts);
}

void office_chair(const Item& item)
{
    const Stand stand(item);
    item.pieces.add_cylinder(stand.at(0, 0, 0.04), UP, 0.3, 0.05, "dark");
    item.pieces.add_cylinder(stand.at(0, 0, 0.25), UP, 0.03, 0.4, "metal");
    place(item, stand,
        {{half(0.24), half(0.24), {0.45, 0.52}, "dark", SOLID}, {half(0.22), {-0.28, -0.23}, {0.55, 1.05}, "dark"}});
}

void bathtub(const Item& item)
{
    constexpr double RIM = 0.07, BOTTOM = 0.16;
    const double w = width(item, 1.7) / 2, d = depth(item, 0.75);
    const Range side{0, 0.58};
    const Stand stand(item);
    place(item, stand,
        {
            {half(w), {0, RIM}, side, "white", SOLID},
            {half(w), {d - RIM, d}, side, "white", SOLID},
            {{-w, -w + RIM}, {RIM, d - RIM}, side, "white", SOLID},
            {{w - RIM, w}, {RIM, d - RIM}, side, "white", SOLID},
            {half(w - RIM), {RIM, d - RIM}, {0, BOTTOM}, BOWL},
            {{-w + 0.1, -w + 0.16}, {0.02, 0.06}, {0.58, 0.8}, "metal"},
            {{-w + 0.1, -w + 0.16}, {0.02, 0.2}, {0.77, 0.8}, "metal"},
        });
    item.pieces.add_cylinder(stand.at(-w + 0.25, d / 2, BOTTOM), UP, 0.03, 0.01, "metal");
    // Whoever steps in stands high enough to step out again.
    item.pieces.add_turned_solid(
        stand.at(0, d / 2, 0.25), stand.ahead, {float(2 * (w - RIM)), 0.5f, float(d - 2 * RIM)});
}

void washer(const Item& item)
{
    const bool is_dryer = item.record.flag("dryer");
    const Stand stand(item);
    place(item, stand,
        {{half(0.3), {0, 0.6}, {0, 0.85}, "white", SOLID}, {half(0.28), {0.6, 0.61}, {0.72, 0.82}, "grey"}});
    item.pieces.add_cylinder(stand.at(0, 0.61, 0.42), stand.ahead, 0.2, 0.02, is_dryer ? "grey" : "dark");
    item.pieces.add_cylinder(stand.at(0, 0.62, 0.42), stand.ahead, 0.15, 0.01, is_dryer ? "white" : "glass");
}

void boiler(const Item& item)
{
    const Stand stand(item);
    place(item, stand,
        {
            {half(0.35), {0, 0.7}, {0, 1.4}, "white", SOLID},
            {half(0.3), {0.7, 0.71}, {1.15, 1.35}, "dark"},
            {{0.18, 0.26}, {0.71, 0.72}, {1.24, 1.3}, "boiler_red"},
        });
    stand.add_riser(item, 0, 0.3, 1.4, 0.09, "metal");
    for (double side : {-0.2, 0.2})
        stand.add_riser(item, side, 0.1, 1.4, 0.018, "copper");
}

void water_tank(const Item& item)
{
    const Stand stand(item);
    item.pieces.add_cylinder(stand.at(0, 0, 0.85), UP, 0.32, 1.7, "white", SOLID);
    item.pieces.add_cylinder(stand.at(0, 0, 1.72), UP, 0.05, 0.04, "metal");
    stand.add_riser(item, 0, 0, 1.74, 0.02, "copper");
}

void pipes(const Item& item)
{
    constexpr struct {
        double lower, radius;
        const char* material;
    } RUNS[] = {{0, 0.025, "gas"}, {0.12, 0.02, "copper"}, {0.22, 0.015, "copper"}};
    const Range a = Range::of(item.record["from"]), b = Range::of(item.record["to"]);
    const Vector2 from{a.from, a.to}, to{b.from, b.to};
    if ((to - from).length() < 0.01)
        return;
    const double y = item.record.number("y", 2);
    const Stand start(item, from, to - from), end(item, to, to - from);
    const double length = start.origin.distance(end.origin);
    for (const auto& run : RUNS) {
        item.pieces.add_cylinder(start.at(0, length / 2, y - run.lower), start.ahead, run.radius, length, run.material);
        for (const Stand& stand : {start, end})
            stand.add_riser(item, 0, 0, y - run.lower, run.radius, run.material);
    }
    item.pieces.add_turned_box(start.at(0, 0.4, y - 0.45), start.ahead, {0.12f, 0.3f, 0.3f}, "gas", SOLID);
}

void workbench(const Item& item)
{
    const double w = width(item, 2) / 2, d = depth(item, 0.7);
    Parts parts = {
        {half(w), {0, d}, {0.85, 0.9}, "light_wood", SOLID},
        {half(w - 0.05), {0.05, d - 0.05}, {0.2, 0.23}, "light_wood"},
        {half(w), {0, 0.02}, {1, 1.8}, "pegboard"},
        {{-0.3, 0.1}, {0.2, 0.45}, {0.9, 0.95}, "boiler_red"},
    };
    legs(parts, w, d, 0.03, 0.06, 0.85, "dark", SOLID);
    for (int i = 0; i < 6; ++i) {
        const double x = -w + 0.25 + i * (2 * w - 0.5) / 5;
        parts.push_back({Range::around(x, 0.03), {0.02, 0.05}, {1.3 + 0.15 * (i % 2), 1.55 + 0.1 * (i % 2)}, "dark"});
    }
    place(item, Stand(item), parts);
}

void shelf(const Item& item)
{
    constexpr std::string_view COLORS[] = {"pegboard", "grey", "white", "boiler_red"};
    const double w = width(item) / 2, d = depth(item, 0.4), h = height(item, 1.8);
    Parts parts = {
        {{-w, -w + 0.03}, {0, d}, {0, h}, "light_wood", SOLID}, {{w - 0.03, w}, {0, d}, {0, h}, "light_wood", SOLID}};
    for (int k = 0; k < 5; ++k) {
        const double top = 0.05 + k * (h - 0.1) / 4;
        parts.push_back({half(w - 0.03), {0, d}, {top - 0.02, top}, "light_wood"});
        double start = -w + 0.1;
        for (int j = 0; k < 4 && start < w - 0.3; ++j) {
            const double wide = 0.18 + (7 * k + 3 * j) % 5 * 0.04, high = 0.15 + (3 * k + 5 * j) % 4 * 0.04;
            parts.push_back({{start, start + wide}, {0.05, d - 0.05}, {top, top + high}, COLORS[(k + j) % 4]});
            start += wide + 0.06;
        }
    }
    place(item, Stand(item), parts);
}

void model_plane(const Item& item)
{
    const Range at = Range::of(item.record["at"]);
    const Stand stand(item, {at.from, at.to}, Item::facing(item.record.number("rot")));
    const double y = item.record.number("y", 1);
    const std::string paint = item.record.text("color", "#c0392b");
    place(item, stand,
        {
            {half(0.06), {-0.6, 0.55}, {y, y + 0.12}, paint},
            {half(0.75), {0.05, 0.3}, {y + 0.1, y + 0.12}, "white"},
            {half(0.25), {-0.6, -0.45}, {y + 0.08, y + 0.1}, "white"},
            {half(0.01), {-0.6, -0.45}, {y + 0.1, y + 0.3}, paint},
            {half(0.02), {0.55, 0.57}, {y - 0.05, y + 0.17}, "dark"},
            {half(0.14), {0.56, 0.57}, {y + 0.05, y + 0.07}, "dark"},
        });
    if (item.record.flag("hang"))
        for (double side : {-0.6, 0.6})
            stand.add_riser(item, side, 0.17, y + 0.12, 0.004, "wire");
}

// In alphabetical order.
constexpr struct {
    std::string_view type;
    void (*build)(const Item&);
} KINDS[] = {
    {"bathtub", bathtub},
    {"bed", bed},
    {"bench", bench},
    {"boiler", boiler},
    {"box", box},
    {"cabinet", cabinet},
    {"chair", chair},
    {"counter", counter},
    {"desk", desk},
    {"double_bed", double_bed},
    {"fridge", fridge},
    {"hob", hob},
    {"kitchen_sink", kitchen_sink},
    {"model_plane", model_plane},
    {"office_chair", office_chair},
    {"pews", pews},
    {"picture", picture},
    {"pipes", pipes},
    {"ramp", ramp},
    {"shelf", shelf},
    {"sink", sink},
    {"sofa", sofa},
    {"table", table},
    {"tv", tv},
    {"wardrobe", wardrobe},
    {"washer", washer},
    {"water_tank", water_tank},
    {"wc", wc},
    {"workbench", workbench},
};

} // namespace

void HouseFurniture::build(const Record& record, HousePieces& pieces, double floor, double ceiling)
{
    const std::string type = record.text("type");
    const FurnitureItem item{record, pieces, floor, ceiling};
    for (const auto& kind : KINDS)
        if (kind.type == type)
            return kind.build(item);
    if (!ShopFurniture::build(item))
        warn("Haus-Vorlage: unbekanntes Moebel %s.", type);
}
