#pragma once

#include "math/box3.h"
#include "physics/four.h"

#include <vector>

// Everything on the way from `from`, `way` long. Shares of the way run from 0 to 1.
struct RayLine {
    RayLine(Vector3 from, Vector3 way);
    Vector3 from, way;
    Vector3 inverse; // of the way, large where it doesn't move
};

// Finds boxes near a line or another box: four children a node, split where the surfaces get smallest.
class BoxTree {
public:
    struct Item {
        Box3 box;
        int number;
    };
    void build(std::vector<Item> items, int most_in_leaf);

    // Numbers of the items, leaf after leaf.
    const std::vector<int>& numbers() const { return _numbers; }
    void forget_numbers() { _numbers = std::vector<int>(); } // {} would keep the memory
    // Lets the owner of the items store them in blocks: at(first, count) answers with what the leaf shall say instead.
    template<class At>
    void renumber_leaves(At at)
    {
        for (Branch& branch : _branches)
            for (int i = 0; i < 4; ++i)
                if (branch.leaves >> i & 1)
                    branch.child[i] = at(branch.child[i], branch.count[i]);
    }
    Box3 box() const;

    // leaf(first, count) is called for leaves on the line, roughly nearest first. It may lower `most`, the share of
    // the way that still counts.
    template<class Leaf>
    void along(const RayLine& line, float& most, Leaf leaf) const;
    template<class Leaf>
    void inside(const Box3& box, Leaf leaf) const;

private:
    struct Branch {
        Four low[3], high[3];
        int child[4] = {};
        unsigned char count[4] = {};
        int inner = 0, leaves = 0; // a bit for each child
    };
    static constexpr int MOST_WAITING = 128;
    int _make(std::vector<Item>& items, int begin, int end, int most_in_leaf);

    std::vector<Branch> _branches;
    std::vector<int> _numbers;
};

template<class Leaf>
void BoxTree::along(const RayLine& line, float& most, Leaf leaf) const
{
    if (_branches.empty())
        return;
    const Four from[3] = {four(line.from.x), four(line.from.y), four(line.from.z)};
    const Four inverse[3] = {four(line.inverse.x), four(line.inverse.y), four(line.inverse.z)};
    struct {
        int branch;
        float share;
    } waiting[MOST_WAITING];
    int count = 0;
    for (int current = 0;;) {
        const Branch& branch = _branches[current];
        Four enter = four(0), leave = four(most);
        for (int axis = 0; axis < 3; ++axis) {
            const bool backwards = line.inverse[axis] < 0;
            const Four near = backwards ? branch.high[axis] : branch.low[axis];
            const Four far = backwards ? branch.low[axis] : branch.high[axis];
            enter = higher((near - from[axis]) * inverse[axis], enter);
            leave = lower((far - from[axis]) * inverse[axis], leave);
        }
        const int met = bits(enter <= leave * 1.0000004f); // rounding must not lose a flat box
        for (int left = met & branch.leaves; left; left &= left - 1) {
            const int i = __builtin_ctz(left);
            leaf(branch.child[i], static_cast<int>(branch.count[i]));
        }
        const int first = count;
        for (int left = met & branch.inner; left; left &= left - 1) { // the nearest comes to lie on top
            const int i = __builtin_ctz(left);
            int place = count++;
            for (; place > first && waiting[place - 1].share < enter[i]; --place)
                waiting[place] = waiting[place - 1];
            waiting[place] = {branch.child[i], enter[i]};
        }
        do {
            if (count == 0)
                return;
            --count;
        } while (waiting[count].share > most);
        current = waiting[count].branch;
    }
}

template<class Leaf>
void BoxTree::inside(const Box3& box, Leaf leaf) const
{
    if (_branches.empty())
        return;
    int waiting[MOST_WAITING] = {0};
    for (int count = 1; count > 0;) {
        const Branch& branch = _branches[waiting[--count]];
        int found = branch.inner | branch.leaves;
        for (int axis = 0; axis < 3; ++axis)
            found &= bits((branch.low[axis] <= four(box.high[axis])) & (branch.high[axis] >= four(box.low[axis])));
        for (int left = found & branch.leaves; left; left &= left - 1) {
            const int i = __builtin_ctz(left);
            leaf(branch.child[i], static_cast<int>(branch.count[i]));
        }
        for (int left = found & branch.inner; left; left &= left - 1)
            waiting[count++] = branch.child[__builtin_ctz(left)];
    }
}
