#include "game/looks/clothing/badge_model.h"

#include "base/color_text.h"
#include "base/value.h"
#include "files/content.h"
#include "math/polygon.h"
#include "math/scalar.h"
#include "models/gltf_writer.h"
#include "models/texture.h"

#include <algorithm>
#include <cmath>

static constexpr float BORDER = 0.056f, CLOTH = 0.062f, SYMBOL = 0.097f; // how high they are

BadgeShape BadgeShape::read(const Record& section)
{
    BadgeShape shape;
    shape.form = section.text("form", shape.form);
    shape.symbol = section.text("symbol", shape.symbol);
    shape.picture = section.text("motiv");
    shape.width = clamp(section.number("breite", 1), 0.3, 1.4);
    shape.height = clamp(section.number("hoehe", 1), 0.3, 1.4);
    shape.cloth = color_of(section.text("stoff"), shape.cloth);
    shape.border = color_of(section.text("rand"), shape.border);
    shape.symbol_color = color_of(section.text("symbol_farbe"), shape.symbol_color);
    return shape;
}

static Outline outline_of(const BadgeShape& shape)
{
    const double w = shape.width / 2, h = shape.height / 2;
    if (shape.form == "eckig")
        return {{-w, -h}, {w, -h}, {w, h}, {-w, h}};
    if (shape.form == "raute")
        return {{0, -h}, {w, 0}, {0, h}, {-w, 0}};
    Outline outline;
    if (shape.form == "schild") {
        outline = {{-w, h}, {w, h}, {w, 0}};
        for (int k = 1; k < 12; ++k)
            outline.push_back({std::cos(PI * k / 12) * w, -std::sin(PI * k / 12) * h});
        outline.push_back({-w, 0});
        return outline;
    }
    for (int k = 0; k < 40; ++k)
        outline.push_back({std::cos(TAU * k / 40) * w, std::sin(TAU * k / 40) * h});
    return outline;
}

static std::vector<Outline> symbol_parts(const std::string& symbol)
{
    Outline part;
    if (symbol == "stern") {
        for (int k = 0; k < 10; ++k) {
            const double angle = PI / 2 + PI * k / 5, radius = k % 2 == 0 ? 0.3 : 0.13;
            part.push_back(Vector2{std::cos(angle), std::sin(angle)} * radius);
        }
        return {part};
    }
    if (symbol == "winkel")
        return {{{-0.28, -0.12}, {0, 0.1}, {0.28, -0.12}, {0.28, -0.02}, {0, 0.2}, {-0.28, -0.02}}};
    if (symbol == "kristall") {
        std::vector<Outline> parts;
        const double crystals[][3] = {{-0.5, 0.36, 0.07}, {0, 0.42, 0.085}, {0.5, 0.34, 0.07}}; // angle, length, half
        for (const auto& [angle, length, half] : crystals) {
            const Vector2 base{0, -0.2}, along{std::sin(-angle), std::cos(angle)}, side{along.y, -along.x};
            parts.push_back({base - side * half, base + side * half, base + along * length + side * (half * 0.6),
                base + along * length - side * (half * 0.6)});
        }
        return parts;
    }
    if (symbol == "stein") {
        for (int k = 0; k < 9; ++k) {
            const double angle = TAU * k / 9 + 0.2, radius = 0.27 * (0.8 + 0.4 * std::fabs(std::sin(2.3 * k)));
            part.push_back({std::cos(angle) * radius, std::sin(angle) * radius * 0.85});
        }
        return {part};
    }
    if (symbol == "schnur") { // a ring of pieces, and a tassel
        std::vector<Outline> parts{{{-0.05, -0.2}, {0.05, -0.2}, {0.07, -0.42}, {-0.07, -0.42}}};
        for (int k = 0; k < 32; ++k) {
            const Vector2 a{std::cos(TAU * k / 32), std::sin(TAU * k / 32)};
            const Vector2 b{std::cos(TAU * (k + 1) / 32), std::sin(TAU * (k + 1) / 32)};
            parts.push_back({a * 0.21, a * 0.29, b * 0.29, b * 0.21});
        }
        return parts;
    }
    if (symbol == "wappen") {
        part = {{-0.22, 0.22}, {0.22, 0.22}, {0.22, -0.02}};
        for (int k = 1; k < 8; ++k)
            part.push_back({0.22 * std::cos(PI * k / 8), -0.02 - 0.26 * std::sin(PI * k / 8)});
        part.push_back({-0.22, -0.02});
        return {part};
    }
    return {};
}

static void add_prism(Surface& to, Outline outline, float from, float height, Color color)
{
    if (signed_area(outline) < 0)
        std::reverse(outline.begin(), outline.end());
    auto at = [](Vector2 p, float z) { return Vector3{float(p.x), float(p.y), z}; };
    auto add = [&to, color](std::initializer_list<Vector3> places, Vector3 normal) {
        const std::uint32_t first = static_cast<std::uint32_t>(to.places.size());
        to.places.insert(to.places.end(), places);
        to.normals.resize(to.places.size(), normal);
        to.colors.resize(to.places.size(), ByteColor(color));
        return first;
    };
    std::vector<int> corners;
    triangulate(outline, corners);
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const std::uint32_t first = add(
            {at(outline[corners[i]], height), at(outline[corners[i + 1]], height), at(outline[corners[i + 2]], height)},
            {0, 0, 1});
        to.indices.insert(to.indices.end(), {first, first + 2, first + 1});
        const std::uint32_t below
            = add({at(outline[corners[i]], from), at(outline[corners[i + 1]], from), at(outline[corners[i + 2]], from)},
                {0, 0, -1});
        to.indices.insert(to.indices.end(), {below, below + 1, below + 2});
    }
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        const std::uint32_t first = add({at(a, from), at(b, from), at(b, height), at(a, height)},
            normalized(Vector3{float(b.y - a.y), float(a.x - b.x), 0}));
        to.indices.insert(to.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
    }
}

static Shared<Material> material_of(const char* name, float roughness, float metallic)
{
    auto material = share<Material>();
    material->name = name;
    material->roughness = roughness;
    material->metallic = metallic;
    material->sides = Material::BOTH;
    return material;
}

// Nothing when the file is missing.
static Surface picture_on(const BadgeShape& shape)
{
    Surface surface;
    const std::string file = "textures/andenken/motive/" + shape.picture;
    if (shape.picture.empty() || !is_content_name(file) || !has_content(file))
        return surface;
    const float x = float(shape.width) * 0.31f, y = float(shape.height) * 0.31f, z = CLOTH + 0.002f;
    surface.add_quad({-x, -y, z}, {-x, y, z}, {x, y, z}, {x, -y, z});
    surface.material = material_of("Motiv", 0.8f, 0);
    surface.material->picture = Texture::load(file);
    surface.material->blend = Material::CUT_OUT;
    return surface;
}

Shared<Mesh> make_badge(const BadgeShape& shape)
{
    static const Shared<Material> BORDER_MATERIAL = material_of("Rand", 0.7f, 0.2f);
    static const Shared<Material> CLOTH_MATERIAL = material_of("Stoff", 0.95f, 0);
    static const Shared<Material> SYMBOL_MATERIAL = material_of("Symbol", 0.4f, 0.5f);
    constexpr double RIM = 0.24;
    Surface border, cloth, symbol;
    Outline outline = outline_of(shape);
    add_prism(border, outline, 0, BORDER, shape.border);
    for (Vector2& p : outline)
        p = {p.x * std::max(1 - RIM / shape.width, 0.5), p.y * std::max(1 - RIM / shape.height, 0.5)};
    add_prism(cloth, outline, 0, CLOTH, shape.cloth);
    border.material = BORDER_MATERIAL;
    cloth.material = CLOTH_MATERIAL;
    for (const Outline& part : symbol_parts(shape.symbol))
        add_prism(symbol, part, CLOTH, SYMBOL, shape.symbol_color);
    symbol.material = SYMBOL_MATERIAL;
    if (shape.symbol == "motiv")
        symbol = picture_on(shape);
    auto mesh = share<Mesh>(std::move(border));
    mesh->surfaces.push_back(std::move(cloth));
    if (!symbol.indices.empty())
        mesh->surfaces.push_back(std::move(symbol));
    return mesh;
}

bool write_badge(const BadgeShape& shape, const std::string& path)
{
    Model model;
    model.parts.push_back({.name = "Patch"});
    const Shared<Mesh> badge = make_badge(shape);
    for (Surface& surface : badge->surfaces) {
        for (ByteColor& color : surface.colors) // where model files keep the roughness
            color.a = ByteColor(BLACK.alpha(surface.material->roughness)).a;
        const std::string name = surface.material->name;
        model.parts.push_back({.name = name, .parent = 0, .mesh = share<Mesh>(std::move(surface))});
    }
    return write_model(path, model);
}
