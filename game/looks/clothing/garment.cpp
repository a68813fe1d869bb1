#include "game/looks/clothing/garment.h"

#include "game/looks/clothing/head_profile.h"
#include "math/scalar.h"
#include "models/simplify.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

static float step(double from, double to, float value) { return float(smooth_step(from, to, value)); }
static float between(float from, float to, float share) { return from + (to - from) * share; }

// Where limbs meet, loose cloth would fold through itself as soon as they move. 1 in the middle of armpits and crotch.
static float fold(const BodyMesh& body, Vector3 place, Vector3 normal, int cloth)
{
    const float side = std::fabs(place.x);
    if (cloth == BodyMesh::TROUSERS)
        return step(0.74, 0.8, place.y) * (1 - step(0.88, 0.92, place.y)) * (1 - step(0.02, 0.07, side)) * 0.8f;
    const float shoulder = body.rig[body.rig.find("upperarm_l")].at_rest.place.x;
    return step(0.1, 0.6, -normal.y) * step(shoulder - 0.05, shoulder, side)
        * (1 - step(shoulder + 0.08, shoulder + 0.16, side));
}

// They stay round when a wrist bends.
static void hold_cuffs(const BodyMesh& body, Surface& sleeves)
{
    for (std::uint16_t& joint : sleeves.joints)
        joint = joint == body.bind("hand_l") ? body.bind("lowerarm_l")
            : joint == body.bind("hand_r")   ? body.bind("lowerarm_r")
                                             : joint;
}

Garment cut_from(const BodyMesh& body, const Cut& cut)
{
    const Surface& skin = body.surface;
    std::vector<bool> covered(skin.places.size());
    for (std::size_t i = 0; i < covered.size(); ++i)
        covered[i] = cut.covers(body, skin.places[i], body.parts[i]);
    std::vector<std::uint32_t> triangles;
    for (std::size_t i = 0; i + 2 < skin.indices.size(); i += 3)
        if (covered[skin.indices[i]] && covered[skin.indices[i + 1]] && covered[skin.indices[i + 2]])
            for (int k : {0, 1, 2})
                triangles.push_back(cut.is_sewn ? skin.indices[i + k] : body.twins[skin.indices[i + k]]);

    Garment garment;
    garment.surface = part_of(skin, triangles, &garment.corners);
    garment.surface.extra[0].clear();
    garment.surface.colors.clear();
    for (std::size_t i = 0; i < garment.corners.size(); ++i) {
        const std::uint32_t corner = garment.corners[i];
        const Vector3 normal = skin.normals[corner];
        const float push = cut.push(body, skin.places[corner], body.parts[corner]);
        float loose = cut.cloth < 0
            ? 0
            : std::min(body.looseness(corner, static_cast<BodyMesh::Cloth>(cut.cloth)), cut.loosest);
        if (loose > 0)
            loose = loose * (1 - fold(body, skin.places[corner], normal, cut.cloth)) + cut.over;
        Vector3 way = normalized(Vector3{normal.x, std::max(normal.y, 0.f), normal.z}) * push;
        if (loose > push)
            way = normal * loose;
        garment.surface.places[i] += way;
        garment.surface.colors.push_back(WHITE);
    }
    if (cut.cloth == BodyMesh::SHIRT)
        hold_cuffs(body, garment.surface);
    if (cut.cloth >= 0)
        renew_normals(body, garment);
    return garment;
}

void renew_normals(const BodyMesh& body, Garment& garment)
{
    Surface& surface = garment.surface;
    std::vector<Vector3> sums(body.surface.places.size());
    for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
        const std::uint32_t* t = &surface.indices[i];
        const Vector3 a = surface.places[t[0]], b = surface.places[t[1]], c = surface.places[t[2]];
        const Vector3 across = cross(c - a, b - a); // as long as the triangle is large
        for (int k : {0, 1, 2})
            sums[body.twins[garment.corners[t[k]]]] += across;
    }
    for (std::size_t i = 0; i < surface.places.size(); ++i) {
        const Vector3 normal = normalized(sums[body.twins[garment.corners[i]]]);
        if (!(normal == Vector3{}))
            surface.normals[i] = normal;
    }
}

static std::uint64_t edge_of(std::uint32_t a, std::uint32_t b) { return std::uint64_t(a) << 32 | b; }

void close_hems(const BodyMesh& body, const Garment& whole, Surface& surface, const std::vector<std::uint32_t>& corners)
{
    auto twin = [&body](std::uint32_t corner) { return body.twins[corner]; };
    // Edges that no triangle on the other side shares.
    auto open_edges = [&twin](const std::vector<std::uint32_t>& indices, const std::vector<std::uint32_t>& of) {
        std::unordered_map<std::uint64_t, std::pair<std::uint32_t, std::uint32_t>> edges;
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
            for (int k : {0, 1, 2}) {
                const std::uint32_t a = indices[i + k], b = indices[i + (k + 1) % 3];
                if (!edges.erase(edge_of(twin(of[b]), twin(of[a]))))
                    edges[edge_of(twin(of[a]), twin(of[b]))] = {a, b};
            }
        return edges;
    };
    std::vector<bool> is_edge(body.surface.places.size());
    for (const auto& [edge, ends] : open_edges(whole.surface.indices, whole.corners))
        is_edge[edge >> 32] = is_edge[edge & ~0u] = true;

    // Where a curved edge has lost corners, some triangles lie flat in it: a hem would stand out before the cloth
    // there.
    for (std::size_t before = 0; before != surface.indices.size();) {
        const auto open = open_edges(surface.indices, corners);
        before = surface.indices.size();
        std::vector<std::uint32_t> kept;
        for (std::size_t i = 0; i + 2 < before; i += 3) {
            const std::uint32_t* t = &surface.indices[i];
            int open_sides = 0;
            for (int k : {0, 1, 2})
                open_sides += open.contains(edge_of(twin(corners[t[k]]), twin(corners[t[(k + 1) % 3]])));
            const Vector3 facing = face_normal(surface.places[t[0]], surface.places[t[1]], surface.places[t[2]]);
            if (open_sides < 2 || dot(facing, surface.normals[t[0]]) > 0.3f)
                kept.insert(kept.end(), t, t + 3);
        }
        surface.indices = std::move(kept);
    }

    const std::size_t influences = static_cast<std::size_t>(surface.influences);
    for (const auto& [edge, ends] : open_edges(surface.indices, corners)) {
        if (!is_edge[edge >> 32] || !is_edge[edge & ~0u]) // what lies beyond is only hidden
            continue;
        const std::uint32_t first = static_cast<std::uint32_t>(surface.places.size());
        const std::uint32_t ring[] = {ends.first, ends.second, ends.second, ends.first};
        for (int k = 0; k < 4; ++k) {
            const std::uint32_t corner = corners[ring[k]];
            surface.places.push_back(
                k < 2 ? surface.places[ring[k]] : body.surface.places[corner] + body.surface.normals[corner] * 0.001f);
            Color color = surface.colors[ring[k]];
            surface.colors.push_back(color.darkened(k < 2 ? 0.1 : 0.4));
            surface.texture_places.push_back(surface.texture_places[ring[k]]);
            for (std::size_t i = 0; i < influences; ++i) {
                surface.joints.push_back(surface.joints[ring[k] * influences + i]);
                surface.weights.push_back(surface.weights[ring[k] * influences + i]);
            }
        }
        const Vector3* p = &surface.places[first];
        const Vector3 side = surface.normals[ends.first]; // a hem that looks down is lit like the cloth above it
        surface.normals.insert(surface.normals.end(), 4, normalized(face_normal(p[0], p[3], p[1]) + side * 0.9f));
        for (std::uint32_t k : {0, 3, 1, 1, 3, 2})
            surface.indices.push_back(first + k);
    }
}

void line_cuffs(const BodyMesh& body, Surface& sleeves)
{
    const float from = body.wrist() - 0.07f;
    std::vector<std::uint32_t> cuffs;
    for (std::size_t i = 0; i + 2 < sleeves.indices.size(); i += 3) {
        const std::uint32_t* t = &sleeves.indices[i];
        if (std::all_of(t, t + 3, [&](std::uint32_t corner) { return std::fabs(sleeves.places[corner].x) > from; }))
            cuffs.insert(cuffs.end(), {t[0], t[2], t[1]});
    }
    Surface lining = part_of(sleeves, cuffs);
    for (Vector3& normal : lining.normals)
        normal = -normal;
    for (ByteColor& color : lining.colors)
        color = Color(color).darkened(0.5);
    sleeves.add(lining, {});
}

void add_box(
    Surface& to, Vector3 a, Vector3 b, float half_width, float half_depth, const Surface& fixed_to, bool is_flat)
{
    const Vector3 along = normalized(b - a), middle = (a + b) * 0.5f;
    const Vector3 front = normalized(Vector3{0, 0, 1} - along * along.z), side = normalized(cross(along, front));
    std::size_t nearest = 0;
    float best = 1e9f;
    for (std::size_t i = 0; i < fixed_to.places.size(); ++i)
        if (float away = (fixed_to.places[i] - middle).length_squared(); away < best) {
            best = away;
            nearest = i;
        }

    const std::size_t influences = static_cast<std::size_t>(fixed_to.influences);
    to.influences = fixed_to.influences;
    Vector3 corners[8];
    for (int k = 0; k < 8; ++k)
        corners[k] = (k < 4 ? a : b) + side * (k % 4 < 2 ? -half_width : half_width)
            + front * (k % 2 == 0 ? -half_depth : half_depth);
    const struct {
        int corners[4];
        Vector3 normal;
    } FACES[] = {{{1, 5, 7, 3}, front}, {{0, 4, 5, 1}, -side}, {{2, 3, 7, 6}, side}, {{0, 1, 3, 2}, -along},
        {{4, 6, 7, 5}, along}, {{0, 2, 6, 4}, -front}};
    for (const auto& face : FACES) {
        if (is_flat && &face > FACES + 2)
            break;
        const std::uint32_t first = static_cast<std::uint32_t>(to.places.size());
        for (int corner : face.corners) {
            to.places.push_back(corners[corner]);
            to.normals.push_back(face.normal);
            const auto joints = fixed_to.joints.begin() + nearest * influences;
            const auto weights = fixed_to.weights.begin() + nearest * influences;
            to.joints.insert(to.joints.end(), joints, joints + influences);
            to.weights.insert(to.weights.end(), weights, weights + influences);
        }
        for (std::uint32_t k : {0, 1, 2, 0, 2, 3})
            to.indices.push_back(first + k);
    }
}

// ---- Legs and trunk. Their pushes are the layers: trousers end inside the boots, the shirt hangs over them, the vest
// lies over the shirt, armbands over the sleeves.

static bool is_trunk(BodyPart part) { return part == BodyPart::SPINE || part == BodyPart::SPINE_01; }

Garment cut_trousers(const BodyMesh& body, bool has_pockets)
{
    return cut_from(body,
        {[](const BodyMesh&, Vector3 p, BodyPart part) {
             return p.y >= 0.2f && p.y <= 1.02f
                 && (part == BodyPart::THIGH || part == BodyPart::CALF || part == BodyPart::PELVIS
                     || part == BodyPart::SPINE_01);
         },
            [has_pockets](const BodyMesh&, Vector3 p, BodyPart) {
                const float pocket = !has_pockets
                    ? 0
                    : step(0.05, 0.11, std::fabs(p.x)) * step(0.55, 0.62, p.y) * (1 - step(0.78, 0.85, p.y));
                return between(0.008f, 0.012f, step(0.26, 0.45, p.y)) + 0.012f * pocket;
            },
            has_pockets ? -1 : BodyMesh::TROUSERS, 0, true, 0.021f});
}

Garment cut_shirt(const BodyMesh& body, bool is_loose)
{
    Garment shirt = cut_from(body,
        {[](const BodyMesh&, Vector3 p, BodyPart part) {
             if (part == BodyPart::NECK)
                 return p.y <= 1.502f;
             return p.y >= 0.86f
                 && (is_trunk(part) || part == BodyPart::CLAVICLE || part == BodyPart::UPPER_ARM
                     || part == BodyPart::LOWER_ARM || part == BodyPart::PELVIS);
         },
            [](const BodyMesh&, Vector3 p, BodyPart part) {
                switch (part) {
                case BodyPart::UPPER_ARM:
                case BodyPart::CLAVICLE: return 0.008f;
                case BodyPart::LOWER_ARM: // the cuffs: less, and a bent wrist comes through
                    return between(0.008f, 0.02f, step(0.56, 0.62, std::fabs(p.x)));
                case BodyPart::NECK: return 0.012f;
                default: return between(0.01f, 0.02f, 1 - step(1.02, 1.12, p.y));
                }
            },
            is_loose ? BodyMesh::SHIRT : -1, 0, true});
    hold_cuffs(body, shirt.surface);
    // The collar stands up and lies round the neck, its edge level.
    constexpr float NECKLINE = 1.4999f, COLLAR = 0.032f;
    std::vector<Vector3> skin_of_neck; // without the chin
    for (std::size_t i = 0; i < body.parts.size(); ++i)
        if (body.parts[i] == BodyPart::NECK)
            skin_of_neck.push_back(body.surface.places[i]);
    const Ring neck(skin_of_neck, NECKLINE + COLLAR);
    for (std::size_t i = 0; i < shirt.corners.size(); ++i) {
        const Vector3 skin = body.surface.places[shirt.corners[i]];
        if (std::fabs(skin.x) < 0.1f)
            shirt.surface.places[i]
                = mix(shirt.surface.places[i], neck.towards(skin, 0.011f), step(1.478, NECKLINE, skin.y));
    }
    renew_normals(body, shirt);
    return shirt;
}

Ring::Ring(const std::vector<Vector3>& places, float height) : _height(height)
{
    constexpr float BAND = 0.012f, WIDEST = 0.1f;
    for (const Vector3& place : places)
        if (std::fabs(place.y - height) < BAND && std::fabs(place.x) < WIDEST)
            _points.push_back(place.flat());
    for (const Vector3& point : _points)
        _middle += point * (1.f / float(_points.size()));
}

Vector3 Ring::towards(Vector3 place, float further) const
{
    const Vector3 out = normalized((place - _middle).flat());
    float radius = 0, weights = 1e-9f;
    for (const Vector3& point : _points) {
        const Vector3 away = point - _middle;
        const float weight = std::pow(std::max(dot(normalized(away), out), 0.f), 40.f);
        radius += weight * away.length();
        weights += weight;
    }
    return _middle + out * (radius / weights + further) + UP * _height;
}

static constexpr float CARRIER_TOP = 1.44f;

bool is_vest(Vector3 p, BodyPart part)
{
    if (!is_trunk(part) && part != BodyPart::PELVIS && part != BodyPart::CLAVICLE && part != BodyPart::UPPER_ARM)
        return false;
    const float side = std::fabs(p.x), armhole = between(0.203f, 0.143f, step(1.24, 1.4, p.y));
    return p.y <= 1.5f && side <= armhole && (p.y <= CARRIER_TOP || side >= 0.06f);
}

Garment cut_carrier(const BodyMesh& body)
{
    return cut_from(body,
        {[](const BodyMesh&, Vector3 p, BodyPart part) { return is_vest(p, part) && p.y >= 1.06f; },
            [](const BodyMesh&, Vector3 p, BodyPart) {
                if (p.y > CARRIER_TOP)
                    return 0.02f; // straps
                const float plate = step(0.06, 0.09, std::fabs(p.z + 0.002f)) * (1 - step(0.095, 0.125, std::fabs(p.x)))
                    * step(1.17, 1.21, p.y);
                return between(0.024f, 0.026f, step(1.12, 1.22, p.y)) + 0.01f * plate;
            },
            -1, 0, true});
}

Garment make_pouches(const Garment& carrier)
{
    constexpr float BOTTOM = 1.075f, HEIGHT = 0.13f, WIDTH = 0.062f, DEPTH = 0.04f;
    Garment pouches;
    for (float x : {-0.07f, 0.f, 0.07f}) {
        float front = -9;
        for (const Vector3& p : carrier.surface.places)
            if (std::fabs(p.x - x) < 0.03f && std::fabs(p.y - BOTTOM - HEIGHT / 2) < 0.05f)
                front = std::max(front, p.z);
        if (front < -1)
            continue;
        const float z = front + DEPTH / 2 - 0.004f;
        auto add = [&](float low, float high, float wider, float out, float shade) {
            add_box(
                pouches.surface, {x, low, z + out}, {x, high, z + out}, WIDTH / 2 + wider, DEPTH / 2, carrier.surface);
            pouches.surface.colors.resize(pouches.surface.places.size(), ByteColor(WHITE.darkened(shade)));
        };
        add(BOTTOM, BOTTOM + HEIGHT, 0, 0, 0);
        add(BOTTOM + HEIGHT * 0.58f, BOTTOM + HEIGHT + 0.004f, 0.0015f, 0.004f, 0);          // the flap
        add(BOTTOM + HEIGHT * 0.46f, BOTTOM + HEIGHT * 0.7f, -WIDTH * 0.36f, 0.006f, 0.45f); // what closes it
    }
    return pouches;
}

// Even hoops round the arm that follow it alone: what the trunk pulls as well would hang down from a raised one.
Surface make_armbands(const BodyMesh& body, const Surface& sleeves, float width)
{
    constexpr int STEPS = 20;
    constexpr float REACH = 0.1f, OVER = 0.003f;
    // Along the band and off the sleeve: its edges turn inwards.
    constexpr struct {
        float along, off;
    } ROWS[] = {{0, -0.006f}, {0, 0.002f}, {0.5f, 0.008f}, {1, 0.002f}, {1, -0.006f}};
    const float begin = body.is_male ? 0.268f : 0.23f; // a man's armpit is further out
    Surface bands;
    bands.influences = body.surface.influences;
    for (float side : {-1.f, 1.f}) {
        const std::uint16_t arm = body.bind(side > 0 ? "upperarm_l" : "upperarm_r");
        const Vector3 shoulder = body.rig[body.rig.find(side > 0 ? "upperarm_l" : "upperarm_r")].at_rest.place;
        const Vector3 elbow = body.rig[body.rig.find(side > 0 ? "lowerarm_l" : "lowerarm_r")].at_rest.place;
        const Vector3 middle = shoulder + (elbow - shoulder) * 0.4f;
        // How far the sleeve reaches there, at both edges.
        float reach[2][STEPS] = {};
        for (const Vector3& p : sleeves.places) {
            const float along = (p.x * side - begin) / width, y = p.y - middle.y, z = p.z - middle.z;
            const float away = std::hypot(y, z);
            if (along < -0.2f || along > 1.2f || away > REACH)
                continue;
            const int step = int(std::lround(std::atan2(z, y) / (2 * PI) * STEPS) + STEPS) % STEPS;
            for (int edge : {0, 1})
                if (std::fabs(along - float(edge)) < 0.7f)
                    for (int beside : {STEPS - 1, 0, 1}) {
                        float& r = reach[edge][(step + beside) % STEPS];
                        r = std::max(r, away);
                    }
        }
        const std::uint32_t first = static_cast<std::uint32_t>(bands.places.size());
        for (const auto& row : ROWS)
            for (int i = 0; i < STEPS; ++i) {
                auto smooth = [&](int edge) {
                    const float* r = reach[edge];
                    return (r[(i + STEPS - 1) % STEPS] + r[i] * 2 + r[(i + 1) % STEPS]) / 4;
                };
                const float angle = float(2 * PI * i / STEPS);
                const Vector3 out{0, std::cos(angle), std::sin(angle)};
                const float away = between(smooth(0), smooth(1), row.along) + OVER + row.off;
                bands.places.push_back(Vector3{side * (begin + width * row.along), middle.y, middle.z} + out * away);
                bands.normals.push_back(
                    normalized(out + Vector3{side * (row.off < 0 ? 1.5f : 0.3f) * (row.along - 0.5f), 0, 0}));
                for (int k = 0; k < bands.influences; ++k) {
                    bands.joints.push_back(arm);
                    bands.weights.push_back(k == 0);
                }
            }
        for (std::uint32_t row = 0; row + 1 < std::size(ROWS); ++row)
            for (std::uint32_t i = 0; i < STEPS; ++i) {
                const std::uint32_t a = first + row * STEPS + i, b = first + row * STEPS + (i + 1) % STEPS;
                const std::uint32_t c = a + STEPS, d = b + STEPS;
                for (std::uint32_t corner :
                    {a, side > 0 ? c : b, side > 0 ? b : c, b, side > 0 ? c : d, side > 0 ? d : c})
                    bands.indices.push_back(corner);
            }
    }
    return bands;
}

// ---- Head, hands, feet

Garment cut_mask(const BodyMesh& body)
{
    return cut_from(body,
        {[](const BodyMesh& b, Vector3 p, BodyPart part) {
             const float side = std::fabs(p.x);
             if (p.y < b.mask_bottom)
                 return false;
             if (part != BodyPart::HEAD && part != BodyPart::NECK
                 && !((is_trunk(part) || part == BodyPart::CLAVICLE) && side < 0.075f))
                 return false;
             const bool is_slit = p.y > b.eye_height - 0.013f && p.y < b.eye_height + 0.016f && side < 0.054f
                 && p.z > HeadProfile::of(b).center_z + 0.02f;
             return !is_slit;
         },
            [](const BodyMesh&, Vector3, BodyPart) { return 0.003f; }, -1, 0, true});
}

Garment cut_gloves(const BodyMesh& body)
{
    static constexpr float CUFF = 0.014f, GLOVE = 0.003f, CUFF_LENGTH = 0.06f;
    return cut_from(body,
        {[](const BodyMesh& b, Vector3 p, BodyPart part) {
             return part == BodyPart::HAND || part == BodyPart::FINGERS
                 || (part == BodyPart::LOWER_ARM && std::fabs(p.x) >= b.wrist() - CUFF_LENGTH);
         },
            [](const BodyMesh& b, Vector3 p, BodyPart part) {
                if (part == BodyPart::LOWER_ARM)
                    return CUFF;
                const float wrist = b.wrist();
                return part == BodyPart::HAND ? between(CUFF, GLOVE, step(wrist, wrist + 0.04, std::fabs(p.x))) : GLOVE;
            }});
}
