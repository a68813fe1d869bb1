#include "game/app/previews/shock_preview.h"

#include "base/text.h"
#include "game/app/previews/lookout.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/item_kinds.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/looks/effects/shock_effects.h"
#include "game/looks/figures/glow_gun.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "gui/painter.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "render/environment.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "render/static_batch.h"
#include "scene/tree.h"
#include "system/main_loop.h"

#include <algorithm>

namespace {

constexpr double BALL_INTERVAL = 1, MESSAGE_TIME = 2.5, FLASH_TIME = 0.25;
constexpr float AIM_DISTANCE = 30;
constexpr Vector3 EYE{0, 1.6f, 0}, IN_HAND{0.2f, -0.22f, -0.5f};
constexpr Color BLUE{0.2, 0.55, 1.0}, LIGHT_BLUE{0.65, 0.85, 1.0}, GRID{0.1, 0.25, 0.45};
constexpr Color FIGURE{0.55, 0.6, 0.3}, STRUCK{0.4, 0.8, 1.0}, DEAD{0.2, 0.2, 0.2};
constexpr ItemKind GUNS[] = {ItemKind::SHOCK_BLACK, ItemKind::SHOCK_TAN};

struct Block {
    Vector3 middle, size;
};
constexpr Block COVER[] = {{{-6, 2, -18}, {2, 4, 2}}, {{8, 2, -26}, {2, 4, 2}}, {{0, 1.5f, -48}, {24, 3, 1}}};
constexpr Vector3 TARGETS[] = {{0, 0, -14}, {-3, 0, -22}, {3.5f, 0, -24}, {-11, 0, -30}, {12, 0, -34}};

struct Crosshair : Kind<Crosshair> {
    void draw(Painter& p) override
    {
        const Vector2 middle = rect().size() / 2;
        for (const auto& [color, width] : {std::pair{BLACK.alpha(0.7), 4.0}, {LIGHT_BLUE, 2.0}})
            for (const Vector2 way : {Vector2{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
                p.line(middle + way * 8, middle + way * 20, color, width);
    }
};

} // namespace

void ShockPreview::ready()
{
    Environment& air = add_studio(*this,
        {.background = {0.03, 0.04, 0.08},
            .ambient = {0.35, 0.4, 0.55},
            .ambient_energy = 0.8f,
            .sun_pitch = -55,
            .sun_yaw = 30,
            .sun_energy = 0.5f});
    air.glow = 1;
    air.glow_above = 0.9f;
    _build_ground();
    for (const Vector3 place : TARGETS)
        _add_target(place);
    _eye = &add<Lookout>(EYE);
    _eye->farthest = 600;
    _eye->pressed.connect(*this, [this](int button) { button == Lookout::LEFT ? fire_beam() : fire_ball(); });
    _mount(0);
    _info = &add_caption(*this, "");
    Layer& layer = add<Layer>(0);
    layer.add<Crosshair>().fill();
    layer.add(_hit).pin(At::TOP, 0, 90).font(26).outline(8);
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
    if (!PictureSeries::folder(*this).empty())
        _take_pictures();
}

void ShockPreview::_build_ground()
{
    StaticBatch batch(has_display());
    auto ground = share<Material>(), concrete = share<Material>(), lines = share<Material>();
    ground->roughness = 0.6f;
    ground->order = 1;
    concrete->roughness = 0.5f;
    concrete->metallic = 0.4f;
    lines->is_unshaded = true;
    batch.add_box({300, 1, 300}, Transform::at({0, -0.5f, 0}), {ground, {0.09, 0.1, 0.14}}, StaticBatch::SOLID);
    for (const Block& block : COVER)
        batch.add_box(block.size, Transform::at(block.middle), {concrete, {0.16, 0.18, 0.24}}, StaticBatch::SOLID);
    for (int i = -12; i <= 12; ++i) {
        batch.add_box({0.05f, 0.01f, 120}, Transform::at({5.f * float(i), 0.01f, 0}), {lines, GRID});
        batch.add_box({120, 0.01f, 0.05f}, Transform::at({0, 0.01f, 5.f * float(i)}), {lines, GRID});
    }
    batch.place_in(*this);
    add<StaticBody>(Shape(batch.solid()), WORLD, "Gelände");
}

void ShockPreview::_add_target(Vector3 place)
{
    Surface capsule = make_capsule(0.3f, 1.8f);
    capsule.material = share<Material>();
    capsule.material->roughness = 0.7f;
    StaticBody& body = add<StaticBody>(Shape::hull(capsule.places), WORLD, "Ziel");
    body.position = place + UP * 0.9f;
    body.place();
    MeshInstance& figure = body.add<MeshInstance>("Figur", share<Mesh>(std::move(capsule)));
    figure.tint = FIGURE;
    Label3D& tag = body.add<Label3D>("Leben", std::to_string(MOST_HEALTH));
    tag.position.y = 2.2f - 0.9f;
    tag.metres_per_pixel = 0.006f;
    tag.outline = 8;
    tag.tests_depth = false;
    _targets.push_back({place, &body, &figure, &tag});
}

void ShockPreview::_mount(int gun)
{
    if (_gun)
        _gun->remove();
    Node3D& holder = _eye->add<Node3D>("Waffe");
    holder.position = IN_HAND;
    if (Owned<Node3D> model = build_glow_gun(GUNS[gun]))
        holder.adopt(std::move(model));
    _gun = &holder;
}

Vector3 ShockPreview::_muzzle() const { return _gun->to_world({0, 0.06f, -0.33f}); }

std::vector<int> ShockPreview::target_health() const
{
    std::vector<int> health;
    for (const Target& target : _targets)
        health.push_back(target.health);
    return health;
}

// ---- Shooting ----

void ShockPreview::fire_beam()
{
    if (_to_beam > 0)
        return;
    _to_beam = ShockGun::BEAM_INTERVAL;
    SFX::of(*this).play("shock_beam", -3);
    const Vector3 from = _eye->world_position(), view = _eye->world().forward(),
                  far = from + view * ShockGun::BEAM_RANGE;
    const RayHit hit = physics(*this).ray(from, far, WORLD);
    const Vector3 end = hit ? hit.point : far;

    const Ball* struck = nullptr;
    float nearest = from.distance(end);
    for (const Ball& ball : _balls) {
        const Vector3 way = ball.node->position - from;
        const float along = dot(way, view);
        if (along > 0 && along < nearest && (way - view * along).length() <= ShockGun::BALL_HIT_RADIUS) {
            nearest = along;
            struck = &ball;
        }
    }
    ShockEffects::beam(*this, _muzzle(), struck ? from + view * nearest : end, BLUE);
    if (struck) {
        const Vector3 point = struck->node->position;
        struck->node->remove();
        _balls.erase(_balls.begin() + (struck - _balls.data()));
        return _explode(ShockGun::SHOT, point);
    }
    ShockEffects::spark(*this, end, BLUE);
    for (Target& target : _targets)
        if (hit.body == target.body) {
            _hurt(target, BEAM_DAMAGE);
            _say(format("Strahl-Treffer: -%d", BEAM_DAMAGE));
        }
}

void ShockPreview::fire_ball()
{
    if (_to_ball > 0)
        return;
    _to_ball = BALL_INTERVAL;
    const Vector3 from = _muzzle(), aim = _eye->world_position() + _eye->world().forward() * AIM_DISTANCE;
    Node3D& node = adopt(ShockEffects::build_ball(BLUE));
    node.position = from;
    _balls.push_back({&node, normalized(aim - from) * ShockGun::BALL_SPEED, from});
    SFX::of(*this).play("shock_ball_launch", -4);
}

void ShockPreview::_fly_balls(double seconds)
{
    for (std::size_t i = 0; i < _balls.size();) {
        Ball& ball = _balls[i];
        const Vector3 next = ball.node->position + ball.speed * float(seconds);
        const RayHit hit = physics(*this).ray(ball.node->position, next, WORLD);
        const bool is_far = next.distance(ball.start) > ShockGun::BALL_RANGE;
        if (!hit && !is_far) {
            ball.node->position = next;
            ++i;
            continue;
        }
        ball.node->remove();
        _balls.erase(_balls.begin() + std::ptrdiff_t(i));
        _explode(hit ? ShockGun::IMPACT : ShockGun::RANGE, hit ? hit.point : next);
    }
}

void ShockPreview::_explode(ShockGun::Blast kind, Vector3 point)
{
    const float radius = ShockGun::NUMBERS[kind].radius;
    ShockEffects::blast(*this, point, kind, BLUE);
    int struck = 0;
    for (Target& target : _targets)
        if (target.health > 0 && target.place.distance(point) <= radius) {
            _hurt(target, BLAST_DAMAGE);
            ++struck;
        }
    std::string message = format("COMBO %d m! %d Ziele", int(radius), struck);
    if (_eye->world_position().distance(point) <= radius) {
        _health = std::max(_health - BLAST_DAMAGE, 0);
        message += format(" und du selbst (Friendly Fire, -%d)", BLAST_DAMAGE);
    }
    _say(message);
}

void ShockPreview::_hurt(Target& target, int damage)
{
    if (target.health <= 0)
        return;
    target.health = std::max(target.health - damage, 0);
    target.flash = FLASH_TIME;
}

void ShockPreview::_say(std::string message)
{
    _message = std::move(message);
    _message_left = MESSAGE_TIME;
}

void ShockPreview::reset()
{
    _health = MOST_HEALTH;
    for (Target& target : _targets) {
        target.health = MOST_HEALTH;
        target.flash = 0;
    }
}

bool ShockPreview::_press(int key)
{
    if (key == Keys::R)
        reset();
    else if (key == Keys::DIGIT_1 || key == Keys::DIGIT_2)
        _mount(key - Keys::DIGIT_1);
    else
        return false;
    return true;
}

void ShockPreview::frame(double seconds)
{
    _to_beam = std::max(_to_beam - seconds, 0.0);
    _to_ball = std::max(_to_ball - seconds, 0.0);
    _message_left = std::max(_message_left - seconds, 0.0);
    _fly_balls(seconds);
    for (Target& target : _targets) {
        target.flash = std::max(target.flash - seconds, 0.0);
        target.tag->text = std::to_string(target.health);
        target.figure->tint = target.health <= 0 ? DEAD : target.flash > 0 ? STRUCK : FIGURE;
    }
    _hit->text(_message_left > 0 ? _message : "");
    _info->text(
        format("Shock-Waffe (Vorschau)   Klick = Maus fangen, Esc frei   LINKS = Strahl   RECHTS = Ball (12 m/s)   "
               "Aufprall 10 m, anschiessen 15 m, Reichweite 100 m = 25 m   R = zuruecksetzen   1/2 = Gewehr\n"
               "Dein Leben: %d   Baelle in der Luft: %d",
            _health, balls_in_flight()));
}

// ---- Pictures ----

Task<> ShockPreview::_take_pictures()
{
    const auto save = [this](const char* name) { PictureSeries::save(*this, std::string("shock_") + name); };
    const auto stand = [this](Vector3 place, double pitch) {
        _eye->position = place;
        _eye->set_turn(0, pitch);
    };
    const auto fire = [this](bool is_ball) {
        _to_beam = _to_ball = 0;
        is_ball ? fire_ball() : fire_beam();
    };
    const auto look_from = [this](Vector3 place, Vector3 at) {
        Camera& beside = add<Camera>("Seitenblick");
        beside.farthest = 600;
        beside.position = place;
        beside.look_at(at);
        beside.make_current();
    };
    co_await after_frames(6);
    save("1_halten");
    co_await after_frames(1);
    _mount(1);
    co_await after_frames(3);
    save("1b_halten_tan");
    co_await after_frames(1);
    _mount(0);
    fire(false);
    co_await after_frames(3);
    save("2_strahl");
    co_await after_frames(41);
    fire(true);
    co_await after_frames(20);
    look_from(_balls[0].node->position + Vector3{-2.2f, 0.8f, 1.5f}, _balls[0].node->position);
    co_await after_frames(3);
    save("3_ball");
    co_await after_frames(1);
    _eye->make_current();
    co_await after_frames(25);
    fire(false);
    co_await after_frames(5);
    save("4_combo_anfang");
    co_await after_frames(18);
    save("5_combo_gross");
    co_await after_frames(1);

    look_from({22, 6, 2}, {0, 1.5f, -12}); // it goes off so near that it reaches the shooter
    co_await after_frames(40);
    fire(true);
    co_await after_frames(1);
    _balls[0].node->position = {0, 1.6f, -9};
    _balls[0].speed = {};
    stand(EYE, 0);
    fire(false);
    co_await after_frames(13);
    save("6_combo_aussen");
    co_await after_frames(1);

    reset();
    _eye->make_current();
    stand({0, 1.6f, 40}, -0.25);
    co_await after_frames(40);
    fire(true);
    co_await after_frames(48);
    save("7_aufprall");
    co_await after_frames(1);

    reset();
    stand({0, 1.6f, 40}, 0.6);
    co_await after_frames(40);
    fire(true);
    int frames = 0;
    while (!_balls.empty() && frames < 1200) {
        co_await after_frames(1);
        ++frames;
    }
    print("RANGE_TEST Frames bis Explosion: %d", frames);
    co_await after_frames(3);
    save("8_reichweite");
    co_await after_frames(1);
    MainLoop::quit(tree());
}
