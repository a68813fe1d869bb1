#pragma once

#include "scene/node3d.h"

#include <map>
#include <string>

class MapArea;
class MeshInstance;
class QuestManager;
struct Color;

// Shows on the ground where the own player's quests lead, and where fighting at close quarters is allowed.
class QuestAreaGround : public Node3D {
public:
    explicit QuestAreaGround(const QuestManager& quests);

private:
    struct Mark {
        MeshInstance *fill, *ring;
        double strength; // of the fill
        bool is_inside = false;
    };
    void ready() override;
    void frame(double seconds) override;
    void _refresh();
    void _show(const std::string& id, const MapArea& area, Color color, double strength);
    Mark _build(const MapArea& area, Color color, double strength);

    const QuestManager& _quests;
    std::map<std::string, Mark> _marks; // once built they stay
    double _time = 0;
};
