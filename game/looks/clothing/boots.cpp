#include "game/looks/clothing/boots.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static float step(double from, double to, float value) { return float(smooth_step(from, to, value)); }

namespace {

// An outline seen from above, at one height.
struct Slice {
    float y, back, front, half;
    Color color;
    float square = 2.5f;     // 2 would be an ellipse
    bool has_panels = false; // of nylon, at both sides
};

class BootMaker {
public:
    BootMaker(const BodyMesh& body, const BootColors& colors, int side)
        : _body(body)
        , _colors(colors)
        , _foot(body.feet[side])
    {
        for (std::uint32_t i = 0; i < body.surface.places.size(); ++i)
            if (const Vector3& p = body.surface.places[i]; p.y < 0.3f && p.x != 0 && (p.x > 0) == side)
                _skin.push_back(i);
        _cut();
    }

    void add_leather(Surface& to) const
    {
        constexpr int AROUND = 24;
        to.influences = 4;
        const std::uint32_t first = static_cast<std::uint32_t>(to.places.size());
        for (const Slice& slice : _slices)
            for (int i = 0; i < AROUND; ++i) {
                const double angle = TAU * i / AROUND;
                auto bent
                    = [&slice](double x) { return float(std::copysign(std::pow(std::fabs(x), 2 / slice.square), x)); };
                const float z = (slice.front + slice.back) / 2 + (slice.front - slice.back) / 2 * bent(std::cos(angle));
                const bool is_panel = slice.has_panels && std::fabs(std::sin(angle)) > 0.55;
                _add(to, {_middle + _half(slice, z) * bent(std::sin(angle)), slice.y, z},
                    is_panel ? _colors.nylon : slice.color);
            }
        auto quad = [&to](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
            to.indices.insert(to.indices.end(), {a, b, c, b, d, c});
        };
        for (std::uint32_t row = 0; row + 1 < _slices.size(); ++row)
            for (std::uint32_t i = 0; i < AROUND && !_is_seam(row); ++i) {
                const std::uint32_t a = first + row * AROUND + i, b = first + row * AROUND + (i + 1) % AROUND;
                quad(a, a + AROUND, b, b + AROUND);
            }
        for (std::uint32_t i = 1; i < AROUND / 2; ++i) // the tread
            quad(first + i, first + i + 1, first + AROUND - i, first + (AROUND - i - 1) % AROUND);
    }

    void add_laces(Surface& to, const Surface& leather) const
    {
        constexpr int ROWS = 8;
        constexpr float FROM = 0.085f, TO = 0.255f, APART = 0.022f, DEPTH = 0.002f;
        Vector3 eyelets[ROWS][2];
        for (int row = 0; row < ROWS; ++row)
            for (int k : {0, 1})
                eyelets[row][k] = _on_front(k ? APART : -APART, FROM + (TO - FROM) * float(row) / (ROWS - 1));
        for (int row = 0; row < ROWS; ++row) {
            const auto& here = eyelets[row];
            add_box(to, here[0], here[1], 0.0035f, DEPTH, leather, true);
            if (row + 1 < ROWS) {
                add_box(to, here[0], eyelets[row + 1][1], 0.003f, DEPTH, leather, true);
                add_box(to, here[1], eyelets[row + 1][0], 0.003f, DEPTH, leather, true);
            }
            for (const Vector3& hole : here)
                add_box(to, hole - UP * 0.004f, hole + UP * 0.004f, 0.0045f, DEPTH, leather, true);
        }
        to.colors.resize(to.places.size(), ByteColor(_colors.lace.alpha(0.9))); // as rough as that
    }

private:
    struct Extent {
        float back = 9, front = -9, left = 9, right = -9;
    };
    Extent _leg(float y) const
    {
        Extent leg;
        for (std::uint32_t corner : _skin)
            if (const Vector3& p = _body.surface.places[corner]; std::fabs(p.y - y) < 0.012f) {
                leg.back = std::min(leg.back, p.z), leg.front = std::max(leg.front, p.z);
                leg.left = std::min(leg.left, p.x), leg.right = std::max(leg.right, p.x);
            }
        return leg;
    }

    void _cut()
    {
        const Extent ball = _leg(0.02f);
        const float wide = (ball.right - ball.left) / 2, heel = _foot.heel, toe = _foot.toe;
        _middle = (ball.left + ball.right) / 2;
        const Color sole = _colors.sole, suede = _colors.suede, nylon = _colors.nylon;
        const float ground = -SOLE_RAISE;
        _slices = {
            {ground, heel - 0.020f, toe + 0.014f, wide + 0.010f, sole, 2.8f},
            {ground + 0.005f, heel - 0.027f, toe + 0.022f, wide + 0.015f, sole, 2.8f},
            {0.034f, heel - 0.027f, toe + 0.022f, wide + 0.015f, sole, 2.8f},
            {0.039f, heel - 0.025f, toe + 0.020f, wide + 0.013f, sole, 2.8f},
            {0.0392f, heel - 0.006f, toe, wide - 0.004f, sole, 2.7f},
            {0.005f, heel - 0.014f, toe + 0.008f, wide + 0.003f, suede, 2.7f}, // begins deep inside the sole
            {0.040f, heel - 0.019f, toe + 0.013f, wide + 0.008f, suede, 2.7f},
            {0.048f, heel - 0.018f, toe + 0.002f, wide + 0.008f, suede, 2.6f},
            {0.056f, heel - 0.017f, toe - 0.018f, wide + 0.007f, suede, 2.5f},
            {0.064f, heel - 0.016f, toe - 0.044f, wide + 0.006f, suede, 2.4f},
            {0.073f, heel - 0.013f, toe - 0.076f, wide + 0.005f, suede, 2.3f},
            {0.084f, heel - 0.008f, toe - 0.108f, wide + 0.003f, suede, 2.2f},
            {0.096f, heel - 0.003f, toe - 0.130f, wide + 0.001f, suede, 2.2f},
        };
        auto add_shaft = [&](float y, float off, Color color, bool has_panels = false) {
            const Extent leg = _leg(std::max(y, 0.11f));
            _slices.push_back(
                {y, leg.back - off, leg.front + off, (leg.right - leg.left) / 2 + off, color, 2.1f, has_panels});
        };
        add_shaft(0.108f, 0.013f, suede);
        add_shaft(0.109f, 0.013f, suede, true); // panels of nylon at its sides
        add_shaft(0.15f, 0.011f, suede, true);
        add_shaft(0.19f, 0.010f, suede, true);
        add_shaft(0.234f, 0.011f, suede, true);
        add_shaft(0.235f, 0.011f, nylon); // the collar
        add_shaft(Boots::TOP, 0.015f, nylon);
        add_shaft(Boots::TOP, 0.002f, nylon.darkened(0.5)); // its inside
    }

    // Leather and sole are apart: with fewer triangles their colours would run into each other.
    bool _is_seam(std::size_t row) const { return _slices[row + 1].y < _slices[row].y; }

    // Narrower before the heel, as the foot is.
    float _half(const Slice& slice, float z) const
    {
        const float low = 1 - step(0.04, 0.09, slice.y), waist = (z - (_foot.heel + _foot.toe * 0.6f) / 2) / 0.05f;
        return slice.half * (1 - low * (0.13f * std::exp(-waist * waist) + 0.07f * (1 - step(-0.1, -0.03, z))));
    }

    Vector3 _on_front(float x, float y) const
    {
        const auto above
            = std::find_if(_slices.begin() + 1, _slices.end() - 1, [y](const Slice& s) { return s.y > y; });
        const Slice &a = *(above - 1), &b = *above;
        auto front = [x](const Slice& s) {
            const float share = std::min(std::fabs(x) / s.half, 1.f);
            return (s.front + s.back) / 2
                + (s.front - s.back) / 2 * std::pow(1 - std::pow(share, s.square), 1 / s.square);
        };
        const float share = (y - a.y) / std::max(b.y - a.y, 0.0001f);
        return {_middle + x, y, float(mix(front(a), front(b), share)) + 0.003f};
    }

    void _add(Surface& to, Vector3 place, Color color) const // follows the skin next to it
    {
        const Surface& skin = _body.surface;
        const std::uint32_t nearest = *std::min_element(_skin.begin(), _skin.end(), [&](auto a, auto b) {
            return (skin.places[a] - place).length_squared() < (skin.places[b] - place).length_squared();
        });
        const std::size_t start = nearest * static_cast<std::size_t>(skin.influences);
        to.places.push_back(place);
        to.colors.push_back(color.alpha(0.85));
        to.joints.insert(to.joints.end(), skin.joints.begin() + start, skin.joints.begin() + start + 4);
        to.weights.insert(to.weights.end(), skin.weights.begin() + start, skin.weights.begin() + start + 4);
    }

    const BodyMesh& _body;
    const BootColors& _colors;
    const BodyMesh::Foot& _foot;
    std::vector<std::uint32_t> _skin; // corners of foot and calf
    std::vector<Slice> _slices;       // from the ground up
    float _middle = 0;
};

} // namespace

Boots make_boots(const BodyMesh& body, const BootColors& colors)
{
    Boots boots;
    const BootMaker makers[] = {{body, colors, 0}, {body, colors, 1}};
    for (const BootMaker& maker : makers)
        maker.add_leather(boots.leather);
    boots.leather.make_normals();
    for (const BootMaker& maker : makers)
        maker.add_laces(boots.laces, boots.leather);
    return boots;
}

Surface make_socks(const BodyMesh& body, int color)
{
    Garment socks = cut_from(body,
        {[](const BodyMesh&, Vector3 p, BodyPart part) {
             return p.y <= 0.24f && (part == BodyPart::FOOT || part == BodyPart::CALF);
         },
            [](const BodyMesh&, Vector3, BodyPart part) { return part == BodyPart::FOOT ? 0.01f : 0.006f; }});
    const Color wool = BOOT_COLORS[clamp(color, 0, 1)].suede;
    std::fill(socks.surface.colors.begin(), socks.surface.colors.end(), ByteColor(wool));
    return std::move(socks.surface);
}
