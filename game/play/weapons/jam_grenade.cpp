#include "game/play/weapons/jam_grenade.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/combat/world_effects.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/synchronizer.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr const char* LAMP = "Leuchte";
constexpr float THROWN_SIZE = 1.4f; // else nobody would find it in the grass

struct Kind {
    const char* name;
    Color color;
    bool is_box; // a small transmitter instead of a can
    float lamp_energy, light_energy, light_range;
};
constexpr Kind KINDS[] = {
    {"nacht", {0.85, 0.12, 0.08}, false, 1.2f, 0.7f, 3},
    {"waerme", {1.0, 0.66, 0.1}, false, 1.2f, 0.7f, 3},
    {"enemy", {0.15, 0.4, 1.0}, true, 2.0f, 0.35f, 1.6f},
};

const Kind& kind_of(std::string_view name)
{
    const Kind* found
        = std::find_if(std::begin(KINDS), std::end(KINDS), [&](const Kind& row) { return row.name == name; });
    return found == std::end(KINDS) ? KINDS[0] : *found;
}

enum Stuff { BODY, BAND, GLOW };
struct Piece {
    Stuff stuff;
    Vector3 size; // a cylinder: radius, height
    Vector3 place;
    bool is_round;
};
constexpr Piece CAN[] = {
    {BODY, {0.027f, 0.09f}, {}, true},
    {BAND, {0.029f, 0.012f}, {0, -0.028f, 0}, true},
    {BAND, {0.029f, 0.012f}, {0, 0.028f, 0}, true},
    {BODY, {0.014f, 0.022f}, {0, 0.054f, 0}, true},
    {BODY, {0.008f, 0.07f, 0.012f}, {0.03f, 0.026f, 0}, false}, // the lever
    {GLOW, {0.0278f, 0.026f}, {}, true},
};
constexpr Piece TRANSMITTER[] = {
    {BODY, {0.09f, 0.045f, 0.065f}, {}, false},
    {BAND, {0.092f, 0.012f, 0.067f}, {0, -0.006f, 0}, false},
    {BODY, {0.004f, 0.06f}, {-0.03f, 0.05f, -0.015f}, true}, // its aerial
    {GLOW, {0.011f, 0.012f}, {0.018f, 0.028f, 0}, true},
};

// Green and blue mean "glows" to the goggles' picture; lightning runs over it eleven times a second.
const SurfaceHook DOME{"jammer_dome", "", R"(
float lattice(vec3 p) { return fract(sin(dot(p, vec3(127.1, 311.7, 74.7))) * 43758.5453); }
float smooth_noise(vec3 p)
{
    vec3 cell = floor(p), at = fract(p);
    at = at * at * (3.0 - 2.0 * at);
    vec2 o = vec2(0.0, 1.0);
    vec4 low = vec4(lattice(cell), lattice(cell + o.yxx), lattice(cell + o.xyx), lattice(cell + o.yyx));
    vec4 high = vec4(lattice(cell + o.xxy), lattice(cell + o.yxy), lattice(cell + o.xyy), lattice(cell + o.yyy));
    vec4 c = mix(low, high, at.z);
    return mix(mix(c.x, c.y, at.x), mix(c.z, c.w, at.x), at.y);
}
void surface(inout Surface s)
{
    float now = floor(seconds() * 11.0);
    vec3 p = v_local * 0.22 + mod(now * vec3(3.7, 1.3, 2.9), 289.0);
    float n = 0.65 * smooth_noise(p) + 0.35 * smooth_noise(p * 2.7);
    float line = 1.0 - clamp(abs(n - 0.5) * 7.0, 0.0, 1.0);
    line *= line;
    line *= line * step(0.55, smooth_noise(v_local * 0.07 + mod(now * 5.1, 289.0)));
    float pulse = 0.38 + 0.08 * sin(7.0 * seconds() + 0.5 * v_local.y);
    s.albedo = to_linear(vec3(0.0, 1.0, min(pulse + 0.75 * line, 1.0)));
})"};

} // namespace

bool JamGrenade::is_kind(std::string_view kind) { return kind_of(kind).name == kind; }

Owned<Node3D> JamGrenade::build_model(std::string_view kind)
{
    const Kind& row = kind_of(kind);
    Shared<Material> stuffs[] = {share<Material>(), share<Material>(), share<Material>()};
    stuffs[BODY]->albedo = {0.13, 0.14, 0.13};
    stuffs[BODY]->metallic = stuffs[BODY]->roughness = 0.5f;
    stuffs[BAND]->albedo = row.color.darkened(0.25);
    stuffs[GLOW]->albedo = stuffs[GLOW]->emission = row.color;
    stuffs[GLOW]->emission_energy = row.lamp_energy;

    auto model = make<Node3D>("Stoerer");
    const auto build = [&](const auto& pieces) {
        for (const Piece& piece : pieces) {
            Surface shape
                = piece.is_round ? make_cylinder(piece.size.x, piece.size.x, piece.size.y, 20) : make_box(piece.size);
            MeshInstance& part
                = model->add<MeshInstance>(piece.stuff == GLOW ? LAMP : "Teil", share<Mesh>(std::move(shape)));
            part.position = piece.place;
            part.material = stuffs[piece.stuff];
        }
    };
    row.is_box ? build(TRANSMITTER) : build(CAN);
    return model;
}

JamGrenade::JamGrenade(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , kind(record.text("k", "nacht"))
    , _duration(record.number("s", DURATION))
    , _thrown{{.velocity = record.vector("v"), .radius = 0.04f, .mask = WORLD}}
{
    join(JAMMERS);
    static const Fields<Jam> JAM = {{":position", &Jam::position}, {":jam_age", &Jam::age}};
    sync(_jam, JAM, {.mode = ALWAYS}, [this](const Jam&) {
        if (!is_server())
            position = _jam.position;
    });
}

void JamGrenade::ready()
{
    _thrown.ball.position = _jam.position = _shown_at = position;
    if (has_display())
        _build_look();
}

void JamGrenade::step(double seconds)
{
    if (!is_server())
        return;
    const bool goes_off = _thrown.fly(physics(*this), seconds);
    position = _jam.position = _thrown.ball.position;
    if (goes_off) {
        _jam.age = 0;
        world_of(*this).part<WorldEffects>()->server_sound("flashlight_click", position, 20);
    } else if (_jam.age >= 0 && (_jam.age += static_cast<float>(seconds)) >= _duration) {
        remove();
    }
}

// --- What one sees ------------------------------------------------------------------------------

void JamGrenade::_build_look()
{
    const Kind& row = kind_of(kind);
    _model = &adopt(build_model(kind));
    _model->scale = Vector3{1, 1, 1} * THROWN_SIZE;
    _model->rotation.z = row.is_box ? 0 : static_cast<float>(PI / 2); // cans roll
    _lamp = _model->find<Node3D>(LAMP);
    _light = &add<PointLight>("Licht");
    _light->position.y = 0.2f;
    _light->color = row.color;
    _light->energy = row.light_energy;
    _light->range = row.light_range;
    if (!row.is_box)
        return;
    auto glow = share<Material>();
    glow->is_unshaded = true;
    glow->has_fog = false;
    glow->hook = &DOME;
    _dome = &add<MeshInstance>("Kuppel", share<Mesh>(make_sphere(DOME_RADIUS, 64, 24, true)));
    _dome->material = glow;
    _dome->shadow = Visual::NONE;
}

void JamGrenade::frame(double)
{
    if (!_model)
        return;
    const Vector3 moved = position - std::exchange(_shown_at, position);
    if (!_dome && moved.flat().length() > 0.001f) {
        _model->rotation.y = yaw_of(moved);
        _model->rotation.x
            = static_cast<float>(wrapped_angle(_model->rotation.x - moved.length() / _thrown.ball.radius));
    }
    const bool blinks = _dome && std::fmod(_jam.age, 1.0f) >= 0.5f;
    _lamp->is_shown = _light->is_shown = is_active() && !blinks;
    if (_dome)
        _dome->is_shown = shows_dome && is_active();
}
