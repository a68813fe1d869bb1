#pragma once

#include "render/static_batch.h"

// What the plough pushes up along kerbs: as high as the snow lies, gone without it.
class SnowRidges {
public:
    explicit SnowRidges(bool is_seen);

    void add(Vector3 from, Vector3 to);
    void place_in(Node& map);

    static Surface strip(float length); // along x, around its middle, as high as it ever gets

private:
    const bool _is_seen;
    StaticBatch _strips;
    Shared<Material> _snow;
};
