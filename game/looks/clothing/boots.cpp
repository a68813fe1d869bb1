#include "game/looks/clothing/boots.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static constexpr float SOLE_HEIGHT = 0.035f;
static constexpr float TOE_MIDDLE = 0.017f; // height round which the toe box is built

static float step(double from, double to, float value) { return float(smooth_step(from, to, value)); }
static float between(float from, float to, float share) { return from + (to - from) * share; }
static float lowering(float height) { return SOLE_RAISE * (1 - step(0, SOLE_HEIGHT, height)); }

namespace {

// Width and height of the forefoot, a value a centimetre along z.
class Forefoot {
public:
    Forefoot(const BodyMesh& body, int side)
    {
        std::vector<Vector3> foot;
        for (const Vector3& p : body.surface.places)
            if (p.y <= 0.08f && p.x != 0 && (p.x > 0) == side)
                foot.push_back(p);
        for (const Vector3& p : foot)
            if (p.z > START)
                tip = std::max(tip, p.z);
        const int bins = static_cast<int>(std::ceil((tip + 0.03f - START) / BIN)) + 1;
        for (int bin = 0; bin < bins; ++bin) {
            float least = 9, most = -9, high = 0;
            for (const Vector3& p : foot)
                if (std::fabs(p.z - START - float(bin) * BIN) <= 0.016f) {
                    least = std::min(least, p.x);
                    most = std::max(most, p.x);
                    high = std::max(high, p.y);
                }
            const bool is_empty = least > most;
            _middle.push_back(!is_empty ? (least + most) / 2 : _middle.empty() ? 0 : _middle.back());
            _half.push_back(is_empty ? 0 : (most - least) / 2);
            _top.push_back(high);
        }
        const std::vector<float> half = _half, top = _top;
        for (int i = 0; i < 4; ++i)
            blur(_middle), blur(_half), blur(_top);
        raise(_half, half), raise(_top, top); // never inside the foot
        blur(_half), blur(_top);
        raise(_half, half), raise(_top, top);
    }

    // A rounded box across the toes; `push` is how far the leather stands off.
    struct Section {
        float middle, half, up;
        Vector3 edge(float dx, float dy) const // where the ray from the middle leaves it
        {
            constexpr float N = 2.6f, DOWN = TOE_MIDDLE + 0.002f;
            const float reach = std::pow(
                std::pow(std::fabs(dx) / half, N) + std::pow(std::fabs(dy) / (dy >= 0 ? up : DOWN), N), 1 / N);
            return reach < 0.0001f ? Vector3{} : Vector3{dx / reach, dy / reach, 0};
        }
    };
    Section section(float z, float push) const
    {
        return {at(_middle, z), std::max(at(_half, z) + push * 0.6f, 0.008f),
            std::max(at(_top, z) + push + 0.004f * step(0, 0.03, z) - TOE_MIDDLE, 0.008f)};
    }
    float tip = -9;

private:
    static constexpr float START = -0.035f, BIN = 0.01f;
    static void blur(std::vector<float>& bins)
    {
        const std::vector<float> before = bins;
        const int last = static_cast<int>(bins.size()) - 1;
        for (int i = 0; i <= last; ++i) {
            float sum = 0, weights = 0;
            for (int beside = -2; beside <= 2; ++beside) {
                const float weight = 3 - 0.8f * float(std::abs(beside));
                sum += weight * before[clamp(i + beside, 0, last)];
                weights += weight;
            }
            bins[i] = sum / weights;
        }
    }
    static void raise(std::vector<float>& bins, const std::vector<float>& least)
    {
        for (std::size_t i = 0; i < bins.size(); ++i)
            bins[i] = std::max(bins[i], least[i]);
    }
    static float at(const std::vector<float>& bins, float z)
    {
        const float place = clamp((z - START) / BIN, 0.f, float(bins.size() - 1));
        const std::size_t below = static_cast<std::size_t>(place);
        return between(bins[below], bins[std::min(below + 1, bins.size() - 1)], place - float(below));
    }
    std::vector<float> _middle, _half, _top;
};

class BootMaker {
public:
    BootMaker(const BodyMesh& body, const BootColors& colors)
        : _body(body)
        , _colors(colors)
        , _fronts{Forefoot(body, 0), Forefoot(body, 1)}
    {
    }
    Boots make()
    {
        Boots boots;
        boots.shell = _shell();
        for (int side : {0, 1})
            _add_toe_cap(boots.toe_caps, side);
        _add_laces(boots.laces, boots.shell.surface);
        return boots;
    }

private:
    // How far the leather stands off: a rim round the sole, a collar, room for toes and heel.
    float _push(Vector3 p) const
    {
        const BodyMesh::Foot& foot = _body.feet[p.x >= 0];
        float push = between(0.014f, 0.01f, step(0.07, 0.16, p.y)) + 0.005f * step(0.22, 0.26, p.y);
        push = between(push, 0.022f, 1 - step(SOLE_HEIGHT, SOLE_HEIGHT + 0.012, p.y));
        push += 0.004f * step(foot.toe - 0.06, foot.toe - 0.01, p.z) * (1 - step(0.03, 0.08, p.y));
        return push + 0.006f * (1 - step(foot.heel + 0.02, foot.heel + 0.07, p.z)) * (1 - step(0.04, 0.08, p.y));
    }
    static float _is_toe_box(float z) { return step(-0.005, 0.007, z); }

    Color _color(Vector3 p, Vector3 normal) const
    {
        if (p.y < SOLE_HEIGHT + 0.004f)
            return _colors.sole;
        return p.y > 0.235f || (std::fabs(normal.x) > 0.55f && p.y > 0.1f) ? _colors.nylon : _colors.suede;
    }

    Garment _shell() const
    {
        const Surface& skin = _body.surface;
        Garment shell = cut_from(_body,
            {[](const BodyMesh&, Vector3 p, BodyPart part) {
                 return p.y <= 0.26f && p.z < 0.025f && (part == BodyPart::FOOT || part == BodyPart::CALF);
             },
                [](const BodyMesh&, Vector3, BodyPart) { return 0.f; }});
        Surface& surface = shell.surface;
        for (std::size_t i = 0; i < surface.places.size(); ++i) {
            const Vector3 p = skin.places[shell.corners[i]], normal = skin.normals[shell.corners[i]];
            const float push = _push(p), toes = _is_toe_box(p.z);
            const Vector3 out = normalized(Vector3{normal.x, std::max(normal.y, 0.f), normal.z});
            Vector3 onto_box;
            const Forefoot::Section section = _fronts[p.x >= 0].section(p.z, push);
            const float dx = p.x - section.middle, dy = p.y - TOE_MIDDLE;
            if (toes > 0 && std::fabs(dx) + std::fabs(dy) >= 0.001f)
                onto_box = (section.edge(dx, dy) - Vector3{dx, dy, 0}) * toes;
            surface.places[i] = p + out * (push * (1 - toes)) + onto_box;
            surface.places[i].y -= lowering(p.y + onto_box.y);
            surface.colors[i] = _color(p, normal);
        }
        renew_normals(_body, shell);
        return shell;
    }

    void _add_toe_cap(Surface& to, int side) const
    {
        constexpr int AROUND = 28, CLOSING = 8;
        const Forefoot& front = _fronts[side];
        const float closes = front.tip - 0.02f, end = front.tip + 0.022f;
        struct Row {
            float z, size;
        };
        std::vector<Row> rows;
        for (float z = -0.012f; z < closes; z += 0.01f)
            rows.push_back({z, 1});
        for (int i = 0; i <= CLOSING; ++i) {
            const float share = float(i) / CLOSING;
            rows.push_back({between(closes, end, share), std::sqrt(std::max(1 - share * share, 0.f))});
        }
        std::vector<std::uint32_t> foot;
        for (std::uint32_t i = 0; i < _body.surface.places.size(); ++i)
            if (const Vector3& p = _body.surface.places[i]; p.y <= 0.14f && p.x != 0 && (p.x > 0) == side)
                foot.push_back(i);

        to.influences = 4;
        const std::uint32_t first = static_cast<std::uint32_t>(to.places.size());
        for (const Row& row : rows)
            for (int i = 0; i < AROUND; ++i) {
                const float angle = float(TAU * i / AROUND), dx = std::sin(angle), dy = -std::cos(angle);
                const float height = TOE_MIDDLE + front.section(row.z, 0).edge(dx, dy).y;
                const float push = _push({side ? 0.1f : -0.1f, height, row.z});
                const Forefoot::Section section = front.section(row.z, push);
                const Vector3 edge = section.edge(dx, dy) * row.size;
                Vector3 p{section.middle + edge.x, TOE_MIDDLE + edge.y, row.z};
                to.colors.push_back(_color(p, {dx, dy, 0}));
                _follow_nearest(to, p, foot);
                p.y -= lowering(p.y);
                to.places.push_back(p);
            }
        for (std::uint32_t row = 0; row + 1 < rows.size(); ++row)
            for (std::uint32_t i = 0; i < AROUND; ++i) {
                const std::uint32_t a = first + row * AROUND + i, b = first + row * AROUND + (i + 1) % AROUND;
                to.indices.insert(to.indices.end(), {a, a + AROUND, b, b, a + AROUND, b + AROUND});
            }
        to.make_normals();
    }

    void _follow_nearest(Surface& to, Vector3 place, const std::vector<std::uint32_t>& corners) const
    {
        const Surface& skin = _body.surface;
        std::uint32_t nearest = corners.front();
        float best = 1e9f;
        for (std::uint32_t corner : corners)
            if (float away = (skin.places[corner] - place).length_squared(); away < best) {
                best = away;
                nearest = corner;
            }
        const std::size_t start = nearest * static_cast<std::size_t>(skin.influences);
        to.joints.insert(to.joints.end(), skin.joints.begin() + start, skin.joints.begin() + start + 4);
        to.weights.insert(to.weights.end(), skin.weights.begin() + start, skin.weights.begin() + start + 4);
    }

    void _add_laces(Surface& to, const Surface& shell) const
    {
        constexpr int ROWS = 8;
        constexpr float HALF_DEPTH = 0.002f;
        const int foot = _body.rig.find("foot_r");
        const float ankle = foot < 0 ? -0.08f : _body.rig[foot].at_rest.place.z;
        auto eyelet = [&](float x, float y) {
            float z = -9;
            for (const Vector3& p : shell.places)
                if (std::fabs(p.x - x) < 0.012f && std::fabs(p.y - y) < 0.012f && p.z < ankle + 0.1f)
                    z = std::max(z, p.z);
            return Vector3{x, y, (z < -1 ? ankle + 0.05f : z) + 0.002f};
        };
        for (const BodyMesh::Foot& side : _body.feet) {
            Vector3 eyelets[ROWS][2];
            for (int row = 0; row < ROWS; ++row)
                for (int k : {0, 1})
                    eyelets[row][k] = eyelet(
                        side.middle + (k ? 0.022f : -0.022f), between(0.085f, 0.255f, float(row) / (ROWS - 1)));
            for (int row = 0; row < ROWS; ++row) {
                const auto& here = eyelets[row];
                add_box(to, here[0], here[1], 0.0035f, HALF_DEPTH, shell, true);
                if (row + 1 < ROWS) {
                    add_box(to, here[0], eyelets[row + 1][1], 0.003f, HALF_DEPTH, shell, true);
                    add_box(to, here[1], eyelets[row + 1][0], 0.003f, HALF_DEPTH, shell, true);
                }
                for (const Vector3& hole : here)
                    add_box(to, hole - UP * 0.004f, hole + UP * 0.004f, 0.0045f, HALF_DEPTH, shell, true);
            }
        }
        to.colors.assign(to.places.size(), ByteColor(_colors.lace));
    }

    const BodyMesh& _body;
    const BootColors& _colors;
    const Forefoot _fronts[2];
};

} // namespace

Boots make_boots(const BodyMesh& body, const BootColors& colors) { return BootMaker(body, colors).make(); }
