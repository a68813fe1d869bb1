#include "game/looks/clothing/headwear.h"

#include "game/looks/clothing/head_profile.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

void keep_fine(Mesh& hat)
{
    constexpr float SEEN = 7; // metres; for most things of that size it would be under two
    for (Mesh::Far& far : hat.far_versions)
        far.from = std::max(far.from, SEEN);
}

static float step(double from, double to, float value) { return float(smooth_step(from, to, value)); }

// Adds bands round one head; all that is added follows the head.
class HeadBands {
public:
    HeadBands(const BodyMesh& body, Surface& to) : _body(body), _to(to), _center_z(HeadProfile::of(body).center_z) {}
    ~HeadBands()
    {
        _to.texture_places.clear();
        _to.influences = 4;
        _to.joints.resize(_to.places.size() * 4);
        _to.weights.resize(_to.joints.size());
        for (std::size_t i = 0; i < _to.joints.size(); i += 4) {
            _to.joints[i] = _body.bind("Head");
            _to.weights[i] = 1;
        }
    }
    void add(Color color, const Band& band)
    {
        add_band(_to, _center_z, band);
        _to.colors.resize(_to.places.size(), ByteColor(color));
    }

private:
    const BodyMesh& _body;
    Surface& _to;
    float _center_z;
};

Goggles make_goggles(const BodyMesh& body, const std::vector<Vector3>& hair)
{
    constexpr float WRAP = 1.53f, NOSE = 0.25f; // half angles: of the lens, and over the nose without a lower frame
    constexpr Color FRAME{0.03, 0.03, 0.035, 0.6}, FOAM{0.09, 0.09, 0.1, 0.95}, STRAP{0.07, 0.07, 0.075, 0.95};
    const HeadProfile& profile = HeadProfile::of(body);
    const float eyes = body.eye_height, top = eyes + 0.034f;
    AngleBins head = profile.face;
    for (Vector3 p : hair)
        if (std::fabs(p.y - eyes) < 0.028f && p.z < profile.center_z)
            head.widen(p, profile.center_z);
    const AngleBins lens_bins = profile.lens_skin.smoothed(0.01f), head_bins = head.smoothed(0);
    const AngleBins skin = profile.face.smoothed(0); // foam bends; each measured bump would be a tooth

    auto lens = [&](float a) { return lens_bins.at(a); };
    auto inside_lens = [&](float a) { return lens_bins.at(a) - 0.0015f; };
    auto outside_lens = [&](float a) { return lens_bins.at(a) + 0.0015f; };
    auto frame = [&](float a) { return lens_bins.at(a) + 0.006f; };
    auto behind_lens = [&](float a) { return lens_bins.at(a) - 0.005f; }; // after thinning out they would cross
    auto foam = [&](float a) { return std::min(skin.at(a) + 0.003f, lens(a) - 0.009f); };
    auto bottom = [&](float a) { return eyes - 0.032f + 0.022f * (1 - step(0, 0.26, std::fabs(a))); };
    auto under = [&](float a) { return bottom(a) - 0.01f; };
    auto at_top = [&](float) { return top; };
    auto over = [&](float) { return top + 0.013f; };

    Goggles goggles;
    HeadBands(body, goggles.glass).add(WHITE, {-WRAP, WRAP, 40, inside_lens, outside_lens, bottom, at_top});
    HeadBands solid(body, goggles.solid);
    solid.add(FRAME, {-WRAP, WRAP, 40, inside_lens, frame, at_top, over});
    solid.add(FOAM, {-WRAP, WRAP, 40, foam, behind_lens, [&](float) { return top - 0.01f; }, over});
    for (float side : {-1.f, 1.f}) {
        solid.add(FRAME, {side * NOSE, side * WRAP, 28, inside_lens, frame, under, bottom});
        solid.add(FRAME, {side * (WRAP - 0.1f), side * WRAP, 3, inside_lens, frame, under, over});
        solid.add(FOAM,
            {side * NOSE, side * WRAP, 28, foam, behind_lens, under, [&](float a) { return bottom(a) + 0.006f; }});
        solid.add(FOAM, {side * (WRAP - 0.1f), side * WRAP, 3, foam, behind_lens, under, over});
    }
    // The strap runs round the back and becomes a pad there. Below long hair only the pad would come through.
    auto pad = [](float a) { return 1 - step(0.35, 0.6, std::fabs(std::fabs(a) - float(PI))); };
    auto half = [&](float a) { return 0.02f + 0.006f * pad(a); };
    solid.add(STRAP,
        {WRAP, float(TAU) - WRAP, 60, [&](float a) { return head_bins.at(a) + 0.002f; },
            [&](float a) { return head_bins.at(a) + 0.006f + 0.012f * pad(a); },
            [&](float a) { return eyes - half(a); }, [&](float a) { return eyes + half(a); }});
    return goggles;
}

Goggles make_work_glasses(const BodyMesh& body)
{
    constexpr float WRAP = 1.3f, TIP = 1.7f, END = 1.98f; // half angles: of the lens, where the temple bends, and ends
    constexpr Color FRAME{0.05, 0.05, 0.06, 0.5}, TEMPLE{0.38, 0.4, 0.43, 0.55}, TEMPLE_TIP{0.04, 0.04, 0.05, 0.85};
    const HeadProfile& profile = HeadProfile::of(body);
    const AngleBins lens = profile.work_skin.smoothed(0.01f), head = profile.face.smoothed(0);
    const float eyes = body.eye_height, top = eyes + 0.02f;
    auto bottom = [&](float a) { return eyes - 0.028f + 0.012f * (1 - step(0, 0.2, std::fabs(a))); };

    Goggles glasses;
    HeadBands(body, glasses.glass)
        .add(WHITE,
            {-WRAP, WRAP, 40, [&](float a) { return lens.at(a) - 0.0012f; },
                [&](float a) { return lens.at(a) + 0.0012f; }, bottom, [&](float) { return top; }});
    HeadBands solid(body, glasses.solid);
    solid.add(FRAME,
        {-WRAP, WRAP, 40, [&](float a) { return lens.at(a) - 0.0015f; }, [&](float a) { return lens.at(a) + 0.0035f; },
            [&](float) { return top - 0.004f; },
            [&](float a) { return top + 0.004f + 0.004f * (1 - step(0, 0.9, std::fabs(a))); }});
    auto inner = [&](float a) { return head.at(a) + 0.0015f; };
    auto outer = [&](float a) { return head.at(a) + 0.0055f; };
    auto low = [&](float a) {
        const float side = std::fabs(a);
        return eyes + 0.007f - 0.004f * step(WRAP, TIP, side) - 0.026f * step(TIP, END, side);
    };
    auto high = [&](float a) { return low(a) + 0.009f; };
    for (float side : {-1.f, 1.f}) {
        solid.add(TEMPLE, {side * (WRAP - 0.04f), side * TIP, 12, inner, outer, low, high});
        solid.add(TEMPLE_TIP, {side * TIP, side * END, 6, inner, outer, low, high});
        solid.add(FRAME.alpha(0.8), // pads on the nose
            {side * 0.07f, side * 0.14f, 3, [&](float a) { return profile.face.at(a) + 0.001f; },
                [&](float a) { return std::max(profile.face.at(a) + 0.004f, lens.at(a) - 0.001f); },
                [&](float) { return eyes - 0.018f; }, [&](float) { return eyes - 0.004f; }});
    }
    return glasses;
}

namespace {

// The outline of head and hair above each height, a centimetre apart.
class HeadLevels {
public:
    HeadLevels(const BodyMesh& body, const std::vector<Vector3>& hair, float floor, float center_z, float margin)
        : _floor(floor)
        , _margin(margin)
    {
        std::vector<Vector3> points;
        for (const Vector3& p : body.surface.places)
            if (p.y >= floor && std::fabs(p.x) < 0.16f && std::fabs(p.z - center_z) < 0.2f)
                points.push_back(p);
        for (const Vector3& p : hair)
            if (p.y >= floor)
                points.push_back(p);
        _peak = floor;
        for (const Vector3& p : points)
            _peak = std::max(_peak, p.y);
        _levels.resize(std::max(static_cast<std::size_t>((_peak - floor) / STEP), std::size_t(1)));
        for (const Vector3& p : points)
            for (std::size_t level = 0; level < _levels.size() && floor + float(level) * STEP <= p.y; ++level)
                _levels[level].widen(p, center_z);
        for (AngleBins& level : _levels) {
            level.fill();
            level = level.smoothed(margin);
        }
    }
    float apex() const { return _peak + _margin; }
    float radius(float angle, float height) const
    {
        const float place = clamp((height - _floor) / STEP, 0.f, float(_levels.size() - 1));
        const std::size_t below = static_cast<std::size_t>(place), above = std::min(below + 1, _levels.size() - 1);
        const float radius = float(mix(_levels[below].at(angle), _levels[above].at(angle), place - float(below)));
        const float last = _floor + float(_levels.size() - 1) * STEP; // from there on it is round
        return height <= last ? radius : radius * std::sqrt(std::max((apex() - height) / (apex() - last), 0.f));
    }

private:
    static constexpr float STEP = 0.01f;
    float _floor, _margin, _peak;
    std::vector<AngleBins> _levels;
};

} // namespace

static constexpr float EDGE_FRONT = 0.04f, EDGE_DROP = 0.05f; // of a cap, over the eyes; how much lower at the back

void press_hair(const BodyMesh& body, std::vector<Vector3>& hair)
{
    constexpr float BLEND = 0.06f; // from pressed to hanging
    const float floor = body.eye_height + EDGE_FRONT - EDGE_DROP - BLEND, center_z = HeadProfile::of(body).center_z;
    const HeadLevels head(body, {}, floor, center_z, 0.007f); // more than coarser triangles may lie below the skin
    auto is_outside = [&](Vector3 p) {
        const float z = p.z - center_z;
        return p.y > head.apex() || std::hypot(p.x, z) > head.radius(std::atan2(p.x, z), p.y);
    };
    for (Vector3& p : hair) {
        if (p.y < floor || !is_outside(p))
            continue;
        const Vector3 middle{0, std::min(p.y, body.eye_height + 0.05f), center_z};
        float inside = 0.3f, outside = 1;
        for (int pass = 0; pass < 8; ++pass) {
            const float half = (inside + outside) / 2;
            (is_outside(mix(middle, p, half)) ? outside : inside) = half;
        }
        p = mix(p, mix(middle, p, inside), step(floor, floor + BLEND, p.y));
    }
}

// Six panels with seams between them, upright at the forehead and round at the back.
Surface make_basecap(const BodyMesh& body, const std::vector<Vector3>& hair, bool has_goggles, bool is_far)
{
    constexpr int PANELS = 6, ROWS = 8, SEGMENTS = 14, RINGS = 3;
    // Of a panel: its seams are narrow, and not seen from afar.
    const std::vector<float> columns
        = is_far ? std::vector<float>{0, 0.5f} : std::vector<float>{0, 0.025f, 0.25f, 0.5f, 0.75f, 0.975f};
    constexpr float BRIM = 1.15f, BRIM_LENGTH = 0.07f, BRIM_DROP = 0.018f, BRIM_THICKNESS = 0.004f;
    constexpr Color SEAM = WHITE.darkened(0.4);
    const float eyes = body.eye_height, center_z = HeadProfile::of(body).center_z;
    const HeadLevels head(body, hair, eyes + EDGE_FRONT - EDGE_DROP - 0.02f, center_z, 0.007f);
    const float apex = head.apex();
    const float front = EDGE_FRONT + (has_goggles ? 0.02f : 0);
    auto edge
        = [&](float angle) { return eyes + front - (EDGE_DROP + front - EDGE_FRONT) * (1 - std::cos(angle)) / 2; };
    auto place = [center_z](float angle, float radius, float height) {
        return Vector3{std::sin(angle) * radius, height, center_z + std::cos(angle) * radius};
    };

    Surface cap;
    struct Corner {
        Vector3 place;
        Color color;
    };
    auto quad = [&cap](Corner a, Corner b, Corner c, Corner d, Vector3 outward) {
        if (dot(face_normal(a.place, b.place, c.place) + face_normal(a.place, c.place, d.place), outward) < 0)
            std::swap(b, d);
        for (const auto& [p, q] : {std::pair{b, c}, std::pair{c, d}})
            if (cross(p.place - a.place, q.place - a.place).length() > 1e-9f) { // at the apex all columns meet
                cap.add_triangle(a.place, p.place, q.place);
                const std::size_t first = cap.colors.size() - 3;
                cap.colors[first] = a.color, cap.colors[first + 1] = p.color, cap.colors[first + 2] = q.color;
            }
    };
    const int around = PANELS * int(columns.size());
    auto dome = [&](int column, int row) -> Corner {
        column %= around;
        const int in_panel = column % int(columns.size());
        const bool is_seam = in_panel == 0 && !is_far;
        const float panels = float(column / int(columns.size())) + columns[std::size_t(in_panel)];
        const float angle = float(TAU) * panels / PANELS - float(PI);
        const float full = 2.15f + 0.65f * (1 + std::cos(angle)); // 2 would be round
        const float low = edge(angle), share = float(std::sin(PI / 2 * row / ROWS)),
                    height = float(mix(low, apex, share));
        const float crown = head.radius(angle, low) * std::pow(1 - std::pow(share, full), 1 / full);
        const float radius = std::max(head.radius(angle, height), crown) - (is_seam ? 0.0015f : 0);
        return {place(angle, row == ROWS ? 0 : radius, height), is_seam ? SEAM : WHITE};
    };
    for (int column = 0; column < around; ++column)
        for (int row = 0; row < ROWS; ++row) {
            const Corner a = dome(column, row), c = dome(column + 1, row + 1);
            quad(a, dome(column + 1, row), c, dome(column, row + 1),
                (a.place + c.place) * 0.5f - Vector3{0, eyes, center_z});
        }
    auto brim = [&](int segment, int ring, bool is_top) -> Corner {
        const float aside = 2 * float(segment) / SEGMENTS - 1, angle = BRIM * aside, out = float(ring) / RINGS;
        const float length = BRIM_LENGTH * std::pow(std::max(std::cos(aside * float(PI / 2)), 0.f), 0.6f);
        return {place(angle, head.radius(angle, edge(angle) + 0.004f) - 0.004f + length * out,
                    edge(angle) + 0.006f - BRIM_DROP * std::pow(out, 1.6f) - (is_top ? 0 : BRIM_THICKNESS)),
            WHITE};
    };
    for (int i = 0; i < SEGMENTS; ++i) {
        for (int ring = 0; ring < RINGS; ++ring)
            for (bool is_top : {true, false})
                quad(brim(i, ring, is_top), brim(i + 1, ring, is_top), brim(i + 1, ring + 1, is_top),
                    brim(i, ring + 1, is_top), is_top ? UP : -UP);
        const Corner a = brim(i, RINGS, true);
        quad(a, brim(i + 1, RINGS, true), brim(i + 1, RINGS, false), brim(i, RINGS, false),
            a.place - Vector3{0, a.place.y, center_z});
    }
    cap.make_normals();
    HeadBands(body, cap).add(WHITE,
        {-float(PI), float(PI), 8, [](float) { return 0.f; }, [](float) { return 0.011f; },
            [&](float) { return apex - 0.006f; }, [&](float) { return apex + 0.003f; }}); // button
    return cap;
}
