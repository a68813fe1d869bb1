#include "physics/capsule_body.h"

#include "physics/near.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SKIN = 0.004f;  // the gap kept to everything; much less, and rounding lets it stick
constexpr float FLOOR = 0.695f; // cosine of 45 degrees, less a little
// On an edge the round foot stands on a steeper normal: so it rolls over risers of up to 15 cm.
constexpr float EDGE_FLOOR = 0.54f;
constexpr float LONGEST_PART = 1; // metres; longer ways are walked in parts

bool can_stand_on(const SweepHit& hit) { return hit.normal.y >= (hit.is_on_edge ? EDGE_FLOOR : FLOOR); }

// The way laid onto a slope, as long as before: uphill costs no speed and downhill gives none.
Vector3 along_slope(Vector3 way, Vector3 normal, float length)
{
    const float rise = -(normal.x * way.x + normal.z * way.z) / std::max(normal.y, 0.5f);
    return normalized({way.x, rise, way.z}) * length;
}

} // namespace

// One part of a move. All places are told from its start.
class CapsuleBody::Move {
public:
    Move(CapsuleBody& body, Vector3 start, const std::vector<Obstacle>& obstacles, bool walks)
        : _body(body)
        , _start(start)
        , _obstacles(obstacles)
        , _walks(walks)
    {
    }
    Vector3 run(double seconds)
    {
        _get_free();
        _slide(_body.velocity * static_cast<float>(seconds));
        _turn_velocity();
        _find_floor();
        return _at;
    }

private:
    Capsule _capsule() const { return {_at, _body.radius - _thinner, _body.height}; }
    void _touched(PhysicsBody* body, Vector3 point, Vector3 normal)
    {
        _body._contacts.push_back({body, point + _start, normal});
    }

    struct Depth {
        float gap = 1e9f;
        Nearest nearest{};
        PhysicsBody* body = nullptr;
    };
    Depth _deepest() const
    {
        const Vector3 low = _capsule().low_end(), high = _capsule().high_end();
        Depth deepest;
        for (const Obstacle& obstacle : _obstacles) {
            if (obstacle.stays_beyond(_body.radius + SKIN, low, high, {}))
                continue;
            const Nearest nearest = obstacle.nearest(low, high);
            if (nearest.distance - _body.radius < deepest.gap)
                deepest = {nearest.distance - _body.radius, nearest, obstacle.body};
        }
        return deepest;
    }

    // Doors and others move into us. Out of the deepest first: that gives the true direction where faces meet.
    void _get_free()
    {
        constexpr int MOST_PUSHES = 8;
        for (int i = 0; i < MOST_PUSHES; ++i) {
            const Depth deepest = _deepest();
            if (deepest.gap >= SKIN / 4)
                break;
            _at += deepest.nearest.normal * (SKIN - deepest.gap);
            if (deepest.gap < -SKIN)
                _touched(deepest.body, deepest.nearest.point, deepest.nearest.normal);
        }
        if (_at == Vector3{})
            return;
        const float most = _body.snap + 0.03f; // so far around it obstacles are known; the next steps do the rest
        const bool is_squeezed = _deepest().gap < 0;
        if (_at.length() > most)
            _at = normalized(_at) * most;
        if (is_squeezed || _is_through_a_wall())
            _at = {}; // better stay than be pushed through one of those who push
        if (is_squeezed)
            _thinner = 2 * SKIN; // else the faces that it is pressed against hold it for ever
    }

    // In a crowd the pushes add up to more than a wall is thick.
    bool _is_through_a_wall() const
    {
        const Vector3 middle = UP * (_body.height / 2);
        for (const Obstacle& obstacle : _obstacles) {
            const float before = dot(obstacle.normal, middle) - obstacle.plane,
                        after = before + dot(obstacle.normal, _at);
            if (obstacle.radius > 0 || before < 0 || after >= 0)
                continue;
            const Vector3 crossing = middle + _at * (before / (before - after));
            if (nearest_on(obstacle.triangle, crossing).distance(crossing) < 0.001f)
                return true;
        }
        return false;
    }

    void _slide(Vector3 way)
    {
        if (_walks)
            way = along_slope(way, _body._floor_normal, way.flat().length());
        for (int i = 0; i < MOST_PLANES; ++i) {
            const float length = way.length();
            if (length < 1e-6f)
                return;
            const SweepHit hit = sweep(_obstacles, _capsule(), way);
            if (!hit) {
                _at += way;
                return;
            }
            const float approach = std::max(-dot(way, hit.normal) / length, 0.1f);
            const float walked = std::max(0.f, hit.share * length - SKIN / approach);
            _at += way * (walked / length);
            way = _bend(way * (1 - walked / length), hit, length);
        }
    }

    // What is left of the way when it has met something.
    Vector3 _bend(Vector3 rest, const SweepHit& hit, float length)
    {
        Vector3 plane = hit.normal;
        _touched(hit.body, hit.point, plane);
        const bool is_floor = can_stand_on(hit);
        if (is_floor) {
            _met_floor = true;
            _body._floor_normal = plane;
        } else if (plane.y > -FLOOR) { // else a ceiling
            _body._is_on_wall = true;
            if (plane.y > 0) { // too steep: a wall for the run-up, else a jump carries up any slope
                const Vector3 wall = normalized(plane.flat());
                rest -= wall * std::min(dot(rest, wall), 0.f);
                _body.velocity -= wall * std::min(dot(_body.velocity, wall), 0.f);
                if (_walks)
                    plane = wall;
            }
        }
        _planes[_plane_count++] = plane;

        // A tolerance: two planes nearly alike would leave nothing but noise between them.
        auto is_free = [&](Vector3 way, int except) {
            for (int i = 0; i < _plane_count; ++i)
                if (i != except && dot(way, _planes[i]) < -1e-3f * length)
                    return false;
            return true;
        };
        if (is_floor && _walks) {
            const Vector3 up_slope = along_slope(rest, plane, rest.length());
            if (is_free(up_slope, _plane_count - 1))
                return up_slope;
        }
        for (int i = 0; i < _plane_count; ++i) {
            const Vector3 along = rest - _planes[i] * dot(rest, _planes[i]);
            if (is_free(along, i))
                return along;
        }
        if (_plane_count == 2) { // along the crease
            const Vector3 crease = normalized(cross(_planes[0], _planes[1]));
            return crease * dot(crease, rest);
        }
        return {};
    }

    void _turn_velocity()
    {
        Vector3& velocity = _body.velocity;
        const float rise = std::max(velocity.y, 0.f);
        for (int i = 0; i < _plane_count; ++i) {
            const float against = dot(velocity, _planes[i]);
            if (against >= 0)
                continue;
            if (_walks && _planes[i].y >= EDGE_FLOOR)
                velocity.y = 0;
            else
                velocity -= _planes[i] * against;
        }
        if (_met_floor) // a leap at a run that just reaches a fence's top isn't thrown up by it
            velocity.y = std::min(velocity.y, rise);
    }

    // Caught between things that are each too steep to stand on, it stands if no way leads farther down. Else it would
    // hang there for ever: only who stands can jump.
    bool _is_wedged() const
    {
        constexpr float DROP = 4 * SKIN;
        Vector3 planes[4];
        int count = 0;
        for (Vector3& next : planes) {
            Vector3 steepest;
            const auto consider = [&](Vector3 way) {
                for (int i = 0; i < count; ++i)
                    if (dot(way, planes[i]) < -1e-3f)
                        return;
                if (way.y < steepest.y)
                    steepest = way;
            };
            consider(-UP);
            for (int i = 0; i < count; ++i) {
                consider(normalized(planes[i] * planes[i].y - UP));
                for (int k = 0; k < i; ++k)
                    for (float side : {-1.f, 1.f})
                        consider(normalized(cross(planes[i], planes[k])) * side);
            }
            if (steepest.y > -0.05f)
                return true;
            const SweepHit hit = sweep(_obstacles, _capsule(), steepest * DROP);
            if (!hit)
                return false;
            next = hit.normal;
            ++count;
        }
        return true;
    }

    void _find_floor()
    {
        bool is_on_floor = false;
        if (_walks || _met_floor || _body.velocity.y <= 0.01f) {
            const float depth = (_walks ? _body.snap : 0) + 2 * SKIN;
            const SweepHit hit = sweep(_obstacles, _capsule(), {0, -depth, 0});
            if (hit && can_stand_on(hit)) {
                _at.y -= hit.share * depth - SKIN / hit.normal.y;
                _body._floor_normal = hit.normal;
                is_on_floor = true;
            } else {
                is_on_floor = (hit && _met_floor) || ((hit || _plane_count > 0) && _is_wedged());
            }
        }
        _body._is_on_floor = is_on_floor;
        if (is_on_floor) // whatever it says: landing on a slope turns run into rise
            _body.velocity.y = 0;
    }

    static constexpr int MOST_PLANES = 6;
    CapsuleBody& _body;
    const Vector3 _start;
    const std::vector<Obstacle>& _obstacles;
    const bool _walks; // else it flies or falls
    Vector3 _at;
    float _thinner = 0;
    Vector3 _planes[MOST_PLANES];
    int _plane_count = 0;
    bool _met_floor = false;
};

CapsuleBody::CapsuleBody(std::string name, int layers, int mask) : PhysicsBody(std::move(name), layers), mask(mask) {}

void CapsuleBody::move(double seconds)
{
    _contacts.clear();
    _is_on_wall = false;
    if (!velocity.is_finite() || !position.is_finite()) {
        velocity = {};
        return;
    }
    PhysicsWorld& world = physics(*this);
    const Vector3 begin = world_position();
    Vector3 feet = begin;
    std::vector<Obstacle> obstacles;
    bool walks = _is_on_floor && velocity.y <= 0.01f;
    const int parts = std::max(1, static_cast<int>(std::ceil(velocity.length() * seconds / LONGEST_PART)));
    for (int part = 0; part < parts; ++part) {
        const float reach = velocity.length() * static_cast<float>(seconds / parts) + snap + 0.03f;
        const Box3 around{feet - Vector3{radius, 0, radius}, feet + Vector3{radius, height, radius}};
        world.collect(around.grown(reach), feet, mask, ignored(), obstacles);
        feet += Move(*this, feet, obstacles, walks).run(seconds / parts);
        walks = _is_on_floor;
    }
    position += feet - begin;
    place();
}

SweepHit CapsuleBody::test_move(Vector3 way) const { return physics(*this).sweep(capsule(), way, mask, ignored()); }
