/*
 * Draws a lasting beam between two points that others keep moving. ready() builds the parts once
 * and leaves them hidden. update_beam() sets the ends and renews the beam's age, while move() only
 * shifts the ends, so it cannot keep the beam alive. frame() hides a beam without news, or else
 * derives a Course from the ends and hands it to the steps that place tubes, sparks and rings or
 * lightning. The parts are placed with the given ends as local positions, so the node itself has
 * to stay unmoved at the world's origin.
 */
#include "game/looks/effects/slower_beam.h"

#include "audio/sound_player_3d.h"
#include "game/core/sound/sfx.h"
#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

// Metres, seconds.
constexpr Color GREEN_CORE{0.85, 1.0, 0.8}, RED_CORE{1.0, 0.82, 0.9};
constexpr float GLOW_RADIUS = 0.1f, CORE_RADIUS = 0.02f, SPARK_SIZE = 0.24f;
constexpr int SPARKS = 60, BOLT_SEGMENTS = 14;
constexpr double SPIRAL_TURNS = 0.9, SPIRAL_RADIUS = 0.22, SPIRAL_SPEED = 9; // turns a metre; radians a second
constexpr double BOLT_RATE = 0.04, BOLT_SPREAD = 0.22, BOLT_SHOWN = 0.85;
constexpr double RING_INTERVAL = 0.15, RING_SPEED = 40, RING_START = 0.3, RING_END = 0.7;
constexpr float MUZZLE_LIGHT = 0.9f, END_LIGHT = 1.6f;
constexpr float BOLT_WIDTH = 0.022f;

// Swings between middle - swing and middle + swing: 0.85 and 0.15 give 0.7 to 1.
static float wave(double middle, double swing, double angle)
{
    return static_cast<float>(middle + swing * std::sin(angle));
}

// Scales the three columns of the rotation, so the size counts along the part's own axes and the
// place stays as it is. A size of zero makes an instance vanish.
static Transform sized(Transform place, Vector3 size)
{
    for (auto& row : place.rows)
        for (int i = 0; i < 3; ++i)
            row[i] *= size[i];
    return place;
}

SlowerBeam::SlowerBeam(bool pushes, bool is_own) : Node3D("Strahl"), pushes(pushes), _is_own(is_own)
{
    // Exactly -1 marks a free ring, as _run_rings() searches for that very value.
    std::fill(std::begin(_ring_ages), std::end(_ring_ages), -1);
}

void SlowerBeam::ready()
{
    // Hidden until the first update_beam(). Without a display the pointers to the parts stay null,
    // which frame() and update_beam() check.
    is_shown = false;
    if (!has_display())
        return;
    const EffectKit& kit = tree().keep<EffectKit>();
    const Color color = pushes ? RED : GREEN, core = pushes ? RED_CORE : GREEN_CORE;
    const auto add_part = [&](const Shared<Mesh>& mesh, const Shared<Material>& material, Color tint) {
        MeshInstance& part = add<MeshInstance>("Licht", mesh);
        part.material = material;
        part.tint = tint;
        part.shadow = Visual::NONE;
        return &part;
    };
    const auto add_many = [&](const Shared<Mesh>& mesh, const Shared<Material>& material, int count, Color tint) {
        InstancedMesh& many = add<InstancedMesh>("Lichter", mesh);
        many.material = material;
        many.shadow = Visual::NONE;
        // The instances start with size zero, so nothing shows until the first layout. Their
        // number is fixed here, and the later steps index up to it.
        many.set(std::vector<InstancedMesh::Instance>(count, {sized({}, {}), tint, {}}));
        return &many;
    };
    // A copy, because the kit's own material must keep its picture and facing. Rings and lightning
    // are solid shapes that have to keep the direction they are given.
    auto light = share<Material>(*kit.glow);
    light->picture = nullptr;
    light->facing = Material::AS_BUILT;

    _glow = add_part(kit.tube, kit.beam_glow, color.alpha(0.4));
    _core = add_part(kit.tube, kit.beam_glow, core.alpha(0.95));
    _muzzle = add_part(kit.plate, kit.halo, color);
    _end = add_part(kit.plate, kit.halo, core);
    _sparks = add_many(kit.plate, kit.halo, SPARKS, color);
    if (pushes)
        _rings = add_many(share<Mesh>(make_torus(0.7f, 1, 24, 6)), light, RINGS, color);
    else
        _bolt = add_many(share<Mesh>(make_box({BOLT_WIDTH, BOLT_WIDTH, 1})), light, BOLT_SEGMENTS, core.alpha(0.9));
    _light = &add<PointLight>("Schein");
    _light->color = color;
    _light->range = 7;
    _hum = &add<SoundPlayer3D>("Summen");
    _hum->unit_size = 10;
    _hum->max_distance = 90;
    _hum->level = -3;
    _hum->pitch = pushes ? 1.3 : 1;
}

void SlowerBeam::move(Vector3 from, Vector3 to)
{
    _from = from;
    _to = to;
}

void SlowerBeam::update_beam(Vector3 from, Vector3 to)
{
    move(from, to);
    _age = 0;
    // Only the first news after a pause goes on from here. Otherwise the hum would start anew with
    // every update.
    if (std::exchange(_is_active, true))
        return;
    is_shown = true;
    if (_hum)
        _hum->play(SFX::of(*this).looping_stream("slower_strahl"));
}

void SlowerBeam::frame(double seconds)
{
    _time += seconds;
    // Compares the age before this picture. If news has just come and the picture took 0.5
    // seconds, 0 is compared and 0.5 stored, so the beam is drawn now and hidden by the next
    // picture, unless there is news before.
    if (_is_active && std::exchange(_age, _age + seconds) > HIDE_AFTER) { // after a slow picture it is still shown once
        _is_active = is_shown = false;
        if (_hum)
            _hum->stop();
    }
    const float length = _from.distance(_to);
    // `_glow` stands for all the parts, since ready() builds either all that this kind of beam
    // needs or none. Very short beams are skipped, as they have no clear direction.
    if (!_is_active || !_glow || length < 0.05f)
        return;
    const Transform along = Transform::looking(_from, _to);
    const Course course{along.forward(), along.axis(0), along.axis(1), length};
    _lay_tubes(course);
    _turn_spiral(course);
    if (pushes)
        _run_rings(course, seconds);
    else if ((_next_bolt -= seconds) <= 0)
        _strike(course);
}

// Close to its owner's eyes all is smaller, or it would blind him.
float SlowerBeam::_near_size(double way) const
{
    // For the owner it grows from 0.15 at the muzzle to 0.65 after 4 metres and is full from 6.8
    // metres on.
    return _is_own ? static_cast<float>(clamp(0.15 + way / 8, 0.0, 1.0)) : 1;
}

void SlowerBeam::_lay_tubes(const Course& course)
{
    const Vector3 middle = (_from + _to) * 0.5f;
    const float glow = GLOW_RADIUS * wave(0.85, 0.15, 38 * _time);
    for (MeshInstance* tube : {_glow, _core}) {
        const float radius = tube == _glow ? glow : CORE_RADIUS;
        tube->set_local(Transform::looking(middle, _to));
        tube->scale = {radius, radius, course.length};
        tube->numbers = {course.axis.x, course.axis.y, course.axis.z, course.length};
    }
    _muzzle->position = _from;
    _muzzle->scale = Vector3{1, 1, 1} * (MUZZLE_LIGHT * _near_size(0) * wave(0.9, 0.2, 30 * _time));
    _end->position = _to;
    _end->scale = Vector3{1, 1, 1} * (END_LIGHT * _near_size(course.length) * wave(0.8, 0.3, 24 * _time));
    // Pulled back from the end, so that a surface hit there is lit from the front.
    _light->position = _to - course.axis * 0.3f;
    _light->energy = _near_size(course.length) * wave(1.3, 0.5, 33 * _time);
    _hum->position = middle;
}

void SlowerBeam::_turn_spiral(const Course& course)
{
    // Works on a copy of the instances and changes only their places, so the tints from ready()
    // survive.
    std::vector<InstancedMesh::Instance> sparks = _sparks->instances();
    for (int i = 0; i < SPARKS; ++i) {
        // Dividing by SPARKS - 1 puts the first spark on the start and the last on the end.
        const double share = i / (SPARKS - 1.0), way = share * course.length;
        const double angle = way * SPIRAL_TURNS * 2 * PI + SPIRAL_SPEED * _time;
        // The spiral bulges: its radius is 0.55 of the full one at both ends and whole in the
        // middle. Adding `i` to the angle makes the sparks pulse out of step.
        const double radius = SPIRAL_RADIUS * (0.55 + 0.45 * std::sin(PI * share)) * wave(0.9, 0.1, 21 * _time + i);
        const float size = SPARK_SIZE * _near_size(way) * wave(0.7, 0.5, 17 * _time + 1.3 * i);
        const Vector3 place = _from + course.axis * static_cast<float>(way)
            + course.side * static_cast<float>(radius * std::cos(angle))
            + course.other * static_cast<float>(radius * std::sin(angle));
        sparks[i].place = sized(Transform::at(place), Vector3{1, 1, 1} * size);
    }
    _sparks->set(std::move(sparks));
}

// A new shape, different on every machine.
void SlowerBeam::_strike(const Course& course)
{
    // Set anew rather than added to, so a slow picture leads to one new shape and not to a backlog
    // of them.
    _next_bolt = BOLT_RATE;
    std::vector<InstancedMesh::Instance> bolt = _bolt->instances();
    Vector3 start = _from;
    for (int i = 0; i < BOLT_SEGMENTS; ++i) {
        const float way = course.length * static_cast<float>(i + 1) / BOLT_SEGMENTS, width = _near_size(way);
        Vector3 end = _from + course.axis * way;
        // The last segment gets no sideways shift, so the lightning ends exactly at `_to`.
        if (i < BOLT_SEGMENTS - 1) {
            const double aside = BOLT_SPREAD * width;
            end += course.side * static_cast<float>(_random.real(-aside, aside))
                + course.other * static_cast<float>(_random.real(-aside, aside));
        }
        // About one segment in seven gets size zero and leaves a gap. `start` moves on all the
        // same, so the rest keeps its course.
        const Vector3 size = _random.chance(BOLT_SHOWN) ? Vector3{width, width, start.distance(end)} : Vector3{};
        bolt[i].place = sized(Transform::looking((start + end) * 0.5f, end), size);
        start = end;
    }
    _bolt->set(std::move(bolt));
}

void SlowerBeam::_run_rings(const Course& course, double seconds)
{
    if ((_next_ring -= seconds) <= 0) {
        _next_ring = RING_INTERVAL;
        // If no ring is free, none starts this time. Rings are 0.15 * 40 = 6 metres apart, so ten
        // of them fill about 60 metres of beam.
        if (double* free = std::find(std::begin(_ring_ages), std::end(_ring_ages), -1); free != std::end(_ring_ages))
            *free = 0;
    }
    // A torus lies; its axis has to run along the beam.
    const Transform upright = Transform::from_axes(course.side, course.axis, course.other, {});
    std::vector<InstancedMesh::Instance> rings = _rings->instances();
    for (int i = 0; i < RINGS; ++i) {
        if (_ring_ages[i] >= 0)
            _ring_ages[i] += seconds;
        // A free ring gives a negative way here. That does no harm, because `runs` sets its size
        // and its opacity to zero below.
        const double way = _ring_ages[i] * RING_SPEED;
        if (way > course.length)
            _ring_ages[i] = -1;
        const bool runs = _ring_ages[i] >= 0;
        // Along the way a ring's scale grows from 0.15 to 0.35 while its opacity sinks from 0.9 to
        // 0.36.
        const double share = way / std::max(course.length, 0.1f);
        Transform place = upright;
        place.set_place(_from + course.axis * static_cast<float>(way));
        rings[i].place
            = sized(place, Vector3{1, 1, 1} * static_cast<float>(runs ? mix(RING_START, RING_END, share) / 2 : 0));
        rings[i].tint = Color(RED).alpha(runs ? 0.9 * (1 - 0.6 * share) : 0);
    }
    _rings->set(std::move(rings));
}
