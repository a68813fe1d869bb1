#include "game/maps/houses/shop_furniture.h"

#include "base/color_text.h"
#include "base/hash.h"
#include "base/random.h"
#include "files/json.h"
#include "game/core/environment/street_lamps.h"
#include "game/maps/houses/furniture_item.h"
#include "math/placing.h"
#include "models/shapes.h"
#include "render/label3d.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr auto SOLID = HousePieces::SOLID;
constexpr auto THIN_AIR = HousePieces::THIN_AIR;
constexpr int GOODS = 10;         // kinds on shelves
constexpr float ROUGHNESS = 0.7f; // of shelves, and of what lies there
constexpr Color FRUIT[] = {{0.8, 0.14, 0.12}, {0.95, 0.55, 0.12}, {0.45, 0.72, 0.22}, {0.96, 0.84, 0.2},
    {0.3, 0.6, 0.25}, {0.85, 0.25, 0.15}, {0.9, 0.5, 0.1}, {0.55, 0.78, 0.35}};

// waren.jpg: a strip for each of the GOODS, then cups, then a heap of fruit; packets fill 960 of 1024 pixels, 1.5
// metres. art/pictures/goods.py draws it.
constexpr int PACKETS[] = {16, 12, 15, 12, 10, 6, 8, 12, 12, 15, 12}, CUPS = 10;
constexpr float STRIP = 128.0f / 1664, FILLED = 960.0f / 1024, HEAP_FROM = 11 * STRIP;

// Whole packets on the side that is seen (+z), their plain colour on the others.
void show_packets(Surface& box, int kind, double length)
{
    const float top = float(kind) * STRIP, high = kind == CUPS ? STRIP / 2 : STRIP; // cups don't stand on each other
    const float middle = top + STRIP / 2, plain = 1008.0f / 1024;
    const float packet = FILLED / float(PACKETS[kind]);
    const float to = packet * float(std::max(std::lround(length / 1.5 * PACKETS[kind]), 1L));
    box.texture_places.assign(box.places.size(), {plain, middle});
    const TexturePlace front[] = {{0, top + high}, {0, top}, {to, top}, {to, top + high}};
    std::copy(std::begin(front), std::end(front), box.texture_places.begin());
}

void show_heap(Surface& box, float from)
{
    constexpr float WIDE = 0.23f, HIGH = 0.15f; // of the picture: 40 centimetres
    for (std::size_t i = 0; i < box.texture_places.size(); ++i) {
        const bool is_side = i < 16;
        TexturePlace& place = box.texture_places[i];
        place = {from + place.u * WIDE, HEAP_FROM + place.v * (is_side ? HIGH / 3 : HIGH)};
    }
}

Random goods_of(const FurnitureItem& item) { return Random(text_hash(to_json(item.record))); }

// A rectangle on the plan that may lie either way round: along it, and across.
struct Row {
    const FurnitureItem& item;
    bool runs_along_e;
    Range span, across;

    Row(const FurnitureItem& item, bool runs_along_e)
        : item(item)
        , runs_along_e(runs_along_e)
        , span((runs_along_e ? item.e() : item.n()).sorted())
        , across((runs_along_e ? item.n() : item.e()).sorted())
    {
    }
    void add(Range along, Range deep, Range high, Color color) const
    {
        item.pieces.add_box(runs_along_e ? along : deep, runs_along_e ? deep : along, item.up(high),
            item.pieces.materials.plain(color, {ROUGHNESS}));
    }
    // Something with a picture, seen from the low or from the high side of the row.
    void add_goods(Range along, Range deep, Range high, bool to_high, Color tint, const auto& show) const
    {
        const HousePlan& plan = item.pieces.plan;
        auto point = [&](double a, double d) { return runs_along_e ? plan.point(a, d) : plan.point(d, a); };
        const double way = to_high ? 1 : -1;
        const Vector3 out = runs_along_e ? plan.direction(0, way) : plan.direction(way, 0);
        Surface box = make_box({point(along.from, 0).distance(point(along.to, 0)), float(high.length()),
            point(0, deep.from).distance(point(0, deep.to))});
        show(box);
        StaticBatch::Look look = item.pieces.materials.picture("shop/waren.jpg", ROUGHNESS);
        look.tint = tint;
        const Vector3 middle = point(along.middle(), deep.middle()) + UP * float(item.floor + high.middle());
        item.pieces.add(std::move(box), Transform::from_axes(cross(UP, out), UP, out, middle), look);
    }
    void add(Range along, Range deep, Range high, std::string_view material, HousePieces::Body body = THIN_AIR) const
    {
        item.box(runs_along_e ? along : deep, runs_along_e ? deep : along, high, material, body);
    }
    void block(double height) const { item.pieces.add_solid(item.e(), item.n(), item.up({0, height})); }
};

void shop_shelf(const FurnitureItem& item)
{
    constexpr double LEVELS[] = {0.12, 0.52, 0.92, 1.32, 1.72}, TOP = 2.05;
    constexpr Color METAL{0.27, 0.28, 0.31}, BACK{0.9, 0.9, 0.88}, BOARD{0.8, 0.81, 0.83};
    const Row row(item, item.e().length() >= item.n().length());
    const std::string face = item.record.text("face", "both"), across = row.runs_along_e ? "n" : "e";
    const bool has_low = face != across + "+", has_high = face != across + "-"; // its ends carry nothing
    const double thick = row.across.length();
    const double deep = std::max(has_low && has_high ? thick / 2 - 0.05 : thick - 0.08, 0.1);
    row.add(row.span, row.across, {0, LEVELS[0]}, METAL);
    row.add(row.span, Range::around(row.across.middle(), 0.025), {LEVELS[0], TOP}, BACK);
    row.add(row.span, row.across, {TOP, TOP + 0.04}, METAL);
    for (double end : {row.span.from, row.span.to - 0.025}) // nobody looks at the goods from the side
        row.add({end, end + 0.025}, row.across, {LEVELS[0], TOP}, BOARD);
    row.block(TOP + 0.04);
    if (!item.pieces.is_seen)
        return;
    Random random = goods_of(item);
    for (double level : LEVELS) {
        row.add(row.span, row.across, {level, level + 0.03}, BOARD);
        for (bool is_high : {false, true}) {
            if (!(is_high ? has_high : has_low))
                continue;
            const Range place = is_high ? Range{row.across.to - 0.03 - deep, row.across.to - 0.03}
                                        : Range{row.across.from + 0.03, row.across.from + 0.03 + deep};
            for (double at = row.span.from + 0.04; at < row.span.to - 0.12;) {
                const double length = std::min(random.real(0.22, 0.55), row.span.to - 0.04 - at);
                if (random.share() > 0.12 && length > 0.1) {
                    const double high = random.real(0.2, 0.34);
                    const int kind = int(random.bits() % GOODS);
                    row.add_goods({at, at + length}, place, {level + 0.03, level + 0.03 + high}, is_high, WHITE,
                        [&](Surface& box) { show_packets(box, kind, length); });
                }
                at += length + 0.025;
            }
        }
    }
}

void fridge_case(const FurnitureItem& item)
{
    const std::string front = item.record.text("front", "n-");
    const Row row(item, !front.starts_with("e"));
    const bool is_low = front.ends_with("-");
    const double deep = row.across.length();
    const Range box = is_low ? Range{row.across.from, row.across.from + 0.6 * deep}
                             : Range{row.across.to - 0.6 * deep, row.across.to};
    const Range back = is_low ? Range{box.to, row.across.to} : Range{row.across.from, box.from};
    row.add(row.span, box, {0, 0.95}, "fridge", SOLID);
    row.add(row.span, back, {0, 0.98}, "dark", SOLID);
    const Range hood{box.from + 0.02, box.to - 0.02};
    row.add(row.span, hood, {1.23, 1.5}, "glass");
    row.add(row.span, hood, {1.5, 1.53}, "white");
    row.block(1.53);
    if (!item.pieces.is_seen)
        return;
    const Color tint = paint_of(item.record.text("color", "#e6c34a"), {0.9, 0.76, 0.3});
    Random random = goods_of(item);
    for (double at = row.span.from + 0.1; at < row.span.to - 0.2;) {
        const double length = std::min(random.real(0.25, 0.5), row.span.to - 0.1 - at), high = random.real(0.1, 0.22);
        row.add_goods({at, at + length}, {box.from + 0.08, box.to - 0.08}, {0.95, 0.95 + high}, !is_low,
            tint.lightened(random.real(-0.2, 0.25)), [&](Surface& goods) { show_packets(goods, CUPS, length); });
        at += length + 0.04;
    }
}

void checkout(const FurnitureItem& item)
{
    const double e = item.e().low(), a = item.n().low(), b = item.n().high();
    const bool has_belt_right = item.record.text("belt", "e+") == "e+";
    const Range desk = has_belt_right ? Range{e + 1, e + 1.8} : Range{e + 0.8, e + 1.6};
    const Range belt = has_belt_right ? Range{e + 1.8, e + 2.6} : Range{e, e + 0.8};
    const double screen = has_belt_right ? desk.from + 0.12 : desk.to - 0.12;
    item.box(desk, {a, b}, {0, 0.9}, "white", SOLID);
    item.box(desk, {a, b}, {0.9, 0.93}, "dark", THIN_AIR);
    item.box(belt, {a + 0.2, b - 1}, {0, 0.78}, "grey", SOLID);
    item.box({belt.from + 0.05, belt.to - 0.05}, {a + 0.25, b - 1.05}, {0.78, 0.81}, "belt", THIN_AIR);
    item.box({desk.from + 0.1, desk.to - 0.1}, {b - 0.75, b - 0.35}, {0.93, 1.15}, "register", THIN_AIR);
    item.box(Range::around(screen, 0.02), {b - 0.72, b - 0.38}, {1.15, 1.4}, "screen", THIN_AIR);
    item.box(belt, {a, a + 0.2}, {0.78, 0.82}, "chrome", THIN_AIR);
}

void barrier(const FurnitureItem& item)
{
    const Range a = Range::of(item.record["from"]), b = Range::of(item.record["to"]);
    const Vector2 from{a.from, a.to}, to{b.from, b.to};
    if ((to - from).length() < 0.1)
        return;
    const FurnitureStand stand(item, from, to - from), end(item, to, to - from);
    const double length = stand.origin.distance(end.origin);
    const int posts = int(std::ceil((to - from).length() / 1.5)) + 1;
    for (int i = 0; i < posts; ++i)
        item.pieces.add_cylinder(stand.at(0, length * i / (posts - 1), 0.5), UP, 0.025, 1, "chrome");
    for (double up : {0.62, 0.95})
        item.pieces.add_cylinder(stand.at(0, length / 2, up), stand.ahead, 0.012, length, "chrome");
    item.pieces.add_solid(Range{a.from, b.from}.grown(0.04), Range{a.to, b.to}.grown(0.04), item.up({0, 1}));
}

void cart(const FurnitureItem& item)
{
    const FurnitureStand stand(item, item.at(), FurnitureItem::facing(item.record.number("facing")));
    auto around
        = [](double side, double ahead, double up, double wide, double high, double deep, std::string_view material) {
              return FurnitureStand::Part{
                  Range::around(side, wide / 2), Range::around(ahead, deep / 2), Range::around(up, high / 2), material};
          };
    FurnitureStand::Parts parts = {
        around(0, 0, 0.14, 0.5, 0.03, 0.78, "chrome"),
        around(0, 0, 0.3, 0.52, 0.03, 0.8, "chrome"),
        around(0, -0.4, 0.46, 0.52, 0.28, 0.02, "chrome"),
        around(0, 0.4, 0.42, 0.52, 0.2, 0.02, "chrome"),
        around(0, -0.44, 0.95, 0.54, 0.03, 0.03, "cart_red"),
    };
    for (double side : {-1.0, 1.0}) {
        parts.push_back(around(side * 0.26, 0, 0.46, 0.02, 0.28, 0.8, "chrome"));
        parts.push_back(around(side * 0.26, -0.42, 0.62, 0.03, 0.66, 0.03, "cart_red"));
        for (double ahead : {-0.32, 0.32})
            parts.push_back(around(side * 0.2, ahead, 0.06, 0.04, 0.1, 0.1, "black"));
    }
    stand.place(item.pieces, parts);
    item.pieces.add_turned_solid(stand.at(0, 0, 0.45), stand.ahead, {0.56f, 0.9f, 0.84f});
}

void produce(const FurnitureItem& item)
{
    const Row row(item, true);
    row.block(0.95);
    row.add(row.span, row.across, {0, 0.6}, Color{0.55, 0.42, 0.28});
    if (!item.pieces.is_seen)
        return;
    Random random = goods_of(item);
    const int columns = std::max(int(row.span.length() / 0.55), 1), rows = std::max(int(row.across.length() / 0.55), 1);
    auto cell = [](Range whole, int number, int count) {
        const double size = whole.length() / count;
        return Range{whole.from + size * number + 0.03, whole.from + size * (number + 1) - 0.03};
    };
    for (int i = 0; i < columns; ++i)
        for (int k = 0; k < rows; ++k) {
            const Range e = cell(row.span, i, columns), n = cell(row.across, k, rows);
            row.add(e, n, {0.6, 0.72}, Color{0.62, 0.48, 0.32});
            const Color color = FRUIT[random.bits() % 8];
            row.add_goods(e.grown(-0.03), n.grown(-0.03), {0.72, 0.72 + random.real(0.1, 0.2)}, false, color,
                [&](Surface& fruit) { show_heap(fruit, 0.19f * float((i + 3 * k) % 4)); });
        }
}

void sign3d(const FurnitureItem& item)
{
    const double y = item.record.number("y", 3.2), w = item.record.number("w", 3), h = item.record.number("h", 0.5);
    const FurnitureStand stand(item);
    item.pieces.add(make_box({float(w), float(h), 0.05f}), upright_facing(stand.ahead, stand.at(0, 0, y)),
        item.pieces.materials.plain(paint_of(item.record.text("board", "#2b5d8a"), WHITE), {0.6f}));
    if (item.record.flag("hang", true))
        for (double side : {-0.42, 0.42})
            stand.add_riser(item, side * w, 0, y + h / 2, 0.012, "chrome");
    if (!item.pieces.is_seen)
        return;
    const bool glows = item.record.flag("glow");
    Label3D& label = item.pieces.house.add<Label3D>("Schild", item.record.text("text"));
    label.position = stand.at(0, 0.032, y);
    label.rotation.y = yaw_of(-stand.ahead);
    label.size = 64;
    label.metres_per_pixel = float(h * 0.62 / 64);
    label.color = paint_of(item.record.text("color", "#ffffff"), WHITE);
    label.facing = Label3D::FIXED;
    label.is_two_sided = true;
    label.is_lit = !glows;
    label.to = 60;
    label.fade = 10;
    if (!glows)
        return;
    StreetLampLight& light = item.pieces.house.add<StreetLampLight>("Schildlicht", 1.4);
    light.position = stand.at(0, 1.2, y);
    light.color = {1.0, 0.95, 0.85};
    light.range = float(std::max(w * 1.6, 6.0));
}

void model(const FurnitureItem& item)
{
    const FurnitureStand stand(item, item.at(), FurnitureItem::facing(item.record.number("rot")));
    const float size = float(item.record.number("size", 1));
    const Vector3 back = -stand.ahead; // models look along their -z
    item.pieces.add_model(item.record.text("model"),
        Transform::from_axes(cross(UP, back) * size, UP * size, back * size, stand.at(0, 0, item.record.number("y"))),
        item.record.flag("solid") ? SOLID : THIN_AIR);
}

constexpr struct {
    std::string_view type;
    void (*build)(const FurnitureItem&);
} KINDS[] = {{"barrier", barrier}, {"cart", cart}, {"checkout", checkout}, {"fridge_case", fridge_case},
    {"model", model}, {"produce", produce}, {"shop_shelf", shop_shelf}, {"sign3d", sign3d}};

} // namespace

bool ShopFurniture::build(const FurnitureItem& item)
{
    const std::string type = item.record.text("type");
    for (const auto& kind : KINDS)
        if (kind.type == type) {
            kind.build(item);
            return true;
        }
    return false;
}
