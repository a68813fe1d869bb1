#pragma once

#include "scene/node3d.h"

#include <vector>

class DungeonPath;
class DungeonShell;
class DungeonWorld;
struct ArcSpan;

// What stands in the corridor's way by the present layout: covers, galleries and all that lies about.
class DungeonObstacles : public Node3D {
public:
    explicit DungeonObstacles(const DungeonWorld& dungeon);

private:
    void ready() override;
    void _build_gallery(const ArcSpan& gallery, std::vector<DungeonShell>& pieces);
    void _place_props();

    const DungeonWorld& _dungeon;
    const DungeonPath& _path;
};
