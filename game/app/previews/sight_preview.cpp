#include "game/app/previews/sight_preview.h"

#include "base/random.h"
#include "base/text.h"
#include "game/app/previews/lookout.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/teams.h"
#include "game/looks/figures/character_figure.h"
#include "game/people/ai/cat_figure.h"
#include "game/play/weapons/lamp_light.h"
#include "game/screen/sight/sight_gear.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

namespace {

constexpr const char* NAMES[] = {"Aus", "Nachtsicht", "Wärmebild", "Enemy-Sicht"};
constexpr Color MARK{0, 1, 0.85}, TEAMLESS{0.5, 0.5, 0.5};
constexpr Vector3 LAMP{0.14f, 0.03f, -0.1f};

struct Person {
    Vector3 place;
    const char* look; // empty: a classic soldier
    int team;
    const char* caption;
    bool is_cloaked = false;
};
constexpr Person PEOPLE[] = {
    {{-1.6f, 0, -5}, "sex=m carrier=0 helm=1", Teams::BLUE, "Spieler Blau"},
    {{-0.4f, 0, -5.6f}, "sex=w carrier=0 helm=0", Teams::YELLOW, "Spielerin Gelb"},
    {{1.5f, 0, -6.5f}, "", Teams::RED, "Geist"},
    {{-3.4f, 0, -7}, "sex=m outfit=2 goggles=-1", -1, "NPC"},
    {{3.9f, 0, -10.5f}, "sex=m carrier=0 helm=2", Teams::RED, "hinter Rauch"},
    {{-5.2f, 0, -10.2f}, "sex=w carrier=0 helm=3", Teams::GREEN, "hinter Mauer"},
    {{-2.6f, 0, -10}, "sex=m carrier=0 helm=-1", Teams::BLUE, "Tarnumhang", true},
};

struct Block {
    Vector3 middle, size;
    Color color;
};
constexpr Block BLOCKS[] = {
    {{1, 3, -22}, {14, 6, 1}, {0.55, 0.5, 0.44}},               // a house
    {{-5.2f, 1.2f, -9}, {3.2f, 2.4f, 0.3f}, {0.5, 0.42, 0.38}}, // a wall
    {{2, 0.01f, -10}, {3, 0.02f, 40}, {0.2, 0.2, 0.21}},        // the road
    {{5.5f, 2, -8}, {0.12f, 4, 0.12f}, {0.3, 0.3, 0.32}},       // the lamp's post
};

MeshInstance& add_shape(Node& parent, const char* name, Surface shape, Color color)
{
    MeshInstance& part = parent.add<MeshInstance>(name, share<Mesh>(std::move(shape)));
    part.material = share<Material>();
    part.material->albedo = color;
    return part;
}

// Through their holes one sees the warmth of whoever stands among them.
const SurfaceHook LEAVES{"sight_leaves", "", R"(
uniform vec4 holes;
void surface(inout Surface s)
{
    vec2 square = floor(gl_FragCoord.xy / 3.0);
    s.alpha = 1.0 - holes.x * mod(square.x + square.y, 2.0);
})"};

struct Range {
    double least, most;
};

} // namespace

void SightPreview::ready()
{
    _air = &add_studio(*this, {.sun_pitch = -55, .sun_yaw = 35, .floor = {0.3, 0.34, 0.26}, .floor_size = 120});
    find<DirectionalLight>()->color = {0.6, 0.7, 1};
    _eye = &add<Lookout>(Vector3{0, 1.65f, 0}, Lookout::Manner{Lookout::LEFT, -0.003, 0.7});
    _eye->field_of_view = 70;
    _eye->set_turn(0, -0.06);
    _lamp = &LampLight::add_light(*_eye);
    _build_street();
    _add_people();
    _filter = &add<SightFilter>();
    _coats.warm(SightPaint::CLOAKED, 0.3f);
    _text = &add_caption(*this, "");
    _show(SightMode::OFF, false);
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        if (event.is_key(Keys::TAB))
            _show(SightMode((int(_mode) + 1) % int(std::size(NAMES))), _is_lamp_on);
        else if (event.is_key(Keys::L))
            _show(_mode, !_is_lamp_on);
        else
            return false;
        return true;
    });
    add<PictureSeries>(
        std::vector<std::string>{"0_aus", "1_nachtsicht", "2_waermebild", "3_enemysicht", "4_nachtsicht_lampe"},
        [this](int i) {
            for (Node3D* caption : _captions)
                caption->is_shown = false;
            _show(i < 4 ? SightMode(i) : SightMode::NIGHT, i == 4);
        },
        20);
}

void SightPreview::_build_street()
{
    for (const Block& block : BLOCKS)
        add_shape(*this, "Mauer", make_box(block.size), block.color).position = block.middle;
    for (int i = 0; i < 12; ++i)
        add_shape(*this, "Fenster", make_box({1, 1.2f, 0.1f}), {0.04, 0.05, 0.07}).position
            = {-4.f + 2 * float(i % 6), i < 6 ? 1.8f : 4.4f, -21.5f};
    for (const Vector3 place : {Vector3{-8, 0, -14}, {8.5f, 0, -16}}) {
        add_shape(*this, "Stamm", make_cylinder(0.2f, 0.14f, 3), {0.3, 0.22, 0.15}).position = place + UP * 1.5f;
        add_shape(*this, "Krone", make_ball({1.7f, 2, 1.7f}), {0.12, 0.22, 0.1}).position = place + UP * 4.2f;
    }
    PointLight& lantern = add<PointLight>("Laterne");
    lantern.position = {5.5f, 4, -8};
    lantern.color = {1, 0.8, 0.5};
    lantern.energy = 1.4f;
    lantern.range = 8;

    Label3D& text = add<Label3D>("Schrift", "✖  HIER GRABEN");
    text.position = {1, 1.8f, -21.2f};
    text.color = MARK;
    text.is_bold = true;
    text.metres_per_pixel = 0.011f;
    _marks.push_back(&text);
    for (int i = 0; i < 6; ++i) {
        MeshInstance& foot = add_shape(*this, "Spur", make_floor(0.14f, 0.34f), MARK);
        foot.material->is_unshaded = true;
        foot.position = {1 + (i % 2 ? 0.14f : -0.14f), 0.03f, -14.f - float(i)};
        _marks.push_back(&foot);
    }
}

void SightPreview::_add(Owned<Node3D> thing, Vector3 place, double yaw, Kind kind, const char* caption)
{
    Node3D& node = adopt(std::move(thing));
    node.position = place;
    node.rotation.y = float(yaw);
    _subjects.push_back({&node, kind});
    Label3D& label = add<Label3D>("Schild", caption);
    label.position = place + UP * 2.1f;
    label.outline = 8;
    label.size = 36;
    _captions.push_back(&label);
}

void SightPreview::_add_people()
{
    for (const Person& person : PEOPLE) {
        Owned<CharacterFigure> figure = CharacterFigure::make({.look = person.look,
            .player_color = {0.3, 0.32, 0.25},
            .team_color = person.team < 0 ? CLEAR : Teams::color(person.team),
            .face = int(_subjects.size())});
        CharacterFigure& who = *figure;
        _add(std::move(figure), person.place, PI, person.is_cloaked ? CLOAKED : WARM, person.caption);
        _subjects.back().figure = &who;
        _subjects.back().team = person.team;
    }
    _add(::make<CatFigure>(CatFigure::DUZIDE), {0.7f, 0, -4}, 0.65 * PI, WARM, "Katze");
    _add_enemy({3, 0, -6}, "Enemy");
    _add_enemy({-1, 0, -13}, "Enemy weit");
    const auto grey = share<Material>();
    grey->albedo = {0.3, 0.3, 0.32, 0.4};
    grey->blend = Material::ALPHA;
    _leaves->albedo = {0.09, 0.17, 0.07};
    _leaves->blend = Material::CUT_OUT;
    _leaves->hook = &LEAVES;
    Random random(7);
    const auto ball = share<Mesh>(make_sphere(1));
    const auto heap = [&](const char* name, int count, Vector3 middle, Vector3 half, Range sizes,
                          const Shared<Material>& material) {
        Node3D& all = add<Node3D>(name);
        all.position = middle;
        for (int i = 0; i < count; ++i) {
            MeshInstance& part = all.add<MeshInstance>("", ball);
            part.material = material;
            part.shadow = Visual::NONE;
            const auto aside = [&](float most) { return float(random.real(-most, most)); };
            part.position = {aside(half.x), aside(half.y), aside(half.z)};
            part.scale = Vector3{1, 1, 1} * float(random.real(sizes.least, sizes.most));
        }
        return &all;
    };
    _smoke = heap("Rauch", 26, {3.5f, 1.1f, -9}, {1.2f, 0.9f, 0.8f}, {0.4, 0.8}, grey);
    heap("Busch", 40, {-2.6f, 0.9f, -10}, {0.6f, 0.75f, 0.6f}, {0.15, 0.35}, _leaves);
}

void SightPreview::_add_enemy(Vector3 place, const char* caption)
{
    auto enemy = ::make<Node3D>("Enemy");
    const struct {
        Surface shape;
        Vector3 place;
        Color color;
        float glow;
    } PARTS[] = {{make_capsule(0.32f, 1.7f), {0, 0.85f, 0}, {0.35, 0.05, 0.05}, 0.4f},
        {make_sphere(0.14f), {0, 1.42f, 0.24f}, {1, 0.85, 0.1}, 3}, {make_sphere(0.06f), {0, 1.42f, 0.35f}, BLACK, 0}};
    for (const auto& part : PARTS) {
        MeshInstance& mesh = add_shape(*enemy, "Teil", part.shape, part.color);
        mesh.position = part.place;
        mesh.material->emission = part.color;
        mesh.material->emission_energy = part.glow;
    }
    _add(std::move(enemy), place, 0, ENEMY, caption);
}

void SightPreview::_show(SightMode mode, bool has_lamp)
{
    _mode = mode;
    _is_lamp_on = has_lamp;
    const bool is_thermal = mode == SightMode::THERMAL, is_enemy = mode == SightMode::ENEMY;
    const bool is_even = is_thermal || is_enemy; // heat needs no light
    _filter->show(mode);
    _text->text(format("%s     [TAB] weiter   [L] Lampe %s", NAMES[int(mode)], has_lamp ? "an" : "aus"));
    _air->background_color = is_even ? Color{0.3, 0.32, 0.34} : Color{0.012, 0.018, 0.035};
    _air->ambient = is_even ? WHITE : Color{0.35, 0.42, 0.65};
    _air->ambient_energy = is_even ? 0.7f : 0.22f;
    find<DirectionalLight>()->energy = is_even ? 0.25f : 0.07f;
    _lamp->is_shown = has_lamp;

    _coats.restore();
    for (const Subject& subject : _subjects) {
        if (subject.figure && subject.team >= 0)
            subject.figure->set_team_color(mode == SightMode::NIGHT ? TEAMLESS : Teams::color(subject.team));
        if (is_thermal)
            _coats.paint(*subject.node,
                subject.kind == ENEMY         ? SightPaint::COLD
                    : subject.kind == CLOAKED ? SightPaint::CLOAKED
                                              : SightPaint::WARM);
        else if (is_enemy)
            _coats.paint(*subject.node, subject.kind == ENEMY ? SightPaint::GLOWING : SightPaint::FAINT);
    }
    _smoke->is_shown = !is_thermal;
    _leaves->set("holes", is_thermal);
    for (Node3D* mark : _marks)
        mark->is_shown = is_enemy;
}

void SightPreview::frame(double seconds)
{
    for (const Subject& subject : _subjects)
        if (subject.figure)
            subject.figure->update(seconds, {});
        else if (auto* cat = dynamic_cast<CatFigure*>(subject.node))
            cat->update(seconds, 0);
    LampLight::shine(*_lamp, Transform::looking(_eye->to_world(LAMP), _eye->to_world(LAMP + Vector3{0, 0, -1})),
        LampLight::LEVELS[0]);
}
