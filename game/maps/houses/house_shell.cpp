#include "game/maps/houses/house_shell.h"

#include <algorithm>
#include <unordered_set>

namespace {

constexpr int SOLID = -2;

// The planes of all boxes cut space into cells, each either solid or empty.
struct Cells {
    std::vector<float> planes[3];
    std::vector<short> kinds; // SOLID or the finish of the hole

    int count(int axis) const { return int(planes[axis].size()) - 1; }
    int at(int x, int y, int z) const
    {
        if (x < 0 || y < 0 || z < 0 || x >= count(0) || y >= count(1) || z >= count(2))
            return HouseShell::OUTSIDE;
        return kinds[std::size_t((x * count(1) + y) * count(2) + z)];
    }
    int plane(int axis, float at) const
    {
        const auto& all = planes[axis];
        return int(std::lower_bound(all.begin(), all.end(), at - 0.0005f) - all.begin());
    }
};

void tidy(std::vector<float>& planes)
{
    std::sort(planes.begin(), planes.end());
    planes.erase(
        std::unique(planes.begin(), planes.end(), [](float a, float b) { return b - a < 0.001f; }), planes.end());
}

struct Patch {
    int axis, plane, from[2], to[2]; // across the two other axes
    int finish;
    bool looks_up; // along the axis
};

int number(int x, int y, int z) { return (x << 20) + (y << 10) + z; }

std::vector<float> planes_along(int axis, const Box3& block, const std::vector<HouseShell::Hole>& holes, float longest)
{
    std::vector<float> planes = {block.low[axis], block.high[axis]};
    for (const HouseShell::Hole& hole : holes)
        for (float at : {hole.box.low[axis], hole.box.high[axis]})
            if (at > block.low[axis] && at < block.high[axis])
                planes.push_back(at);
    tidy(planes);
    for (std::size_t i = planes.size() - 1; i-- > 0;) {
        const float from = planes[i], way = planes[i + 1] - from;
        for (int part = int(way / longest); part > 0; --part)
            planes.push_back(from + way * float(part) / float(int(way / longest) + 1));
    }
    tidy(planes);
    return planes;
}

Cells cells_of(const Box3& block, const std::vector<HouseShell::Hole>& holes, float longest)
{
    Cells cells;
    for (int axis = 0; axis < 3; ++axis)
        cells.planes[axis] = planes_along(axis, block, holes, longest);
    cells.kinds.assign(std::size_t(cells.count(0) * cells.count(1) * cells.count(2)), SOLID);
    for (const HouseShell::Hole& hole : holes) {
        int from[3], to[3];
        for (int axis = 0; axis < 3; ++axis) {
            from[axis] = cells.plane(axis, std::max(hole.box.low[axis], block.low[axis]));
            to[axis] = cells.plane(axis, std::min(hole.box.high[axis], block.high[axis]));
        }
        for (int x = from[0]; x < to[0]; ++x)
            for (int y = from[1]; y < to[1]; ++y)
                for (int z = from[2]; z < to[2]; ++z)
                    cells.kinds[std::size_t((x * cells.count(1) + y) * cells.count(2) + z)] = short(hole.finish);
    }
    return cells;
}

// Of all faces in a plane that look to one side, the finish; SOLID where there is none.
std::vector<int> open_faces(const Cells& cells, int axis, int plane, bool looks_up)
{
    const int u = (axis + 1) % 3, v = (axis + 2) % 3;
    std::vector<int> finish(std::size_t(cells.count(u) * cells.count(v)), SOLID);
    for (int i = 0; i < cells.count(u); ++i)
        for (int k = 0; k < cells.count(v); ++k) {
            int below[3], above[3];
            below[axis] = plane - 1;
            above[axis] = plane;
            below[u] = above[u] = i;
            below[v] = above[v] = k;
            int inner = cells.at(below[0], below[1], below[2]), outer = cells.at(above[0], above[1], above[2]);
            if (!looks_up)
                std::swap(inner, outer);
            if (inner == SOLID && outer != SOLID)
                finish[std::size_t(i * cells.count(v) + k)] = outer;
        }
    return finish;
}

// Neighbouring cells with the same finish become one patch, as long as it isn't too long.
void add_patches(const Cells& cells, int axis, int plane, bool looks_up, float longest, std::vector<Patch>& patches)
{
    const int u = (axis + 1) % 3, v = (axis + 2) % 3;
    std::vector<int> finish = open_faces(cells, axis, plane, looks_up);
    for (int i = 0; i < cells.count(u); ++i)
        for (int k = 0; k < cells.count(v); ++k) {
            const int wanted = finish[std::size_t(i * cells.count(v) + k)];
            if (wanted == SOLID)
                continue;
            auto same = [&](int a, int b) { return finish[std::size_t(a * cells.count(v) + b)] == wanted; };
            auto fits = [&](int side, int from, int to) {
                return wanted == HouseShell::OUTSIDE
                    || cells.planes[side][std::size_t(to)] - cells.planes[side][std::size_t(from)] <= longest + 0.001f;
            };
            int end_k = k + 1, end_i = i + 1;
            while (end_k < cells.count(v) && same(i, end_k) && fits(v, k, end_k + 1))
                ++end_k;
            auto whole_row = [&](int a) {
                for (int b = k; b < end_k; ++b)
                    if (!same(a, b))
                        return false;
                return true;
            };
            while (end_i < cells.count(u) && whole_row(end_i) && fits(u, i, end_i + 1))
                ++end_i;
            for (int a = i; a < end_i; ++a)
                for (int b = k; b < end_k; ++b)
                    finish[std::size_t(a * cells.count(v) + b)] = SOLID;
            patches.push_back({axis, plane, {i, k}, {end_i, end_k}, wanted, looks_up});
        }
}

std::pair<int, Vector3> corner(const Cells& cells, const Patch& patch, int i, int k)
{
    int at[3];
    at[patch.axis] = patch.plane;
    at[(patch.axis + 1) % 3] = i;
    at[(patch.axis + 2) % 3] = k;
    return {number(at[0], at[1], at[2]),
        {cells.planes[0][std::size_t(at[0])], cells.planes[1][std::size_t(at[1])],
            cells.planes[2][std::size_t(at[2])]}};
}

// Clockwise, by way of all corners that other patches have there.
std::vector<Vector3> border_of(const Cells& cells, const Patch& patch, const std::unordered_set<int>& corners)
{
    std::vector<Vector3> border;
    auto pass = [&](int i, int k, bool is_corner) {
        auto [name, place] = corner(cells, patch, i, k);
        if (is_corner || corners.contains(name))
            border.push_back(place);
    };
    const int *from = patch.from, *to = patch.to;
    for (int i = from[0]; i < to[0]; ++i)
        pass(i, from[1], i == from[0]);
    for (int k = from[1]; k < to[1]; ++k)
        pass(to[0], k, k == from[1]);
    for (int i = to[0]; i > from[0]; --i)
        pass(i, to[1], i == to[0]);
    for (int k = to[1]; k > from[1]; --k)
        pass(from[0], k, k == to[1]);
    if (patch.looks_up) // round u towards v is counter-clockwise, seen from the axis' end
        std::reverse(border.begin(), border.end());
    return border;
}

} // namespace

void HouseShell::cut(const Box3& hole, int finish) { _holes.push_back({hole, finish}); }

std::vector<HouseShell::Face> HouseShell::faces(float longest) const
{
    const Cells cells = cells_of(_block, _holes, longest);
    std::vector<Patch> patches;
    for (int axis = 0; axis < 3; ++axis)
        for (int plane = 0; plane <= cells.count(axis); ++plane)
            for (bool looks_up : {false, true})
                add_patches(cells, axis, plane, looks_up, longest, patches);
    std::unordered_set<int> corners;
    for (const Patch& patch : patches)
        for (int i : {patch.from[0], patch.to[0]})
            for (int k : {patch.from[1], patch.to[1]})
                corners.insert(corner(cells, patch, i, k).first);

    std::vector<Face> faces;
    faces.reserve(patches.size());
    for (const Patch& patch : patches) {
        Face face{.border = border_of(cells, patch, corners), .normal = {}, .finish = patch.finish};
        face.normal[patch.axis] = patch.looks_up ? 1.f : -1.f;
        face.middle = (corner(cells, patch, patch.from[0], patch.from[1]).second
                          + corner(cells, patch, patch.to[0], patch.to[1]).second)
            * 0.5f;
        faces.push_back(std::move(face));
    }
    return faces;
}
