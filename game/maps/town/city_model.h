#pragma once

#include "game/maps/city/passage.h"
#include "game/maps/town/ground_holes.h"
#include "physics/physics_body.h"

class Array;
class Record;
// A building of the town, or a piece of its ground: what the town's model names, and what people bump into. How
// buildings look is decided for all together (facade_styles.h).
class CityMesh : public StaticBody {
public:
    CityMesh(std::string name, Surface surface, Outline outline = {});

    const Surface& surface() const { return _surface; } // in the world
    const Box3& box() const { return _box; }
    const Outline& outline() const { return _outline; } // of a building: clockwise from above, its walls are upright
    bool is_ground() const { return _outline.empty(); }
    void change(Surface surface);
    bool cut(const Passage& passage, Passage::Sides* sides = nullptr); // false when it meets no wall
    const std::vector<Passage>& passages() const { return _passages; } // the facade has them, too

    // Why it may be gone: a map object takes it away, or a house that one can enter stands in its place.
    void set_switched_off(bool off);
    void set_replaced(bool replaced);
    bool is_replaced() const { return _is_replaced; }
    bool is_there() const { return !_is_switched_off && !_is_replaced; }
    // Without a plot it gets neither facade nor fence.
    bool has_plot() const { return !_is_switched_off && !has_own_look; }
    bool has_own_look = false;

private:
    void _update();

    Surface _surface;
    std::vector<Passage> _passages;
    Outline _outline;
    Box3 _box;
    bool _is_switched_off = false, _is_replaced = false;
};

// The town's buildings and its ground, one CityMesh each, found by name: child<CityMesh>("RotesHaus").
class CityModel : public Node3D {
public:
    static constexpr const char* NAME = "Wendelmoor Mesh V1";
    static constexpr const char* AREA = "EXPORT_GOOGLE_SAT_WM";       // the whole map; also what the minimap shows
    static constexpr const char* DETAIL = "EXPORT_GOOGLE_SAT_WM_002"; // the play field

    explicit CityModel(const Record& town); // "data/town.json"
    bool is_empty() const { return _is_empty; }

    // Whoever builds below the ground opens it here, before finish_ground() cuts all holes at once.
    GroundHoles holes;
    void finish_ground();
    void add_water(const Array& outlines);      // for the eye
    void add_deep_water(const Array& outlines); // where nobody can stand
    Rect rect_of(const char* ground) const;     // from above; empty without it

private:
    bool _is_empty = true;
};

// The town that the node is part of; on other maps nothing.
CityModel* city_model(const Node& node);
