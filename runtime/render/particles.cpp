#include "render/particles.h"

#include "math/quaternion.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/draw_list.h"

#include <cmath>

Particles::Particles(std::string name, int amount, double lifetime)
    : Visual(std::move(name))
    , amount(amount)
    , lifetime(lifetime)
    , _random(static_cast<std::uint64_t>(amount) + 1)
{
    shadow = NONE;
}

void Particles::advance(double seconds)
{
    const Transform node = space == IN_WORLD ? world() : Transform();
    if (!_has_started) {
        _has_started = true;
        for (double left = pre_run; left > 0; left -= 0.1)
            _run(std::min(left, 0.1), node);
    }
    _run(seconds, node);
}

void Particles::_run(double seconds, const Transform& node)
{
    _particles.resize(static_cast<std::size_t>(std::max(amount, 0)));
    const double before = _clock, life = std::max(lifetime, 0.001);
    _clock += emits ? seconds : 0;
    const auto in_use
        = static_cast<std::size_t>(static_cast<float>(_particles.size()) * clamp(share_in_use, 0.f, 1.f) + 0.5f);
    for (std::size_t i = 0; i < _particles.size(); ++i) {
        Particle& particle = _particles[i];
        if (particle.age >= 0) {
            _move(particle, static_cast<float>(seconds));
            if (particle.age >= static_cast<float>(life))
                particle.age = -1;
        }
        if (!emits || i >= in_use)
            continue;
        // Its turn comes once in each round of a lifetime.
        const double turn
            = static_cast<double>(i) / static_cast<double>(_particles.size()) * life * (1 - explosiveness);
        const double round = std::floor((_clock - turn) / life),
                     last = before > 0 ? std::floor((before - turn) / life) : -1;
        if (round > last && round >= 0 && (!is_one_shot || round == 0)) {
            const double late = std::fmod(_clock - turn, life); // long frames don't make it fall in heaps
            _give_birth(particle, node, static_cast<float>(std::min(late, seconds)));
        }
    }
}

void Particles::_move(Particle& p, float seconds) const
{
    p.age += seconds;
    p.velocity += acceleration * seconds;
    if (p.damping > 0) {
        const float speed_now = p.velocity.length();
        p.velocity *= speed_now > 0 ? std::max(speed_now - p.damping * seconds, 0.f) / speed_now : 0;
    }
    p.place += p.velocity * seconds;
}

void Particles::_give_birth(Particle& p, const Transform& node, float age)
{
    auto between = [&](Range range) { return static_cast<float>(_random.real(range.from, range.to)); };
    auto side = [&] { return static_cast<float>(_random.real(-1, 1)); };
    Vector3 place;
    if (from.shape == SPHERE) {
        do
            place = {side(), side(), side()};
        while (place.length_squared() > 1);
        place = place * from.half;
    } else if (from.shape == BOX) {
        place = Vector3{side(), side(), side()} * from.half;
    } else if (from.shape == RING) {
        const float angle = side() * static_cast<float>(PI);
        const auto inner = from.inner * from.inner, outer = from.radius * from.radius;
        const float away = std::sqrt(static_cast<float>(_random.real(inner, outer)));
        place = {std::cos(angle) * away, side() * from.height / 2, std::sin(angle) * away};
    }
    // Evenly over the cap of a ball round the direction.
    const float cosine = static_cast<float>(_random.real(std::cos(spread), 1)), turn = side() * static_cast<float>(PI);
    const float sine = std::sqrt(std::max(1 - cosine * cosine, 0.f));
    const Vector3 way
        = Quaternion::between({0, 0, 1}, direction) * Vector3{sine * std::cos(turn), sine * std::sin(turn), cosine};
    p.place = node * place;
    if (ground)
        p.place.y = std::max(p.place.y, ground(p.place));
    p.velocity = normalized(node.turned(way)) * between(speed);
    p.size = between(size);
    p.damping = between(damping);
    p.chance = static_cast<float>(_random.share());
    p.color = first_colors.empty() ? WHITE : _random.one_of(first_colors);
    p.age = 0;
    _move(p, age);
}

Box3 Particles::box() const
{
    if (!extent.is_empty())
        return extent;
    Box3 out;
    float largest = 0;
    for (const Particle& particle : _particles)
        if (particle.age >= 0) {
            out.add(particle.place);
            largest = std::max(largest, particle.size);
        }
    if (out.is_empty())
        return out;
    const float edge = static_cast<float>(std::max(plate.x, plate.y));
    out = out.grown(mesh ? largest * mesh->bounds().size().length() : largest * edge);
    return space == IN_WORLD ? world().inverse() * out : out;
}

void Particles::show(DrawList& list, const Placed& placed)
{
    static const Shared<Mesh> PLATE = share<Mesh>(make_plate(1, 1));
    static const Shared<Material> PLAIN = [] {
        auto plain = share<Material>();
        plain->is_unshaded = true;
        plain->blend = Material::ALPHA;
        plain->facing = Material::TO_CAMERA;
        return plain;
    }();
    const Vector3 stretch
        = mesh ? Vector3{1, 1, 1} : Vector3{static_cast<float>(plate.x), static_cast<float>(plate.y), 1};
    const Transform node = space == IN_WORLD ? Transform() : placed.place;
    std::vector<GpuInstance> instances;
    instances.reserve(_particles.size());
    for (std::size_t i = 0; i < _particles.size(); ++i) {
        const Particle& p = _particles[i];
        if (p.age < 0)
            continue;
        const float age = p.age / static_cast<float>(lifetime), wide = p.size * size_over_life.at(age, 1);
        const Color now = color_over_life.at(age, WHITE);
        const Color color{p.color.r * now.r * tint.r, p.color.g * now.g * tint.g, p.color.b * now.b * tint.b,
            p.color.a * now.a * tint.a * placed.opacity};
        Transform own = Transform::from_axes(
            {wide * stretch.x, 0, 0}, {0, wide * stretch.y, 0}, {0, 0, wide * stretch.z}, p.place);
        if (space == WITH_NODE)
            own = node * own;
        instances.push_back({own, color, {age, p.chance, static_cast<float>(i)}});
    }
    const Shared<Mesh>& shown = mesh ? mesh : PLATE;
    const float middle = placed.box.middle().distance(list.eye.place);
    for (std::size_t i = 0; i < shown->surfaces.size(); ++i) {
        const Shared<Material>& look = material ? material : mesh ? shown->surfaces[i].material : PLAIN;
        list.add(shown, i, look, instances.data(), instances.size(), middle);
    }
}
