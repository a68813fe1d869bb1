#include "game/maps/dungeon/dungeon_sight.h"

#include "game/maps/dungeon/dungeon_path.h"
#include "scene/node3d.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int STRETCH = 4;           // samples
constexpr double MARGIN = 18;        // for who stands higher, or leans out of a side room
constexpr double SURELY_HIDDEN = 24; // metres of which nothing is seen: what follows isn't either

// Whether a straight line stays between the corridor's walls.
bool is_free(const DungeonPath& path, int from, int to, Vector3 eye, Vector3 goal)
{
    constexpr int STEPS = 40;
    int nearest = from;
    for (int k = 1; k < STEPS; ++k) {
        const Vector3 point = mix(eye, goal, static_cast<float>(k) / STEPS);
        const auto distance = [&](int sample) {
            return (path.samples()[static_cast<std::size_t>(sample)] - point).flat().length_squared();
        };
        while (nearest < to && distance(nearest + 1) <= distance(nearest))
            ++nearest;
        const float height = point.y - path.samples()[static_cast<std::size_t>(nearest)].y;
        if (distance(nearest) > 27 || height < -0.6f || height > DungeonPath::HEIGHT + 0.6f)
            return false;
    }
    return true;
}

bool sees(const DungeonPath& path, int from, int to)
{
    for (float here : {-4.5f, 0.0f, 4.5f})
        for (float there : {-4.5f, -2.0f, 0.0f, 2.0f, 4.5f})
            if (is_free(path, from, to, path.beside(from, here) + UP * 1.7f, path.beside(to, there) + UP))
                return true;
    return false;
}

} // namespace

DungeonSight::DungeonSight(const DungeonPath& path)
{
    const int count = (path.count() - 1) / STRETCH + 1;
    for (int i = 0; i < count; ++i)
        _spans.push_back({path.arc(i * STRETCH), path.arc(std::min((i + 1) * STRETCH, path.count() - 1))});
    for (int i = 0; i < count; ++i) {
        double last_seen = _spans[static_cast<std::size_t>(i)].to;
        for (int k = i + 1; k < count; ++k) {
            Span &here = _spans[static_cast<std::size_t>(i)], &there = _spans[static_cast<std::size_t>(k)];
            const double arc = path.arc(k * STRETCH);
            if (arc > last_seen + SURELY_HIDDEN)
                break;
            if (!sees(path, i * STRETCH, k * STRETCH))
                continue;
            last_seen = arc;
            here.to = std::max(here.to, path.arc(std::min((k + 1) * STRETCH, path.count() - 1)));
            there.from = std::min(there.from, path.arc(i * STRETCH));
        }
    }
}

void DungeonSight::add(Node3D& piece, double from, double to)
{
    _pieces.push_back({piece, from, to});
    _stretch = -1;
}

void DungeonSight::add_chunks(Node3D& parent, const std::string& name)
{
    for (int i = 0; i * CHUNK < _spans.back().to; ++i)
        if (Node3D* piece = parent.child<Node3D>(name + std::to_string(i)))
            add(*piece, i * CHUNK, (i + 1) * CHUNK);
}

void DungeonSight::look_from(double arc)
{
    const int stretch
        = std::clamp(static_cast<int>(arc / (STRETCH * DungeonPath::STEP)), 0, static_cast<int>(_spans.size()) - 1);
    if (stretch == _stretch)
        return;
    _stretch = stretch;
    // What is seen from its other end, too, where the next one begins.
    const Span &seen = _spans[static_cast<std::size_t>(stretch)],
               &next = _spans[std::min(static_cast<std::size_t>(stretch) + 1, _spans.size() - 1)];
    _from = std::min(seen.from, next.from) - MARGIN;
    _to = std::max(seen.to, next.to) + MARGIN;
    std::erase_if(_pieces, [](const Piece& piece) { return !piece.node; });
    for (const Piece& piece : _pieces)
        piece.node->is_shown = reaches(piece.from, piece.to);
}
