#include "physics/physics_world.h"

#include "physics/capsule_body.h"
#include "physics/shape_data.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

// What the world knows of a body: where the body was when it was last placed.
struct PhysicsWorld::Place {
    PhysicsBody* body = nullptr; // none: the slot is free
    const Shape::Data* shape = nullptr;
    Transform to_world, to_local; // of a shape
    Capsule capsule;              // instead of a shape
    bool is_capsule = false;
    Box3 box;      // now
    Box3 wide_box; // as the tree has it
    bool is_turned = false;
    float facing = 1; // -1: mirrored
    bool moves = false, waits = false;
};

// Still bodies lie in one tree, moving ones with some room to move in another. New ones, and those that left their
// room, wait in a short list that every question looks through too: whatever is placed is found at once.
struct PhysicsWorld::Bodies {
    BoxTree tree;
    std::vector<int> waiting;
    float room = 0;
};

namespace {

constexpr int MOST_WAITING = 24;

bool contains(const PhysicsWorld::Ignored& ignored, const PhysicsBody* body)
{
    return std::find(ignored.begin(), ignored.end(), body) != ignored.end();
}

Box3 box_of(const Capsule& c)
{
    return {c.feet - Vector3{c.radius, 0, c.radius},
        c.feet + Vector3{c.radius, std::max(c.height, 2 * c.radius), c.radius}};
}

// The box around a box that is seen from another, turned place.
Box3 turned(const Box3& box, const Transform& by)
{
    const Vector3 middle = by * box.middle(), half = box.size() * 0.5f;
    Vector3 reach;
    for (int axis = 0; axis < 3; ++axis)
        reach[axis] = std::fabs(by.rows[axis][0]) * half.x + std::fabs(by.rows[axis][1]) * half.y
            + std::fabs(by.rows[axis][2]) * half.z;
    return {middle - reach, middle + reach};
}

// Share of the way at which a line enters the capsule, or 2. From inside it never does.
float entry_share(Vector3 from, Vector3 way, const Capsule& capsule)
{
    const Vector3 low = capsule.low_end();
    const float length = capsule.high_end().y - low.y, reach = capsule.radius * capsule.radius;
    const Vector3 start = from - low;
    if ((start - Vector3{0, std::clamp(start.y, 0.f, length), 0}).length_squared() <= reach)
        return 2;
    float best = 2;
    auto enter = [](float a, float b, float c) { // first solution of a t² + 2 b t + c = 0
        const float root = b * b - a * c;
        return a > 0 && root >= 0 ? (-b - std::sqrt(root)) / a : -1;
    };
    const Vector3 flat_start = start.flat(), flat_way = way.flat();
    const float side = enter(flat_way.length_squared(), dot(flat_start, flat_way), flat_start.length_squared() - reach);
    if (side >= 0 && start.y + way.y * side >= 0 && start.y + way.y * side <= length)
        best = side;
    for (float end : {0.f, length}) {
        const Vector3 to_start = start - Vector3{0, end, 0};
        const float cap = enter(way.length_squared(), dot(to_start, way), to_start.length_squared() - reach);
        if (cap >= 0)
            best = std::min(best, cap);
    }
    return best;
}

// Cut to the cylinder's height, then measured to its axis.
bool reaches_cylinder(const Triangle& triangle, float radius, float height)
{
    Vector3 corners[8] = {triangle.a, triangle.b, triangle.c}, kept[8];
    int count = 3;
    for (bool is_top : {false, true}) {
        auto inside = [&](Vector3 v) { return is_top ? height - v.y : v.y; };
        int kept_count = 0;
        for (int i = 0; i < count; ++i) {
            const Vector3 a = corners[i], b = corners[(i + 1) % count];
            const float from = inside(a), to = inside(b);
            if (from >= 0)
                kept[kept_count++] = a;
            if ((from >= 0) != (to >= 0))
                kept[kept_count++] = a + (b - a) * (from / (from - to));
        }
        count = kept_count;
        std::copy(kept, kept + count, corners);
    }
    bool is_around = false; // the axis goes through the face
    for (int i = 0; i < count; ++i) {
        const Vector3 a = corners[i].flat(), b = corners[(i + 1) % count].flat(), edge = b - a;
        const float length = edge.length_squared();
        const float share = length > 0 ? std::clamp(-dot(a, edge) / length, 0.f, 1.f) : 0;
        if ((a + edge * share).length() < radius)
            return true;
        if ((a.z > 0) != (b.z > 0) && a.x - a.z * edge.x / edge.z > 0)
            is_around = !is_around;
    }
    return is_around;
}

} // namespace

PhysicsWorld& physics(const Node& node)
{
    PhysicsWorld& world = node.tree().keep<PhysicsWorld>();
    if (node.tree().step_number() != world._step)
        world._follow_capsules(node.tree().step_number());
    return world;
}

PhysicsWorld::PhysicsWorld() : _still(new Bodies), _moving(new Bodies) { _moving->room = 0.5f; }

PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::_add(PhysicsBody& body)
{
    if (_free.empty()) {
        body._slot = static_cast<int>(_places.size());
        _places.emplace_back();
    } else {
        body._slot = _free.back();
        _free.pop_back();
    }
    Place& place = _places[body._slot];
    place = {};
    place.body = &body;
    place.is_capsule = place.moves = dynamic_cast<CapsuleBody*>(&body);
    place.waits = true;
    (place.moves ? _moving : _still)->waiting.push_back(body._slot);
    _place(body);
}

void PhysicsWorld::_drop(PhysicsBody& body)
{
    Place& place = _places[body._slot];
    if (place.waits)
        std::erase((place.moves ? _moving : _still)->waiting, body._slot);
    place = {};
    _free.push_back(body._slot);
    body._slot = -1;
}

void PhysicsWorld::_place(PhysicsBody& body)
{
    Place& place = _places[body._slot];
    const Box3 before = place.box;
    if (place.is_capsule) {
        place.capsule = static_cast<CapsuleBody&>(body).capsule();
        place.box = box_of(place.capsule);
    } else {
        place.shape = static_cast<StaticBody&>(body).shape()._data.get();
        place.to_world = body.world();
        place.to_local = place.to_world.inverse();
        place.is_turned = !(place.to_world == Transform::at(place.to_world.place()));
        const Vector3 scale = place.to_world.scale();
        place.facing = scale.x * scale.y * scale.z < 0 ? -1 : 1;
        place.box = place.shape ? turned(place.shape->bounds, place.to_world) : Box3();
    }
    if (place.waits)
        return;
    if (!place.moves && !(place.box.low == before.low && place.box.high == before.high)) {
        place.moves = true; // a door, a lift: from now on among the moving
        place.wide_box = {};
    }
    if (!place.wide_box.contains(place.box)) {
        place.waits = true;
        (place.moves ? _moving : _still)->waiting.push_back(body._slot);
    }
}

void PhysicsWorld::settle()
{
    for (Bodies* bodies : {_still.get(), _moving.get()}) {
        if (bodies->waiting.empty())
            continue;
        bodies->waiting.clear();
        std::vector<BoxTree::Item> items;
        for (std::size_t slot = 0; slot < _places.size(); ++slot) {
            Place& place = _places[slot];
            if (!place.body || place.moves != (bodies == _moving.get()))
                continue;
            place.waits = false;
            place.wide_box = place.box.is_empty() ? place.box : place.box.grown(bodies->room);
            items.push_back({place.wide_box, static_cast<int>(slot)});
        }
        bodies->tree.build(std::move(items), 1);
    }
}

// Calls ask(Bodies&, visit) for both trees and shows `each` every place once.
template<class Ask, class Each>
void PhysicsWorld::_ask(Ask ask, Each each)
{
    if (_still->waiting.size() > MOST_WAITING || _moving->waiting.size() > MOST_WAITING)
        settle();
    for (Bodies* bodies : {_still.get(), _moving.get()}) {
        const bool moves = bodies == _moving.get();
        ask(bodies->tree, [&](int first, int count) {
            for (int i = first; i < first + count; ++i) {
                const Place& place = _places[bodies->tree.numbers()[i]];
                if (place.body && !place.waits && place.moves == moves)
                    each(place);
            }
        });
        for (int slot : bodies->waiting)
            each(_places[slot]);
    }
}

template<class Each>
void PhysicsWorld::_near(const Box3& box, int mask, const Ignored& ignored, Each each)
{
    _ask([&](const BoxTree& tree, auto leaf) { tree.inside(box, leaf); },
        [&](const Place& place) {
            if (place.body->layers & mask && place.box.touches(box) && !contains(ignored, place.body))
                each(place);
        });
}

RayHit PhysicsWorld::ray(Vector3 from, Vector3 to, int mask, const Ignored& ignored)
{
    RayHit hit;
    const Vector3 way = to - from;
    if (!(way.length_squared() > 0) || !from.is_finite() || !to.is_finite())
        return hit;
    const RayLine line(from, way);
    const Place* nearest = nullptr;
    int face = -1;
    auto each = [&](const Place& place) {
        if (!(place.body->layers & mask) || contains(ignored, place.body))
            return;
        if (place.shape) {
            RayLine local = line;
            if (place.is_turned)
                local = RayLine(place.to_local * from, place.to_local.turned(way));
            else
                local.from = from - place.to_world.place();
            if (int found = place.shape->hit(local, hit.share, place.facing); found >= 0)
                nearest = &place, face = found;
        } else if (float share = place.is_capsule ? entry_share(from, way, place.capsule) : 2; share < hit.share) {
            hit.share = share;
            nearest = &place;
        }
    };
    _ask([&](const BoxTree& tree, auto leaf) { tree.along(line, hit.share, leaf); }, each);
    if (!nearest)
        return hit;

    hit.body = nearest->body;
    hit.point = from + way * hit.share;
    if (nearest->shape) {
        const Triangle t = nearest->shape->triangle(face);
        const Transform& world = nearest->to_world;
        hit.normal = face_normal(world * t.a, world * t.b, world * t.c);
        if (dot(hit.normal, way) > 0)
            hit.normal = -hit.normal;
    } else {
        const Capsule& c = nearest->capsule;
        const float height = std::clamp(hit.point.y, c.low_end().y, c.high_end().y);
        hit.normal = normalized(hit.point - Vector3{c.feet.x, height, c.feet.z});
    }
    return hit;
}

void PhysicsWorld::collect(
    const Box3& box, Vector3 origin, int mask, const Ignored& ignored, std::vector<Obstacle>& found)
{
    found.clear();
    _near(box, mask, ignored, [&](const Place& place) {
        if (place.is_capsule) {
            const Capsule& c = place.capsule;
            found.push_back(Obstacle::capsule(c.low_end() - origin, c.high_end() - origin, c.radius, place.body));
            return;
        }
        if (!place.shape)
            return;
        Transform to_origin = place.to_world; // exact far out, where the world's own numbers are large
        to_origin.set_place(place.to_world.place() - origin);
        const Box3 local = place.is_turned ? turned(box, place.to_local)
                                           : Box3{box.low - place.to_world.place(), box.high - place.to_world.place()};
        place.shape->near(local, [&](const Triangle& t) {
            found.push_back(Obstacle::face({to_origin * t.a, to_origin * t.b, to_origin * t.c}, place.body));
        });
    });
}

SweepHit sweep(const std::vector<Obstacle>& obstacles, const Capsule& capsule, Vector3 way)
{
    SweepHit hit;
    const float length = way.length(), radius = capsule.radius;
    const Vector3 low = capsule.low_end(), high = capsule.high_end();
    Box3 reach;
    for (Vector3 end : {low, high, low + way, high + way})
        reach.add(end);
    reach = reach.grown(radius + 0.01f);
    for (const Obstacle& obstacle : obstacles) {
        if (obstacle.stays_beyond(radius, low, high, way))
            continue;
        if (obstacle.radius == 0) {
            Box3 box;
            box.add(obstacle.triangle.a);
            box.add(obstacle.triangle.b);
            box.add(obstacle.triangle.c);
            if (!box.touches(reach))
                continue;
        }
        // The distance between two convex things is a convex function of the way, so Newton's steps never go too far.
        constexpr int MOST_STEPS = 20;
        float share = 0;
        for (int step = 0;; ++step) {
            const Nearest near = obstacle.nearest(low + way * share, high + way * share);
            const float speed = dot(way, near.normal), gap = near.distance - radius;
            if (speed >= -1e-3f * length) // away from it, or along it
                break;
            if (gap < 1e-5f || step == MOST_STEPS) {
                const bool is_on_edge = obstacle.radius == 0 && std::fabs(dot(near.normal, obstacle.normal)) < 0.999f;
                hit = {obstacle.body, near.point, near.normal, share, is_on_edge};
                break;
            }
            share -= gap / speed;
            if (share >= hit.share)
                break;
        }
    }
    return hit;
}

SweepHit PhysicsWorld::sweep(const Capsule& capsule, Vector3 way, int mask, const Ignored& ignored)
{
    if (!capsule.feet.is_finite() || !way.is_finite())
        return {};
    Box3 box = box_of(capsule);
    box.add(Box3{box.low + way, box.high + way});
    std::vector<Obstacle> obstacles;
    collect(box.grown(0.02f), capsule.feet, mask, ignored, obstacles);
    SweepHit hit = ::sweep(obstacles, {{}, capsule.radius, capsule.height}, way);
    hit.point += capsule.feet;
    return hit;
}

bool PhysicsWorld::touches(const Capsule& capsule, int mask, const Ignored& ignored)
{
    std::vector<Obstacle> obstacles;
    collect(box_of(capsule), capsule.feet, mask, ignored, obstacles);
    const Capsule own{{}, capsule.radius, capsule.height};
    for (const Obstacle& obstacle : obstacles)
        if (obstacle.nearest(own.low_end(), own.high_end()).distance < capsule.radius)
            return true;
    return _is_inside_closed(capsule.feet + UP * (capsule.height / 2), mask, ignored);
}

bool PhysicsWorld::touches_cylinder(Vector3 foot, float radius, float height, int mask, const Ignored& ignored)
{
    std::vector<Obstacle> obstacles;
    collect(
        {foot - Vector3{radius, 0, radius}, foot + Vector3{radius, height, radius}}, foot, mask, ignored, obstacles);
    for (const Obstacle& obstacle : obstacles)
        if (obstacle.radius > 0 ? obstacle.triangle.a.flat().length() < radius + obstacle.radius
                                : reaches_cylinder(obstacle.triangle, radius, height))
            return true;
    return _is_inside_closed(foot + UP * (height / 2), mask, ignored);
}

// What lies wholly inside of a closed thing touches none of its faces.
bool PhysicsWorld::_is_inside_closed(Vector3 point, int mask, const Ignored& ignored)
{
    bool is_inside = false;
    _near({point, point}, mask, ignored, [&](const Place& place) {
        is_inside = is_inside || (place.shape && place.shape->holds(place.to_local * point));
    });
    return is_inside;
}

std::vector<CapsuleBody*> PhysicsWorld::capsules_in(const Shape& shape, const Transform& at, int mask)
{
    std::vector<CapsuleBody*> found;
    if (!shape)
        return found;
    _near(turned(shape.bounds(), at), mask, {}, [&](const Place& place) {
        if (!place.is_capsule)
            return;
        const Capsule own{{}, place.capsule.radius, place.capsule.height};
        const Transform to_shape = at.inverse();
        Transform to_body = at;
        to_body.set_place(at.place() - place.capsule.feet);
        bool touches = shape._data->holds(to_shape * (place.capsule.feet + UP * (own.height / 2)));
        shape._data->near(turned(box_of(place.capsule), to_shape), [&](const Triangle& t) {
            const Obstacle face = Obstacle::face({to_body * t.a, to_body * t.b, to_body * t.c}, nullptr);
            touches = touches || face.nearest(own.low_end(), own.high_end()).distance < own.radius;
        });
        if (touches)
            found.push_back(static_cast<CapsuleBody*>(place.body));
    });
    return found;
}

// Who walks on another machine is moved by messages, and nobody thinks of placing the body.
void PhysicsWorld::_follow_capsules(std::int64_t step)
{
    _step = step;
    for (const Place& place : _places)
        if (place.is_capsule)
            place.body->place();
}

void PhysicsWorld::_forget(const PhysicsBody& body)
{
    for (Place& place : _places)
        if (place.body)
            std::erase(place.body->_ignored, &body);
}
