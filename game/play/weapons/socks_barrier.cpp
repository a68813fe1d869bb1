#include "game/play/weapons/socks_barrier.h"

#include "base/value.h"
#include "game/core/layers.h"
#include "game/play/combat/foe.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"
#include "render/particles.h"

#include <algorithm>
#include <cmath>

constexpr float RADIUS = 5, HEIGHT = 3.5f, EDGE_MARGIN = 0.4f;
constexpr double BUILD_TIME = 3, ACTIVE_TIME = 120, FADE_TIME = 6, FLIGHT_TIME = 0.5;
constexpr double LET_OUT_TIME = 0.2; // after it became solid

// Else the ground would cut it off in straight lines.
static const SurfaceHook STINK{"stink", "", R"(
uniform vec4 ground;
void surface(inout Surface s)
{
    s.alpha *= smoothstep(0.0, 1.0, v_place.y - ground.x);
})"};

SocksBarrier::SocksBarrier(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , _origin(record.vector("o", record.vector("p")))
{
    join(SOCKS_BARRIERS);
}

bool SocksBarrier::is_solid() const { return _age >= BUILD_TIME && _age < BUILD_TIME + ACTIVE_TIME; }

void SocksBarrier::ready()
{
    _wall = &add<StaticBody>(Shape::cylinder(RADIUS, HEIGHT, UP * (HEIGHT / 2)), 0, "Wolke");
    if (has_display())
        _build_look();
}

// Each machine keeps out whom it moves itself: players their own figure, the server its enemies.
void SocksBarrier::step(double seconds)
{
    _age += seconds;
    if (_age >= BUILD_TIME + ACTIVE_TIME + (is_server() ? 0 : 3))
        return remove();
    _wall->layers = is_solid() ? SOCKS_BARRIER : 0;
    if (!is_solid())
        return;
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        _let_out(player);
    for (Foe& enemy : all(FOES))
        _let_out(enemy);
}

void SocksBarrier::_let_out(PhysicsBody& body)
{
    const Vector3 way = body.position - position;
    const float away = way.flat().length();
    // Later nobody gets in any more, but some begin a new life there.
    const bool grows = _age < BUILD_TIME + LET_OUT_TIME;
    const float margin = grows ? EDGE_MARGIN : -0.3f, top = HEIGHT + (grows ? 0.5f : -0.5f);
    const bool is_inside = away < RADIUS + margin && way.y > -1 && way.y < top;
    const auto known = std::find_if(
        _leaving.begin(), _leaving.end(), [&](const Handle<PhysicsBody>& one) { return one.get() == &body; });
    if (is_inside && known == _leaving.end()) {
        body.ignore(*_wall);
        _leaving.push_back(Handle<PhysicsBody>(&body));
    } else if (known != _leaving.end() && away >= RADIUS + EDGE_MARGIN) {
        body.heed(*_wall);
        _leaving.erase(known);
    }
}

void SocksBarrier::leave_world()
{
    for (const Handle<PhysicsBody>& body : _leaving)
        if (body)
            body->heed(*_wall);
    _leaving.clear();
}

// --- What one sees ------------------------------------------------------------------------------

void SocksBarrier::_build_look()
{
    auto cloth = share<Material>();
    cloth->albedo = {0.72, 0.68, 0.58};
    cloth->roughness = 1;
    for (int i = 0; i < 2; ++i) {
        MeshInstance& sock = add<MeshInstance>("Socke", share<Mesh>(make_box({0.1f, 0.07f, 0.28f})));
        sock.material = cloth;
        _socks.push_back(&sock);
    }
    auto puff = share<Material>();
    puff->picture = Texture::radial(64, {{0, 1}, {1, 0}});
    puff->blend = Material::ALPHA;
    puff->facing = Material::TO_CAMERA;
    puff->is_unshaded = true;
    puff->hook = &STINK;
    puff->set("ground", position.y);
    _cloud = &add<Particles>("Gestank", 80, 6);
    _cloud->position.y = 0.9f;
    _cloud->material = puff;
    _cloud->shadow = Visual::NONE;
    _cloud->spread = static_cast<float>(PI);
    _cloud->speed = {0.1f, 0.6f};
    _cloud->acceleration = {0, 0.08f, 0};
    _cloud->damping = {0.2f, 0.4f};
    _cloud->plate = {1, 1};
    _cloud->size = {3, 4.5f};
    constexpr Color STINK{0.5, 0.34, 0.16};
    _cloud->color_over_life
        = {{{0, STINK.alpha(0)}, {0.15f, STINK.alpha(0.28)}, {0.7f, STINK.alpha(0.22)}, {1, STINK.alpha(0)}}};
}

void SocksBarrier::frame(double)
{
    if (!_cloud)
        return;
    const double missing = 1 - std::min(_age / BUILD_TIME, 1.0);
    const float radius = static_cast<float>(1 + (RADIUS - 1) * (1 - missing * missing));
    _cloud->emits = _age < BUILD_TIME + ACTIVE_TIME - FADE_TIME;
    _cloud->from = {.shape = Particles::SPHERE, .half = Vector3{1, 1, 1} * (0.85f * radius)};

    const float flown = static_cast<float>(std::min(_age / FLIGHT_TIME, 1.0));
    const Vector3 from = _origin - position, to = UP * 0.1f;
    const Vector3 middle = from + (to - from) * flown + UP * (1.2f * std::sin(static_cast<float>(PI) * flown));
    for (std::size_t i = 0; i < _socks.size(); ++i) {
        const float side = i ? 1 : -1, turned = 9 * flown;
        _socks[i]->position = middle + Vector3{std::cos(turned), 0, -std::sin(turned)} * (0.07f * side);
        _socks[i]->rotation.y = turned - side * static_cast<float>(radians(12));
        _socks[i]->is_shown = _age < BUILD_TIME + ACTIVE_TIME;
    }
}
