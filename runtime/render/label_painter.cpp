#include "render/label_painter.h"

#include "gui/painter.h"
#include "math/scalar.h"
#include "render/label3d.h"
#include "render/light_list.h"
#include "scene/outer.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <epoxy/gl.h>

struct Label3D::Lines {
    struct Line {
        std::vector<FontBook::Letter> letters;
        float width = 0; // for text of size 1
    };
    std::vector<Line> lines;

    // What they were laid out for.
    std::string text;
    float spacing = 0;
    bool is_bold = false;
};

Label3D::Label3D(std::string name, std::string text)
    : Node3D(std::move(name))
    , text(std::move(text))
    , _laid_out(make<Lines>())
{
    join(LABELS);
}

Label3D::~Label3D() = default;

const Label3D::Lines& Label3D::_lines() const
{
    Lines& known = *_laid_out;
    const float between = spacing / std::max(size, 1.f);
    if (known.text == text && known.spacing == between && known.is_bold == is_bold)
        return known;
    known = {{}, text, between, is_bold};
    TextStyle style;
    style.bold = is_bold;
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t to = std::min(text.find('\n', from), text.size());
        Lines::Line line;
        Painter::fonts().shape(std::string_view(text).substr(from, to - from), style, line.letters);
        for (FontBook::Letter& letter : line.letters)
            line.width += letter.advance += between;
        line.width -= line.letters.empty() ? 0 : between;
        known.lines.push_back(std::move(line));
        from = to + 1;
    }
    return known;
}

namespace {

Vector3 xyz(const FourFloats& v) { return {v.x, v.y, v.z}; }

// How bright paint looks there: the same sum as in surface.glsl, without shadows.
float light_at(Vector3 place, Vector3 normal, const FrameBlock& frame, const LightList& lights)
{
    Vector3 light = xyz(frame.ambient) + xyz(frame.sun_light) * std::max(dot(normal, xyz(frame.sun_direction)), 0.f);
    for (std::size_t i = 0; i + 2 < lights.lamps.size(); i += 3) {
        const Vector3 way = xyz(lights.lamps[i]) - place;
        const float range = lights.lamps[i].w, share = way.length_squared() / (range * range), left = 1 - share * share;
        if (range > 0 && left > 0)
            light += xyz(lights.lamps[i + 1])
                * (left * left / std::sqrt(1 + way.length_squared()) * std::max(dot(normalized(way), normal), 0.f));
    }
    const float x = frame.look.x * dot(light, {0.3f, 0.59f, 0.11f}) * 0.8f;
    return std::pow(std::min(x * (2.51f * x + 0.03f) / (x * (2.43f * x + 0.59f) + 0.14f), 1.f), 1 / 2.2f);
}

} // namespace

float text_width(const Label3D& label)
{
    float widest = 0;
    for (const Label3D::Lines::Line& line : label._lines().lines)
        widest = std::max(widest, line.width);
    return widest * label.size * label.metres_per_pixel;
}

LabelPainter::LabelPainter()
{
    glGenVertexArrays(1, &_vertex_array);
    glGenBuffers(1, &_buffer);
    glBindVertexArray(_vertex_array);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    auto at = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Corner), at(offsetof(Corner, place)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), at(offsetof(Corner, u)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner), at(offsetof(Corner, color)));
    glVertexAttribPointer(3, 2, GL_FLOAT, false, sizeof(Corner), at(offsetof(Corner, grown)));
    for (unsigned i = 0; i < 4; ++i)
        glEnableVertexAttribArray(i);
}

LabelPainter::~LabelPainter()
{
    glDeleteVertexArrays(1, &_vertex_array);
    glDeleteBuffers(1, &_buffer);
}

void LabelPainter::bind()
{
    _field.texture();
    glBindVertexArray(_vertex_array);
}

void LabelPainter::_add(const Label3D& label, const Transform& place, float opacity, float light)
{
    const std::vector<Label3D::Lines::Line>& lines = label._lines().lines;
    const float em = label.size * label.metres_per_pixel, line_height = 1.25f;
    // All outlines first: the next letter's would cover the last letter.
    for (bool is_outline : {true, false}) {
        if (is_outline && (label.outline <= 0 || label.outline_color.a <= 0))
            continue;
        const float grown
            = is_outline ? std::min(label.outline / 2 * LetterField::SIZE / label.size, LetterField::REACH - 1.f) : 0;
        const Color c = is_outline ? label.outline_color : label.color;
        const ByteColor color = Color(c.r * light, c.g * light, c.b * light, c.a * opacity);
        // The middle of all capitals stands at the node.
        float y = (static_cast<float>(lines.size()) - 1) * line_height / 2 - 0.36f;
        for (const Label3D::Lines::Line& line : lines) {
            float x = label.align == Label3D::LEFT ? 0 : label.align == Label3D::RIGHT ? -line.width : -line.width / 2;
            for (const FontBook::Letter& letter : line.letters) {
                const LetterField::Letter& field = _field.letter(letter);
                const float left = x + letter.x + field.left, top = y + letter.y + field.top;
                x += letter.advance;
                if (field.width <= 0)
                    continue;
                auto corner = [&](float right, float down) {
                    const Vector3 at{(left + right * field.width) * em, (top - down * field.height) * em, 0};
                    _corners.push_back({place * at, field.u + right * field.wide, field.v + down * field.high, color,
                        grown, label.tests_depth ? 0.f : 1.f});
                };
                for (auto [right, down] :
                    {std::pair{0.f, 1.f}, {0.f, 0.f}, {1.f, 0.f}, {0.f, 1.f}, {1.f, 0.f}, {1.f, 1.f}})
                    corner(right, down);
            }
            y -= line_height;
        }
    }
}

int LabelPainter::prepare(
    Tree& tree, const OffscreenView* view, const FrameBlock& frame, const LightList& lights, unsigned layers)
{
    struct Shown {
        const Label3D* label;
        Transform place;
        float distance, opacity;
    };
    std::vector<Shown> shown;
    const Vector3 eye = xyz(frame.camera), ahead = xyz(frame.camera_forward);
    const HiddenSigns& signs = tree.keep<HiddenSigns>();
    const Node* last_parent = nullptr; // a town's signs are neighbours
    Transform outer;
    for (Label3D& label : tree.root().all(LABELS)) {
        if (label.text.empty() || !label.is_shown || !(label.layers & layers) || label.color.a <= 0
            || label._view(label) != view)
            continue;
        if (label.parent() != last_parent) {
            last_parent = label.parent();
            const Node3D* above = outer_of(label);
            outer = above ? above->world() : Transform();
        }
        const Vector3 at = outer * label.position;
        const float distance = at.distance(eye), depth = dot(at - eye, ahead);
        if (depth <= 0 || (label.to > 0 && distance >= label.to) || !label.is_shown_in_world())
            continue;
        Transform place = outer * label.local();
        if (label.facing == Label3D::CAMERA) {
            const float nearness = label.keeps_screen_size ? depth
                : label.grows_until > 0                    ? std::min(depth / label.grows_until, 1.f)
                                                           : 1;
            const float size = place.scale().y * nearness;
            place
                = Transform::from_axes(xyz(frame.camera_right) * size, xyz(frame.camera_up) * size, -ahead * size, at);
        } else if (signs.is_hidden && signs.is_hidden(eye, at)) {
            continue;
        } else if (dot(place.axis(2), eye - at) <= 0) {
            if (!label.is_two_sided)
                continue;
            place = place * Transform::of({}, {0, static_cast<float>(PI), 0});
        }
        float opacity = label.to > 0 && label.fade > 0 ? std::min((label.to - distance) / label.fade, 1.f) : 1;
        if (label.is_lit) // paint on a thing pales in fog as the thing does
            opacity *= std::exp(-distance * frame.fog.w);
        shown.push_back({&label, place, distance, opacity});
    }
    std::sort(shown.begin(), shown.end(), [](const Shown& a, const Shown& b) { return a.distance > b.distance; });
    _corners.clear();
    for (const Shown& s : shown)
        _add(*s.label, s.place, s.opacity,
            s.label->is_lit ? light_at(s.place.place(), normalized(s.place.axis(2)), frame, lights) : 1);
    if (!_corners.empty()) {
        glBindBuffer(GL_ARRAY_BUFFER, _buffer);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_corners.size() * sizeof(Corner)), _corners.data(),
            GL_STREAM_DRAW);
    }
    return static_cast<int>(_corners.size());
}
