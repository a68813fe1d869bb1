#include "physics/box_tree.h"

#include <algorithm>
#include <cmath>

namespace {

float inverse_of(float way) { return std::fabs(way) < 1e-12f ? std::copysign(1e12f, way) : 1 / way; }

// Where to cut the items so that the two halves have the least surface: 16 places on each axis are tried.
int best_cut(std::vector<BoxTree::Item>& items, int begin, int end)
{
    constexpr int BINS = 16;
    Box3 middles;
    for (int i = begin; i < end; ++i)
        middles.add(items[i].box.middle());
    const Vector3 size = middles.size();
    float bins_per_metre[3];
    for (int axis = 0; axis < 3; ++axis)
        bins_per_metre[axis] = size[axis] < 1e-6f ? 0 : BINS * 0.9999f / size[axis];
    auto bin = [&](const BoxTree::Item& item, int axis) {
        const float middle = (item.box.low[axis] + item.box.high[axis]) * 0.5f;
        return std::clamp(static_cast<int>((middle - middles.low[axis]) * bins_per_metre[axis]), 0, BINS - 1);
    };

    float least = 1e38f;
    int best_axis = 0, best_bin = -1;
    for (int axis = 0; axis < 3; ++axis) {
        if (size[axis] < 1e-6f)
            continue;
        Box3 boxes[BINS];
        int counts[BINS] = {};
        for (int i = begin; i < end; ++i) {
            const int b = bin(items[i], axis);
            boxes[b].add(items[i].box);
            ++counts[b];
        }
        float surface_from[BINS];
        int count_from[BINS];
        Box3 after, before;
        for (int b = BINS - 1, count = 0; b > 0; --b) {
            after.add(boxes[b]);
            count_from[b] = count += counts[b];
            surface_from[b] = after.half_surface();
        }
        for (int b = 1, count = 0; b < BINS; ++b) {
            before.add(boxes[b - 1]);
            count += counts[b - 1];
            if (count == 0 || count_from[b] == 0)
                continue;
            const float cost = before.half_surface() * count + surface_from[b] * count_from[b];
            if (cost < least)
                least = cost, best_axis = axis, best_bin = b;
        }
    }
    if (best_bin < 0) // all in one spot
        return (begin + end) / 2;
    auto cut = std::partition(items.begin() + begin, items.begin() + end,
        [&](const BoxTree::Item& item) { return bin(item, best_axis) < best_bin; });
    return static_cast<int>(cut - items.begin());
}

} // namespace

RayLine::RayLine(Vector3 from, Vector3 way)
    : from(from)
    , way(way)
    , inverse{inverse_of(way.x), inverse_of(way.y), inverse_of(way.z)}
{
}

void BoxTree::build(std::vector<Item> items, int most_in_leaf)
{
    _branches.clear();
    _numbers.clear();
    if (items.empty())
        return;
    _branches.reserve(items.size() / 2 + 2);
    _make(items, 0, static_cast<int>(items.size()), most_in_leaf);
    _numbers.reserve(items.size());
    for (const Item& item : items)
        _numbers.push_back(item.number);
    _branches.shrink_to_fit();
}

int BoxTree::_make(std::vector<Item>& items, int begin, int end, int most_in_leaf)
{
    struct Part {
        int begin, end;
        Box3 box;
    } parts[4];
    auto part = [&](int from, int to) {
        Part made{from, to, {}};
        for (int i = from; i < to; ++i)
            made.box.add(items[i].box);
        return made;
    };
    int count = 0;
    parts[count++] = part(begin, end);
    while (count < 4) { // cut the largest that may still be cut
        int largest = -1;
        for (int i = 0; i < count; ++i)
            if (parts[i].end - parts[i].begin > most_in_leaf
                && (largest < 0 || parts[i].box.half_surface() > parts[largest].box.half_surface()))
                largest = i;
        if (largest < 0)
            break;
        const Part whole = parts[largest];
        const int cut = best_cut(items, whole.begin, whole.end);
        parts[largest] = part(whole.begin, cut);
        parts[count++] = part(cut, whole.end);
    }

    const int me = static_cast<int>(_branches.size());
    _branches.emplace_back();
    Branch branch;
    for (int i = 0; i < 4; ++i) {
        const Box3 box = i < count ? parts[i].box : Box3();
        for (int axis = 0; axis < 3; ++axis)
            branch.low[axis][i] = box.low[axis], branch.high[axis][i] = box.high[axis];
        if (i >= count)
            continue;
        const int size = parts[i].end - parts[i].begin;
        if (size <= most_in_leaf) {
            branch.child[i] = parts[i].begin;
            branch.count[i] = static_cast<unsigned char>(size);
            branch.leaves |= 1 << i;
        } else {
            branch.child[i] = _make(items, parts[i].begin, parts[i].end, most_in_leaf);
            branch.inner |= 1 << i;
        }
    }
    _branches[me] = branch;
    return me;
}

Box3 BoxTree::box() const
{
    Box3 box;
    if (!_branches.empty())
        for (int i = 0; i < 4; ++i) {
            const Branch& top = _branches[0];
            if ((top.inner | top.leaves) >> i & 1)
                box.add(Box3{
                    {top.low[0][i], top.low[1][i], top.low[2][i]}, {top.high[0][i], top.high[1][i], top.high[2][i]}});
        }
    return box;
}
