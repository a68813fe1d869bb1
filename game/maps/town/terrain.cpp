#include "game/maps/town/terrain.h"

#include "base/value.h"
#include "game/core/map_object.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

constexpr double STEP = 0.5, LIFT = 0.004;
constexpr double LINE_STEP = 1, RING_STEP = 2, STEEP_END = 0.3, SURFACE_STEP = 4, NET_CELL = 4;
constexpr double MOST_SQUARES = 40000; // of a hill; a larger one gets a coarser grid

struct HeightPoint {
    Vector2 place;
    double height = 0;
};

struct Ridge {
    std::vector<HeightPoint> points;
    double reach = 6;
    bool is_steep = false; // at its ends
};

std::vector<HeightPoint> height_points(const Array& numbers)
{
    std::vector<HeightPoint> points;
    for (int i = 0; i + 2 < numbers.size(); i += 3)
        points.push_back({{numbers[i].number(), numbers[i + 1].number()}, numbers[i + 2].number()});
    return points;
}

double squared_distance(Vector2 a, Vector2 b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }
Vector2 direction(Vector2 from, Vector2 to)
{
    double length = (to - from).length();
    return length > 0 ? (to - from) / length : Vector2{};
}
int pieces(double length, double step) { return std::max(static_cast<int>(std::ceil(length / step)), 1); }

} // namespace

struct Terrain::Hill {
    Outline outline;
    Rect box;
    std::vector<HeightPoint> points;
    std::vector<Ridge> ridges;

    // With ridges: triangles between points of known height.
    std::vector<HeightPoint> net;
    std::vector<int> corners;
    ThingsBySquare<int> triangles{NET_CELL}; // number of their first corner

    double smooth_height(Vector2 point) const;
    double net_height(Vector2 point) const;
    double height(Vector2 point) const { return ridges.empty() ? smooth_height(point) : net_height(point); }
    void make_net();

    // Its parts
    struct Foot { // where the slope of a ridge ends
        Vector2 place;
        double reach;
    };
    void put(Vector2 place, double height);
    void put_foot(const Foot& foot);
    void lay(const Ridge& ridge, std::vector<Foot>& feet);
    void add_feet_at_ends(const Ridge& ridge, std::vector<Foot>& feet) const;
    void join_net();
    std::set<Square> taken;
};

// Weighted by the inverse squared distance to each point; the outline counts as a point of height 0.
double Terrain::Hill::smooth_height(Vector2 point) const
{
    if (points.empty())
        return 0;
    double edge = distance_to_outline(outline, point);
    double weights = 1 / std::max(edge * edge, 0.0001), sum = 0;
    for (const HeightPoint& known : points) {
        double weight = 1 / std::max(squared_distance(known.place, point), 0.0001);
        weights += weight;
        sum += weight * known.height;
    }
    return sum / weights;
}

// Points closer than 2 cm count as one, the first stays.
void Terrain::Hill::put(Vector2 place, double height)
{
    if (taken.insert({int(nearest(place.x * 50)), int(nearest(place.y * 50))}).second)
        net.push_back({place, height});
}

// None on another ridge's slope.
void Terrain::Hill::put_foot(const Foot& foot)
{
    if (!contains(outline, foot.place))
        return;
    for (const Ridge& ridge : ridges)
        for (std::size_t i = 0; i + 1 < ridge.points.size(); ++i) {
            Vector2 near = nearest_on_line(ridge.points[i].place, ridge.points[i + 1].place, foot.place);
            if ((near - foot.place).length() < 0.98 * foot.reach)
                return;
        }
    put(foot.place, smooth_height(foot.place));
}

void Terrain::Hill::lay(const Ridge& ridge, std::vector<Foot>& feet)
{
    for (std::size_t i = 0; i + 1 < ridge.points.size(); ++i) {
        const HeightPoint &a = ridge.points[i], &b = ridge.points[i + 1];
        Vector2 along = direction(a.place, b.place), side = {-along.y, along.x};
        int count = pieces((b.place - a.place).length(), LINE_STEP);
        for (int k = 0; k <= count; ++k) {
            double share = static_cast<double>(k) / count;
            Vector2 place = a.place + (b.place - a.place) * share;
            put(place, mix(a.height, b.height, share));
            feet.push_back({place + side * ridge.reach, ridge.reach});
            feet.push_back({place - side * ridge.reach, ridge.reach});
        }
    }
}

void Terrain::Hill::add_feet_at_ends(const Ridge& ridge, std::vector<Foot>& feet) const
{
    if (ridge.points.size() < 2)
        return;
    const HeightPoint* first = ridge.points.data();
    const HeightPoint* last = first + ridge.points.size() - 1;
    for (auto [tip, inner] : {std::pair{first, first + 1}, {last, last - 1}}) {
        Vector2 outward = direction(inner->place, tip->place), side = {-outward.y, outward.x};
        if (ridge.is_steep)
            for (double s = -ridge.reach; s <= ridge.reach; s += LINE_STEP)
                feet.push_back({tip->place + outward * STEEP_END + side * s, STEEP_END});
        else
            for (int turn = -75; turn <= 75; turn += 15) {
                double c = std::cos(radians(turn)), s = std::sin(radians(turn));
                feet.push_back({tip->place + (outward * c + side * s) * ridge.reach, ridge.reach});
            }
    }
}

// What is known for certain comes first: where two points meet, the first one counts.
void Terrain::Hill::make_net()
{
    std::vector<Foot> feet;
    for (const Ridge& ridge : ridges)
        lay(ridge, feet);
    for (const Ridge& ridge : ridges)
        add_feet_at_ends(ridge, feet);
    for (const HeightPoint& point : points)
        put(point.place, point.height);
    for (std::size_t i = 0; i < outline.size(); ++i) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        int count = pieces((b - a).length(), RING_STEP);
        for (int k = 0; k < count; ++k)
            put(a + (b - a) * (static_cast<double>(k) / count), 0);
    }
    for (const Foot& foot : feet)
        put_foot(foot);
    if (!points.empty()) {
        double reach = 0;
        for (const Ridge& ridge : ridges)
            reach = std::max(reach, ridge.reach);
        for (double z = box.y; z <= box.bottom(); z += SURFACE_STEP)
            for (double x = box.x; x <= box.right(); x += SURFACE_STEP)
                put_foot({{x, z}, reach});
    }
    join_net();
}

void Terrain::Hill::join_net()
{
    std::vector<Vector2> places;
    for (const HeightPoint& point : net)
        places.push_back(point.place);
    corners = delaunay(places);
    for (std::size_t t = 0; t + 2 < corners.size(); t += 3)
        triangles.add(
            bounds_of({places[corners[t]], places[corners[t + 1]], places[corners[t + 2]]}), static_cast<int>(t));
}

double Terrain::Hill::net_height(Vector2 point) const
{
    for (int t : triangles.at(point)) {
        const HeightPoint &a = net[corners[t]], &b = net[corners[t + 1]], &c = net[corners[t + 2]];
        Vector2 ac = a.place - c.place, bc = b.place - c.place, pc = point - c.place;
        double area = bc.y * ac.x - bc.x * ac.y;
        if (std::abs(area) < 0.000001)
            continue;
        double u = (bc.y * pc.x - bc.x * pc.y) / area, v = (ac.x * pc.y - ac.y * pc.x) / area, w = 1 - u - v;
        if (u >= -0.00001 && v >= -0.00001 && w >= -0.00001)
            return u * a.height + v * b.height + w * c.height;
    }
    return 0;
}

Terrain::Terrain() = default;
Terrain::~Terrain() = default;

void Terrain::set_objects(const std::vector<Record>& objects)
{
    _hills.clear();
    for (const Record& object : objects) {
        if (object.text("type") != "hill")
            continue;
        Hill hill{.outline = polygon_points(object)};
        if (hill.outline.size() < 3)
            continue;
        hill.box = bounds_of(hill.outline);
        hill.points = height_points(object.array("hpts"));
        for (const Record& line : object.array("hlines").records())
            hill.ridges.push_back(
                {height_points(line.array("pts")), line.number("breite", 6), line.text("ende") == "steil"});
        if (!hill.ridges.empty())
            hill.make_net();
        _hills.push_back(std::move(hill));
    }
}

double Terrain::height_at(Vector2 point) const
{
    double sum = 0;
    for (const Hill& hill : _hills)
        if (hill.box.grown(0.001).contains(point) && contains(hill.outline, point))
            sum += hill.height(point);
    return sum;
}

Vector3 Terrain::normal_at(Vector2 point) const
{
    constexpr double D = 0.25;
    double x = height_at({point.x + D, point.y}) - height_at({point.x - D, point.y});
    double z = height_at({point.x, point.y + D}) - height_at({point.x, point.y - D});
    return normalized({static_cast<float>(-x), 2 * D, static_cast<float>(-z)});
}

bool Terrain::touches(const Rect& rect) const
{
    for (const Hill& hill : _hills)
        if (hill.box.x <= rect.right() && rect.x <= hill.box.right() && hill.box.y <= rect.bottom()
            && rect.y <= hill.box.bottom())
            return true;
    return false;
}

std::vector<Surface> Terrain::build_meshes(const Rect& picture) const
{
    std::vector<Surface> meshes;
    for (const Hill& hill : _hills)
        meshes.push_back(_build(hill, picture));
    return meshes;
}

Surface Terrain::_build(const Hill& hill, const Rect& picture) const
{
    Surface mesh;
    std::unordered_map<std::uint64_t, int> known; // corners that squares share
    auto corner = [&](Vector2 point) {
        std::uint64_t key = std::uint64_t(std::uint32_t(int(nearest(point.x * 1000)))) << 32
            | std::uint32_t(int(nearest(point.y * 1000)));
        auto [place, is_new] = known.try_emplace(key, static_cast<int>(mesh.places.size()));
        if (is_new) {
            double y = GROUND_Y + LIFT + height_at(point);
            mesh.places.push_back(lifted(point, y));
            mesh.normals.push_back(normal_at(point));
            mesh.texture_places.push_back(
                {float((point.x - picture.x) / picture.width), float((point.y - picture.y) / picture.height)});
        }
        return place->second;
    };
    auto put = [&](const Outline& outline) {
        std::vector<int> corners;
        if (!triangulate(outline, corners))
            return;
        bool turns = signed_area(outline) < 0;
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            for (int k : {0, turns ? 2 : 1, turns ? 1 : 2})
                mesh.indices.push_back(static_cast<std::uint32_t>(corner(outline[corners[i + k]])));
    };

    double step = STEP;
    while (hill.box.width * hill.box.height / (step * step) > MOST_SQUARES)
        step *= 2;
    double left = std::floor(hill.box.x / step) * step, top = std::floor(hill.box.y / step) * step;
    for (double z = top; z < hill.box.bottom(); z += step)
        for (double x = left; x < hill.box.right(); x += step) {
            Rect square{x, z, step, step};
            Outline whole = {{x, z}, {x + step, z}, {x + step, z + step}, {x, z + step}};
            std::vector<Outline> parts;
            if (contains(hill.outline, square.centre()) && distance_to_outline(hill.outline, square.centre()) > step)
                parts.push_back(whole);
            else
                for (Piece& piece : common_part({whole}, {hill.outline}))
                    parts.push_back(std::move(piece.outline));
            for (const Outline& part : parts)
                put(part);
        }
    return mesh;
}

Terrain& terrain(const Node& node) { return node.tree().keep<Terrain>(); }
