#pragma once

#include "base/shared.h"
#include "scene/node.h"

#include <vector>

class Model;

// In winter broadleaf trees are bare and beds withered: by the date, where the server lets the real year count, and
// wherever snow lies.
class LeafFall : public Node {
public:
    LeafFall();
    bool is_bare() const { return _is_bare; }
    static bool is_winter(double unix_local); // from when the last leaves are down until the first buds
    static bool is_in_bloom(double unix_local);
    static bool has_crocuses(double unix_local);
    static float fallen(double unix_local); // share of the leaves that lie on lawns

private:
    void ready() override;
    void leave_world() override;
    void _look();
    void _change();
    void _color_ground();

    bool _is_bare = false;
    bool _is_in_bloom = false;
    bool _has_crocuses = false;
    float _fallen = 0;
    std::vector<Shared<const Model>> _plants; // what was changed, so that it isn't read anew
};
