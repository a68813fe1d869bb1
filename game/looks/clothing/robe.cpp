#include "game/looks/clothing/robe.h"

#include "game/looks/clothing/cloth.h"
#include "game/looks/clothing/robe_shape.h"
#include "game/looks/clothing/robe_styles.h"
#include "math/scalar.h"
#include "models/texture.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr float BACK = -0.03f; // behind it lies the back
constexpr float TAPE = 0.008f; // how far trims lie over the cloth
constexpr float ROOM = 0.045f; // between body and skirt

float front_width(const RobeStyle& style, bool is_male) // of the band beside or down the front
{
    return is_male ? (style.is_open ? 0.08f : 0.05f) : (style.is_open ? 0.06f : 0.028f);
}

constexpr float BAND = 0.93f;   // where it begins on a skirt, from the waist to the hem
constexpr float STRIPE = 0.14f; // how much of the cloth stripes cover

// turn: once round from the front, 0 to 1; share: from the waist to the hem.
Color skirt_color(const RobeStyle& style, bool is_male, double turn, double share)
{
    auto part = [](double x) { return x - std::floor(x); };
    const double radius = mix(0.22, style.radius, share), aside = std::min(turn, 1 - turn) * TAU * radius;
    if (!style.is_open && aside < front_width(style, is_male) / 2)
        return style.trim;
    if (style.stripes > 0 && share < BAND && part((0.25 - turn) * style.stripes) < STRIPE)
        return style.accent;
    if (is_male)
        return style.base;
    if (share > BAND || (share > 0.86 && share < 0.875))
        return style.accent;
    if (style.has_pattern && share > 0.6 && share < 0.86) { // diamonds, every second column half a row lower
        const double column = turn * 28, u = part(column) - 0.5;
        const double v = part((share - 0.6) / 0.26 * 3 + (int(column) % 2 == 0 ? 0.5 : 0)) - 0.5;
        if (std::fabs(u) + std::fabs(v) < 0.26)
            return style.accent;
    }
    return style.base;
}

Color inner_skirt_color(const RobeStyle& style, double share) { return share > BAND ? style.accent : style.inner; }

class Tailor {
public:
    Tailor(const BodyMesh& body, const RobeStyle& style)
        : _body(body)
        , _style(style)
        , _waist(_bone("spine_01").y - 0.02f)
        , _neck(_bone("neck_01").y - 0.015f)
        , _skirt(body, _waist + 0.07f, _style.hem, _style.radius, ROOM, _style.sits, _style.strides)
    {
    }

    Robe make()
    {
        Robe robe;
        if (_style.is_open) {
            robe.inner = _cut(0.012f, 0.012f, _style.inner, [this](Vector3 p, BodyPart part) {
                return part == BodyPart::SPINE || part == BodyPart::SPINE_01
                    || (part == BodyPart::PELVIS && p.y >= _waist - 0.05f) || (part == BodyPart::NECK && p.y < _neck);
            });
            if (!_body.is_male) {
                const SkirtShape inner(_body, _waist + 0.05f, _style.hem + 0.03f, 0.27f, 0.02f, _style.sits);
                auto closed = [](float) { return 0.f; };
                robe.inner_skirt = inner.cloth(closed, _style.inner);
                for (int i : {0, 1})
                    robe.far_inner_skirts[i]
                        = inner.cloth(closed, {{BAND, _style.inner}, {1, _style.accent}}, FAR_SKIRTS[i]);
            }
        }
        // Who sits on the tails of a short coat still has cloth over the hips.
        const float lowest = _waist - (_style.has_collar ? 0.05f : 0.25f);
        robe.coat = _cut(0.026f, 0.022f, _style.base, [this, lowest](Vector3 p, BodyPart part) {
            if (part > BodyPart::LOWER_ARM || part == BodyPart::HEAD || p.y < lowest)
                return false;
            if (!_style.has_collar && (p.y > 1.5f || (p.y > 1.44f && p.z > BACK && std::fabs(p.x) < 0.06f)))
                return false;                                      // along rows of the body's corners
            const float side = p.y < _waist + 0.1f ? 0.03f : BACK; // the skirt's edges begin further ahead
            return !(part == BodyPart::NECK && p.y > (_style.has_collar ? _neck : 1.5f))
                && !(std::fabs(p.x) < 0.3f && p.z > side && std::fabs(p.x) < _gap(p.y) - 0.02f);
        });
        auto gap = [this](float height) { return _gap(height); };
        robe.skirt = _skirt.cloth(gap, _style.base);
        for (int i : {0, 1})
            robe.far_skirts[i]
                = _skirt.cloth(gap, {{BAND, _mean_color(0, BAND)}, {1, _mean_color(BAND, 1)}}, FAR_SKIRTS[i]);
        robe.armbands = make_armbands(_body, robe.coat.surface, 0.1f);
        _coat = &robe.coat.surface;
        robe.trims = _sew(false);
        robe.far_trims = _sew(true);
        return robe;
    }

private:
    Vector3 _bone(const char* name) const { return _body.rig[_body.rig.find(name)].at_rest.place; }

    // Half the width of the opening: narrow at the neck, wide at the hem.
    float _gap(float height) const
    {
        if (!_style.is_open)
            return 0;
        const float share = clamp((_neck - height) / (_neck - _style.hem), 0.f, 1.f);
        return 0.05f + 0.22f * std::pow(share, 0.75f);
    }

    // What the skirt's pattern looks like from afar, without the band down its front and the stripes.
    Color _mean_color(float from, float to) const
    {
        RobeStyle style = _style;
        style.stripes = 0;
        constexpr int TURNS = 112, SHARES = 12;
        Color mean = _style.base;
        int count = 0;
        for (int turn = TURNS / 8; turn < TURNS * 7 / 8; ++turn)
            for (int i = 0; i < SHARES; ++i)
                mean = mean.mixed(
                    skirt_color(style, _body.is_male, (turn + 0.5) / TURNS, mix(from, to, (i + 0.5) / SHARES)),
                    1.0 / ++count);
        return mean;
    }

    // Metres off the trunk and off the arms. The coat of a costume hangs over a loose shirt instead.
    Garment _cut(float trunk, float arms, Color color, const Function<bool(Vector3, BodyPart)>& covers) const
    {
        const bool hangs = !_style.has_collar;
        Garment cloth = cut_from(_body,
            {[&](const BodyMesh&, Vector3 p, BodyPart part) { return covers(p, part); },
                [&](const BodyMesh&, Vector3, BodyPart part) {
                    const bool is_arm
                        = part == BodyPart::CLAVICLE || part == BodyPart::UPPER_ARM || part == BodyPart::LOWER_ARM;
                    return is_arm ? arms : trunk;
                },
                BodyMesh::SHIRT, hangs ? 0.012f : 0, false, hangs ? 1.f : 0.f});
        std::fill(cloth.surface.colors.begin(), cloth.surface.colors.end(), ByteColor(color));
        return cloth;
    }

    // What is sewn on follows what lies below it.
    Pulls _pulls(Vector3 p) const
    {
        const char* side = p.x > 0 ? "_l" : "_r";
        auto only = [this](std::string name) { return Pulls{{_body.bind(name)}, {1}}; };
        auto both = [this](const char* a, const char* b) {
            return Pulls{{_body.bind(a), _body.bind(b)}, {0.5f, 0.5f}};
        };
        if (p.y > _bone("spine_03").y && std::fabs(p.x) > _bone("upperarm_l").x)
            return only((std::fabs(p.x) > _bone("lowerarm_l").x ? "lowerarm" : "upperarm") + std::string(side));
        if (p.y > _bone("spine_03").y + 0.12f)
            return both("neck_01", "spine_03");
        if (p.y > _bone("spine_02").y)
            return only("spine_03");
        if (p.y > _bone("spine_01").y)
            return only("spine_02");
        return p.y > _bone("pelvis").y ? both("spine_01", "pelvis") : _skirt.pulls(p);
    }

    float _front(float x, float y) const // of the coat
    {
        float front = -9;
        for (Vector3 p : _coat->places)
            if (std::fabs(p.x - x) < 0.035f && std::fabs(p.y - y) < 0.03f)
                front = std::max(front, p.z);
        return front;
    }

    // The coat's outside exactly there; nothing where it is open.
    std::optional<float> _outside(float x, float y) const
    {
        std::optional<float> front;
        for (std::size_t i = 0; i + 2 < _coat->indices.size(); i += 3) {
            const std::uint32_t* t = &_coat->indices[i];
            const Vector3 a = _coat->places[t[0]], b = _coat->places[t[1]] - a, c = _coat->places[t[2]] - a;
            const float area = b.x * c.y - b.y * c.x;
            if (std::fabs(area) < 1e-9f)
                continue;
            const float u = ((x - a.x) * c.y - (y - a.y) * c.x) / area, v = (b.x * (y - a.y) - b.y * (x - a.x)) / area;
            if (u >= 0 && v >= 0 && u + v <= 1)
                front = std::max(front.value_or(-9), a.z + b.z * u + c.z * v);
        }
        return front;
    }

    // From the neck to the waist. x: of its middle at each height.
    void _add_front(SewnShape& shape, const Function<float(float)>& x, float width, Color color) const
    {
        constexpr int POINTS = 16;
        auto height = [this](int k) {
            return float(mix(_neck + (_style.has_collar ? -0.01f : 0.045f), _waist, double(k) / POINTS));
        };
        auto edge = [&](float side) { // each lies on the cloth: a wide one bends round the chest
            std::vector<Vector3> way;
            for (int k = 0; k <= POINTS; ++k) {
                const float y = height(k), middle = x(y), at = middle + side * width / 2;
                std::optional<float> front = _outside(at, y);
                if (_style.is_open && std::fabs(at) < std::fabs(middle) + 0.001f) // covers the coat's ragged edge
                    if (const float beside = _front(at, y); beside > -1)
                        front = std::max(front.value_or(-9), beside);
                way.push_back({at, y, front.value_or(-9) + TAPE * 1.5f});
            }
            for (int k = 1; k <= POINTS; ++k) // neck and waist are open, too
                if (way[k].z < -1)
                    way[k].z = way[k - 1].z;
            for (int k = POINTS; k-- > 0;)
                if (way[k].z < -1)
                    way[k].z = way[k + 1].z;
            for (int pass = 0; pass < 4; ++pass) { // it spans hollows
                const std::vector<Vector3> rough = way;
                for (int k = 1; k < POINTS; ++k)
                    way[k].z = std::max((rough[k - 1].z + rough[k].z + rough[k + 1].z) / 3, rough[k].z - 0.002f);
            }
            return way;
        };
        const int strips = width > 0.04f ? 3 : 1;
        for (int i = 0; i < strips; ++i)
            shape.ribbon(edge(2 * float(i) / strips - 1), edge(2 * float(i + 1) / strips - 1), color,
                [this](Vector3 p) { return _pulls_of_coat(p); });
    }

    Pulls _pulls_of_coat(Vector3 place) const // next to there
    {
        std::size_t nearest = 0;
        for (std::size_t i = 0; i < _coat->places.size(); ++i)
            if ((_coat->places[i] - place).length_squared() < (_coat->places[nearest] - place).length_squared())
                nearest = i;
        Pulls pulls;
        const std::size_t influences = static_cast<std::size_t>(_coat->influences);
        for (std::size_t k = 0; k < std::min(influences, pulls.binds.size()); ++k) {
            pulls.binds[k] = _coat->joints[nearest * influences + k];
            pulls.shares[k] = _coat->weights[nearest * influences + k];
        }
        return pulls;
    }

    // Beside the opening of the skirt, or down its middle.
    void _add_skirt_edge(SewnShape& shape, float side, float width, Color color, float out) const
    {
        std::vector<Vector3> left, right;
        for (int row = 0; row <= SkirtShape::ROWS; ++row) {
            const float share = float(row) / SkirtShape::ROWS, y = _skirt.top + (_skirt.bottom - _skirt.top) * share;
            const float edge = _skirt.edge(_gap(y), share), radius = _skirt.radius(edge, share);
            const float from = side == 0 ? -width / 2 : -TAPE, turn = side == 0 ? 1 : side;
            const float over = out + (row < 2 ? 0.006f : 0); // the cloth is bumpy at its top
            left.push_back(_skirt.point(turn * (edge + from / radius), share, over));
            right.push_back(_skirt.point(turn * (edge + (from + width) / radius), share, over));
        }
        shape.ribbon(left, right, color, [this](Vector3 p) { return _skirt.pulls(p); });
    }

    void _add_stripes(SewnShape& shape) const
    {
        constexpr float OUT = 0.02f;
        for (int i = 0; i < _style.stripes; ++i) {
            std::vector<Vector3> left, right;
            for (int row = 0; row <= SkirtShape::ROWS * BAND; row += 3) {
                const float share = float(row) / SkirtShape::ROWS;
                auto edge = [&](float along) {
                    return _skirt.point(float(TAU) * (0.25f - (float(i) + along) / float(_style.stripes)), share, OUT);
                };
                left.push_back(edge(STRIPE));
                right.push_back(edge(0));
            }
            shape.ribbon(left, right, _style.accent, [this](Vector3 p) { return _skirt.pulls(p); });
        }
    }

    std::vector<Vector3> _round_the_skirt(float share, float out, float from = 0) const
    {
        constexpr int POINTS = 36;
        std::vector<Vector3> way;
        for (int k = 0; k < POINTS + (from > 0); ++k)
            way.push_back(_skirt.point(from + float(TAU - 2 * from) * float(k) / POINTS, share, out));
        return way;
    }

    static std::vector<Vector3> _ring(Vector3 middle, Vector3 a, Vector3 b)
    {
        constexpr int POINTS = 28;
        std::vector<Vector3> way;
        for (int k = 0; k < POINTS; ++k)
            way.push_back(middle + a * float(std::cos(TAU * k / POINTS)) + b * float(std::sin(TAU * k / POINTS)));
        return way;
    }

    // On the edge of the coat, which is thickest at the nape.
    std::vector<Vector3> _round_the_neck() const
    {
        const Vector3 neck{0, _neck + 0.005f, _bone("neck_01").z + 0.015f};
        std::vector<Vector3> way = _ring(neck, {0.078f, 0, 0}, {0, 0, 0.082f});
        for (Vector3& place : way) {
            const Vector3 out = normalized(place - neck);
            float away = (place - neck).length(), height = neck.y;
            for (Vector3 p : _coat->places)
                if (const Vector3 d = (p - neck).flat(); d.length() < 0.11f && dot(d, out) > 0.95f * d.length()) {
                    if (std::fabs(p.y - neck.y) < 0.02f)
                        away = std::max(away, d.length());
                    height = std::max(height, p.y);
                }
            place = neck + out * away + UP * std::min(height - neck.y, 0.03f);
        }
        return way;
    }

    Surface _sew(bool is_far) const
    {
        const bool is_male = _body.is_male;
        const SewnShape::PullsAt pulls = [this](Vector3 p) { return _pulls(p); };
        SewnShape shape;
        std::vector<Vector3> hem = _round_the_skirt(1, 0, _skirt.edge(_gap(_style.hem), 1));
        for (Vector3& place : hem)
            place.y -= 0.01f;
        shape.tube(hem, is_male ? 0.03f : 0.012f, _style.trim, !_style.is_open, pulls);

        const float width = front_width(_style, is_male);
        for (float side : {-1.f, 0.f, 1.f}) {
            if ((side != 0) != _style.is_open)
                continue;
            _add_front(
                shape, [this, side](float y) { return side * (_gap(y) + 0.012f); }, width, _style.trim);
            if (_style.is_open || is_far)
                _add_skirt_edge(shape, side, width, _style.trim, is_far ? 0.02f : TAPE); // coarse ones cut corners
        }
        if (is_far) // near by they are on the skirt's picture
            _add_stripes(shape);
        if (_style.stripes > 0)
            for (float x : {-0.102f, -0.057f, 0.057f, 0.102f})
                _add_front(
                    shape, [x](float) { return x; }, 0.012f, _style.accent);

        if (_style.has_collar)
            shape.tube(_round_the_neck(), is_male ? 0.028f : 0.02f, _style.collar, true, pulls);
        for (const char* name : {"hand_l", "hand_r"}) {
            const Vector3 hand = _bone(name), cuff = hand - Vector3{std::copysign(0.045f, hand.x), 0, 0};
            float radius = 0.058f;
            for (Vector3 p : _coat->places)
                if (std::fabs(p.x - cuff.x) < 0.03f)
                    radius = std::max(radius, std::hypot(p.y - cuff.y, p.z - cuff.z));
            shape.tube(
                _ring(cuff, {0, radius, 0}, {0, 0, radius}), is_male ? 0.026f : 0.014f, _style.collar, true, pulls);
        }
        if (is_male && _style.belt != CLEAR)
            _add_belt(shape, is_far);
        else if (!is_male)
            _add_chest_band(shape, pulls);
        return std::move(shape.surface);
    }

    // Round a closed coat, but below an open one, where coarse cloth must hide it, too.
    void _add_belt(SewnShape& shape, bool is_far) const
    {
        const Pulls hips{{_body.bind("pelvis"), _body.bind("spine_01")}, {0.7f, 0.3f}};
        const bool is_open = _style.is_open;
        const float share = _skirt.share_of(_waist + (is_open ? 0.03f : 0.06f));
        const std::vector<Vector3> way = _round_the_skirt(share, is_open ? (is_far ? 0.01f : 0.024f) - ROOM : 0.018f);
        shape.tube(
            way, 0.03f, _style.belt, true, [&hips](Vector3) { return hips; }, 0.42f);
        const Vector3 buckle = _skirt.point(0, share, is_open ? 0.042f - ROOM : 0.04f);
        static constexpr struct {
            Vector3 place, size;
        } BARS[] = {{{0, 0.05f, 0}, {0.11f, 0.018f, 0.012f}}, {{0, -0.05f, 0}, {0.11f, 0.018f, 0.012f}},
            {{-0.047f, 0, 0}, {0.018f, 0.1f, 0.012f}}, {{0.047f, 0, 0}, {0.018f, 0.1f, 0.012f}},
            {{0, 0, 0.004f}, {0.09f, 0.008f, 0.008f}}};
        for (const auto& bar : BARS)
            shape.box(buckle + bar.place, bar.size, _style.accent, hips);
    }

    void _add_chest_band(SewnShape& shape, const SewnShape::PullsAt& pulls) const
    {
        const float y = _bone("spine_03").y + 0.08f;
        constexpr Vector3 HALF{0, 0.009f, 0};
        std::vector<Vector3> low, high;
        for (int k = -10; k <= 10; ++k) {
            const float x = 0.014f * float(k);
            if (_style.is_open && x > -_gap(y) - 0.01f)
                break; // an open robe has it on one side only
            const Vector3 place{x, y, _outside(x, y).value_or(_front(x, y)) + TAPE};
            low.push_back(place - HALF);
            high.push_back(place + HALF);
        }
        shape.ribbon(low, high, _style.accent, pulls);
    }

    const BodyMesh& _body;
    const RobeStyle& _style;
    const float _waist, _neck;
    const SkirtShape _skirt;
    const Surface* _coat = nullptr;
};

const SurfaceHook GLOWING{"robe", "", R"(
void surface(inout Surface s)
{
    bool glows = s.albedo.b - s.albedo.r > 0.5 && s.rough > 0.82; // blue armbands are smoother
    s.emission = glows ? s.albedo * 2.5 : vec3(0.0);
})"};

} // namespace

Robe make_robe(const BodyMesh& body, const RobeStyle& style) { return Tailor(body, style).make(); }

Shared<Material> robe_trim_material(int robe, bool is_male)
{
    static Shared<Material> glowing;
    if (!robe_style(robe, is_male).glows)
        return plain_material(0.85f, true);
    if (!glowing) {
        glowing = share<Material>(*plain_material(0.85f, true));
        glowing->hook = &GLOWING;
    }
    return glowing;
}

Shared<Material> skirt_material(int robe, bool is_male, bool is_inner)
{
    static Shared<Material> materials[10][2][2];
    robe = clamp(robe, 0, 9);
    Shared<Material>& material = materials[robe][is_male][is_inner];
    if (material)
        return material;
    const RobeStyle& style = robe_style(robe, is_male);
    Pixels pixels(1024, 256);
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            pixels.set(x, y,
                is_inner ? inner_skirt_color(style, (y + 0.5) / pixels.height)
                         : skirt_color(style, is_male, (x + 0.5) / pixels.width, (y + 0.5) / pixels.height));
    material = share<Material>(*robe_trim_material(robe, is_male));
    material->picture = share<Texture>(std::move(pixels));
    material->picture->repeats = false;
    material->picture->is_only_shown = true;
    material->uses_vertex_colors = false; // they are for far away
    return material;
}
