#include "game/looks/figures/far_picture.h"

#include "files/content.h"
#include "game/looks/clothing/cloth.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/model.h"
#include "models/texture.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>

namespace {

// Left the body, right the head, which people look at first and which is finer.
constexpr int SIZE = 192;
constexpr float HAIR = 0.0025f; // of a brow, metres
constexpr float MASK = 4;       // its pattern is that much finer

struct Eye {
    Vector3 centre;
    float radius = 0.0155f;
};

// What is the same for everybody of one sex.
struct Sheet {
    Pixels skin, uniform, vest;
    TexturePlace from, to; // of the head on the skin's picture
    Eye eyes[2];
    std::vector<Vector3> brows;
    Box3 around_brows;

    explicit Sheet(const BodyMesh& body)
    {
        const std::string folder = body.is_male ? "velmo/superhero_male/" : "velmo/superhero_female/";
        skin = read_picture(content_path(folder + "T_Haut_fern.webp"));
        uniform = read_picture(content_path(folder + "T_Uniform_fern.webp"));
        vest = read_picture(content_path(folder + "T_Weste_fern.webp"));
        from = {1, 1};
        const Surface& s = body.surface;
        for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3) {
            const std::uint32_t* t = &s.indices[i];
            if (std::any_of(t, t + 3, [&](std::uint32_t c) { return body.parts[c] == BodyPart::HEAD; }))
                for (int k : {0, 1, 2}) {
                    const TexturePlace p = s.texture_places[t[k]];
                    from = {std::min(from.u, p.u), std::min(from.v, p.v)};
                    to = {std::max(to.u, p.u), std::max(to.v, p.v)};
                }
        }
        for (const Model::Part& part : body.model->parts) {
            if (part.name != "Eyebrows" && part.name != "Eyes")
                continue;
            const std::vector<Vector3>& places = part.mesh->surfaces[0].places;
            if (part.name == "Eyebrows")
                for (Vector3 p : brows = places)
                    around_brows.add(p);
            else
                for (int side : {0, 1}) {
                    Box3 ball;
                    for (Vector3 p : places)
                        if ((p.x > 0) == (side == 1))
                            ball.add(p);
                    eyes[side] = {ball.middle(), ball.size().x / 2};
                }
        }
    }

    static const Sheet& of(const BodyMesh& body)
    {
        static const Sheet* sheets[2]; // as lasting as models
        const Sheet*& sheet = sheets[body.is_male];
        if (!sheet)
            sheet = new Sheet(body);
        return *sheet;
    }
};

bool is_on_head(int piece) { return piece == DressedMeshes::HEAD || piece == DressedMeshes::MASK; }

Color sample(const Pixels& picture, TexturePlace at)
{
    if (picture.is_empty())
        return WHITE;
    return picture.at(int(at.u * float(picture.width)), int(at.v * float(picture.height)));
}

// A cloth without the finest spots of its pattern.
struct Pattern {
    Pixels picture;
    Color color;
    float repeats_per_metre = 1;

    explicit Pattern(const Material& cloth) : color(cloth.albedo), repeats_per_metre(cloth.repeats_per_metre)
    {
        if (cloth.picture)
            picture = cloth.picture->read().halved().halved();
    }

    static const Pattern& of(int cloth)
    {
        static const Pattern patterns[] = {Pattern(*cloth_material(0)), Pattern(*cloth_material(1)),
            Pattern(*cloth_material(2)), Pattern(*cloth_material(3))};
        return patterns[clamp(cloth, 0, 3)];
    }

    // From three axes, as near by.
    Color at(Vector3 place) const
    {
        if (picture.is_empty())
            return color;
        auto part = [this](float metres) {
            const float repeats = metres * repeats_per_metre;
            return repeats - std::floor(repeats);
        };
        return sample(picture, {part(place.x + place.z), part(place.y)});
    }
};

Color times(Color a, Color b) { return {std::min(a.r * b.r, 1.f), std::min(a.g * b.g, 1.f), std::min(a.b * b.b, 1.f)}; }

class Painter {
public:
    Painter(const FarPicture& wanted, const BodyMesh& body)
        : _wanted(wanted)
        , _body(body)
        , _sheet(Sheet::of(body))
        , _picture(SIZE * 2, SIZE)
    {
    }

    // In pixels.
    Vector2 place(int piece, TexturePlace own) const
    {
        if (!is_on_head(piece))
            return {own.u * SIZE, own.v * SIZE};
        // A mask reaches further down than the head: there it looks as at its edge.
        own = {clamp(own.u, _sheet.from.u, _sheet.to.u), clamp(own.v, _sheet.from.v, _sheet.to.v)};
        const float size = (SIZE - 8) / std::max(_sheet.to.u - _sheet.from.u, _sheet.to.v - _sheet.from.v);
        return {SIZE + 4 + (own.u - _sheet.from.u) * size, 4 + (own.v - _sheet.from.v) * size};
    }

    // The left half has no use for the head's place: white, for all that has its colours by corner.
    Vector2 blank() const
    {
        return {(_sheet.from.u + _sheet.to.u) / 2 * SIZE, (_sheet.from.v * 0.7f + _sheet.to.v * 0.3f) * SIZE};
    }

    void paint(const DressedMeshes::Far& all)
    {
        const Surface& s = all.surface;
        auto paint_piece = [&](int piece, float beyond, bool covers) {
            if (has_far_picture(DressedMeshes::Piece(piece)))
                for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3)
                    if (all.pieces[s.indices[i]] == piece)
                        _paint(s, &s.indices[i], piece, beyond, covers);
        };
        for (int piece = 0; piece < DressedMeshes::PIECES; ++piece)               // from the skin outwards
            paint_piece(piece, piece == DressedMeshes::CARRIER ? 0.5f : 0, true); // no line of the shirt on its edge
        for (int piece = DressedMeshes::PIECES; piece-- > 0;)                     // what is free goes to the outermost
            paint_piece(piece, BEYOND, false);
        _widen();
        const Vector2 middle = blank();
        _picture.fill(int(middle.x) - 12, int(middle.y) - 8, 24, 16, WHITE);
    }

    Pixels take() { return std::move(_picture); }

private:
    static constexpr float BEYOND = 1.6f;

    // `beyond` its edges by that many pixels, over what is there or not: seams are seen with what lies next to them.
    void _paint(const Surface& s, const std::uint32_t* t, int piece, float beyond, bool covers)
    {
        const TexturePlace u[] = {s.texture_places[t[0]], s.texture_places[t[1]], s.texture_places[t[2]]};
        const Vector2 a = place(piece, u[0]), b = place(piece, u[1]), c = place(piece, u[2]);
        const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (std::fabs(area) < 1e-6f)
            return;
        auto first_pixel = [beyond](float x) { return std::max(int(std::floor(x - beyond)), 0); };
        const int left = first_pixel(std::min({a.x, b.x, c.x})), top = first_pixel(std::min({a.y, b.y, c.y}));
        const int right = std::min(int(std::max({a.x, b.x, c.x}) + beyond), SIZE * 2 - 1);
        const int bottom = std::min(int(std::max({a.y, b.y, c.y}) + beyond), SIZE - 1);
        // A pixel beyond an edge, as a share of the corner across from it.
        const float slack[] = {beyond * float((c - b).length()) / std::fabs(area),
            beyond * float((a - c).length()) / std::fabs(area), beyond * float((b - a).length()) / std::fabs(area)};
        struct Shares {
            float first, second, third;
        };
        auto shares_at = [&](float x, float y) -> Shares {
            const float second = ((x - a.x) * (c.y - a.y) - (y - a.y) * (c.x - a.x)) / area;
            const float third = ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) / area;
            return {1 - second - third, second, third};
        };
        auto is_inside = [&slack](const Shares& of) {
            return of.first >= -0.001f - slack[0] && of.second >= -0.001f - slack[1] && of.third >= -0.001f - slack[2];
        };
        auto place_of = [&](const Shares& of) {
            return s.places[t[0]] * of.first + s.places[t[1]] * of.second + s.places[t[2]] * of.third;
        };
        for (int y = top; y <= bottom; ++y)
            for (int x = left; x <= right; ++x) {
                const Shares middle = shares_at(float(x) + 0.5f, float(y) + 0.5f);
                if (piece == DressedMeshes::CARRIER && is_collar(place_of(middle)))
                    continue; // the shirt's stands up beside the straps
                const Color before = _picture.at(x, y);
                float share = 1;
                if (piece == DressedMeshes::CARRIER && covers) {
                    std::uint16_t& covered = _vest[std::size_t(y * SIZE + x)];
                    const int already = std::popcount(covered);
                    for (int i = 0; i < 16; ++i) {
                        const Shares part = shares_at(
                            float(x) + 0.125f + 0.25f * float(i % 4), float(y) + 0.125f + 0.25f * float(i / 4));
                        if (is_inside(part))
                            covered |= std::uint16_t(1 << i);
                    }
                    const int more = std::popcount(covered) - already;
                    if (more == 0)
                        continue;
                    share = before.a > 0 ? float(more) / float(16 - already) : 1;
                } else if (!is_inside(middle) || (!covers && before.a > 0))
                    continue;
                const TexturePlace own{u[0].u * middle.first + u[1].u * middle.second + u[2].u * middle.third,
                    u[0].v * middle.first + u[1].v * middle.second + u[2].v * middle.third};
                _picture.set(x, y, before.mixed(_color(piece, own, place_of(middle)), share));
            }
    }

    Color _color(int piece, TexturePlace own, Vector3 place) const
    {
        const FarPicture::Stuff& stuff = _wanted.stuffs[piece];
        if (piece == DressedMeshes::BODY)
            return times(sample(_sheet.skin, own), stuff.tint);
        if (is_on_head(piece)) {
            Color color = piece == DressedMeshes::MASK ? Pattern::of(stuff.cloth).at(place * MASK)
                                                       : _face(times(sample(_sheet.skin, own), stuff.tint), place);
            const Vector3 from_eyes = place - Vector3{0, _body.eye_height, 0};
            if (_wanted.lens.a > 0 && place.z > 0.02f && std::fabs(from_eyes.y) < 0.026f)
                color = color.mixed(_wanted.lens.alpha(1), _wanted.lens.a);
            return color;
        }
        return times(times(Pattern::of(stuff.cloth).at(place), stuff.tint),
            sample(piece == DressedMeshes::CARRIER ? _sheet.vest : _sheet.uniform, own));
    }

    // Balls and brows near by are meshes of their own.
    Color _face(Color skin, Vector3 p) const
    {
        if (p.z < 0.03f || std::fabs(p.y - _body.eye_height) > 0.05f)
            return skin;
        for (const Eye& eye : _sheet.eyes) {
            const float x = (p.x - eye.centre.x) / eye.radius, y = (p.y - eye.centre.y) / eye.radius;
            if (x * x + y * y * 5 > 1)
                continue;
            const float away = std::hypot(x, y);
            return away < 0.2f ? Color{0.05, 0.05, 0.05} : away < 0.5f ? _wanted.iris : Color{0.86, 0.84, 0.82};
        }
        const Box3& brows = _sheet.around_brows;
        if (p.y > brows.low.y - HAIR && p.y < brows.high.y + HAIR && std::fabs(p.x) < brows.high.x + HAIR)
            for (Vector3 hair : _sheet.brows)
                if ((hair.x - p.x) * (hair.x - p.x) + (hair.y - p.y) * (hair.y - p.y) < HAIR * HAIR)
                    return _wanted.brows;
        return skin;
    }

    // Smaller levels of the picture mix neighbours: what lies beside a piece must look like it.
    void _widen()
    {
        unsigned char* pixels = _picture.rgba.data();
        const std::size_t row = SIZE * 2 * 4, end = _picture.rgba.size();
        auto fill = [pixels](std::size_t at, std::size_t beside, std::size_t above) {
            if (pixels[at + 3] == 0)
                std::memcpy(pixels + at, pixels + (pixels[beside + 3] ? beside : above), 4);
        };
        for (std::size_t at = row; at < end; at += 4)
            fill(at, at - 4, at - row);
        for (std::size_t at = end - row; at > 0;)
            at -= 4, fill(at, at + 4, at + row);
    }

    const FarPicture& _wanted;
    const BodyMesh& _body;
    const Sheet& _sheet;
    Pixels _picture;
    // Which of a pixel's 16 parts the plate carrier covers: its edges would be stairs.
    std::vector<std::uint16_t> _vest = std::vector<std::uint16_t>(std::size_t(SIZE * SIZE));
};

} // namespace

void FarPicture::read_stuffs(const BodyMesh& body)
{
    Sheet::of(body);
    Pattern::of(0);
}

Pixels FarPicture::paint(const BodyMesh& body, DressedMeshes::Far (&versions)[DressedMeshes::FARS]) const
{
    Painter painter(*this, body);
    painter.paint(versions[0]);
    for (DressedMeshes::Far& version : versions) {
        Surface& s = version.surface;
        s.texture_places.resize(s.places.size());
        for (std::size_t i = 0; i < s.places.size(); ++i) {
            const int piece = version.pieces[i];
            const Vector2 at = has_far_picture(DressedMeshes::Piece(piece)) ? painter.place(piece, s.texture_places[i])
                                                                            : painter.blank();
            s.texture_places[i] = {float(at.x / (SIZE * 2)), float(at.y / SIZE)};
        }
    }
    return painter.take();
}
