#include "game/looks/clothing/head_profile.h"

#include "game/looks/clothing/body_mesh.h"
#include "math/polygon.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

float AngleBins::angle(int bin) { return float(-PI + (bin + 0.5) * TAU / COUNT); }

void AngleBins::widen(Vector3 point, float center_z)
{
    const double z = point.z - center_z, angle = std::atan2(point.x, z);
    float& radius = _radii[static_cast<int>(std::floor((angle + PI) / TAU * COUNT)) % COUNT];
    radius = std::max(radius, static_cast<float>(std::hypot(point.x, z)));
}

void AngleBins::fill()
{
    for (bool changes = true; changes;) {
        changes = false;
        for (int i = 0; i < COUNT; ++i) {
            const float beside = std::max(_radii[(i + COUNT - 1) % COUNT], _radii[(i + 1) % COUNT]);
            if (_radii[i] >= 0 || beside < 0)
                continue;
            _radii[i] = beside;
            changes = true;
        }
    }
    const std::array<float, COUNT> before = _radii;
    for (int i = 0; i < COUNT; ++i)
        _radii[i] = std::max({before[(i + COUNT - 1) % COUNT], before[i], before[(i + 1) % COUNT]});
}

float AngleBins::at(float angle) const
{
    const double place = (angle + PI) / TAU * COUNT - 0.5, below = std::floor(place);
    const int bin = ((static_cast<int>(below) % COUNT) + COUNT) % COUNT;
    return float(mix(_radii[bin], _radii[(bin + 1) % COUNT], place - below));
}

static double across(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

static double distance_to(const Outline& hull, Vector2 direction)
{
    double farthest = 0;
    for (std::size_t i = 0; i < hull.size(); ++i) {
        const Vector2 p = hull[i], edge = hull[(i + 1) % hull.size()] - p;
        const double slant = across(direction, edge);
        if (std::fabs(slant) < 1e-9)
            continue;
        const double there = across(p, edge) / slant, along = across(p, direction) / slant;
        if (there > farthest && along > -1e-6 && along < 1 + 1e-6)
            farthest = there;
    }
    return farthest;
}

AngleBins AngleBins::smoothed(float margin) const
{
    std::vector<Vector2> outline;
    for (int i = 0; i < COUNT; ++i)
        outline.push_back(Vector2{std::sin(angle(i)), std::cos(angle(i))} * _radii[i]);
    const Outline hull = convex_hull(outline);
    AngleBins smooth;
    for (int i = 0; i < COUNT; ++i)
        smooth._radii[i] = float(distance_to(hull, {std::sin(angle(i)), std::cos(angle(i))}));
    for (int pass = 0; pass < 2; ++pass) {
        const std::array<float, COUNT> before = smooth._radii;
        for (int i = 0; i < COUNT; ++i) {
            float sum = 0;
            for (int beside = -2; beside <= 2; ++beside)
                sum += before[(i + beside + COUNT) % COUNT];
            smooth._radii[i] = sum / 5;
        }
    }
    for (int i = 0; i < COUNT; ++i)
        smooth._radii[i] = std::max(smooth._radii[i], _radii[i]) + margin;
    return smooth;
}

static HeadProfile measure(const BodyMesh& body)
{
    const float eyes = body.eye_height;
    std::vector<Vector3> band;
    for (const Vector3& p : body.surface.places)
        if (p.y >= eyes - 0.03f && p.y <= eyes + 0.04f && std::fabs(p.x) < 0.12f)
            band.push_back(p);
    HeadProfile profile;
    if (band.empty())
        return profile;
    const auto [back, front]
        = std::minmax_element(band.begin(), band.end(), [](Vector3 a, Vector3 b) { return a.z < b.z; });
    profile.center_z = (back->z + front->z) / 2;
    for (const Vector3& p : band) {
        profile.face.widen(p, profile.center_z);
        if (p.y >= eyes - 0.005f)
            profile.lens_skin.widen(p, profile.center_z);
        if (p.y >= eyes - 0.028f && p.y <= eyes + 0.02f)
            profile.work_skin.widen(p, profile.center_z);
    }
    for (AngleBins* bins : {&profile.face, &profile.lens_skin, &profile.work_skin})
        bins->fill();
    return profile;
}

const HeadProfile& HeadProfile::of(const BodyMesh& body)
{
    static const HeadProfile* profiles[2]; // as lasting as the bodies
    const HeadProfile*& profile = profiles[body.is_male];
    if (!profile)
        profile = new HeadProfile(measure(body));
    return *profile;
}

void add_band(Surface& to, float center_z, const Band& band)
{
    struct Ring {
        Vector3 out, corners[4]; // inside low, outside low, outside high, inside high
    };
    auto ring = [&](int number) {
        const float angle = band.from + (band.to - band.from) * float(number) / float(band.segments);
        const Vector3 out{std::sin(angle), 0, std::cos(angle)}, middle{0, 0, center_z};
        const float inner = band.inner(angle), outer = band.outer(angle);
        const Vector3 low{0, band.low(angle), 0}, high{0, band.high(angle), 0};
        return Ring{out,
            {middle + out * inner + low, middle + out * outer + low, middle + out * outer + high,
                middle + out * inner + high}};
    };
    // Two triangles whose front is on the side of the normals.
    auto face = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normal_ab, Vector3 normal_cd) {
        const std::uint32_t first = static_cast<std::uint32_t>(to.places.size());
        to.places.insert(to.places.end(), {a, b, c, d});
        to.normals.insert(to.normals.end(), {normal_ab, normal_ab, normal_cd, normal_cd});
        const bool is_turned = dot(face_normal(a, b, c) + face_normal(a, c, d), normal_ab + normal_cd) < 0;
        for (std::uint32_t k : {0, is_turned ? 2 : 1, is_turned ? 1 : 2, 0, is_turned ? 3 : 2, is_turned ? 2 : 3})
            to.indices.push_back(first + k);
    };
    Ring a = ring(0);
    const Vector3 start = normalized(cross(a.out, UP)) * (band.to > band.from ? 1.f : -1.f);
    face(a.corners[0], a.corners[1], a.corners[2], a.corners[3], start, start);
    for (int i = 1; i <= band.segments; ++i) {
        const Ring b = ring(i);
        face(a.corners[1], a.corners[2], b.corners[2], b.corners[1], a.out, b.out);
        face(a.corners[0], a.corners[3], b.corners[3], b.corners[0], -a.out, -b.out);
        face(a.corners[2], a.corners[3], b.corners[3], b.corners[2], UP, UP);
        face(a.corners[0], a.corners[1], b.corners[1], b.corners[0], -UP, -UP);
        a = b;
    }
    const Vector3 end = normalized(cross(a.out, UP)) * (band.to > band.from ? -1.f : 1.f);
    face(a.corners[0], a.corners[1], a.corners[2], a.corners[3], end, end);
}
