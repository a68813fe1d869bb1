#pragma once

#include "base/owned.h"
#include "base/random.h"
#include "game/maps/city/garage_plan.h"
#include "game/maps/city/house_fence.h"
#include "models/material.h"
#include "scene/node3d.h"

class CityModel;
class GameWorld;
class PointLight;
struct GarageWorks;

// The car park below the courtyard's houses, with its ramps and stair houses on the street.
class UndergroundGarage : public Node3D {
public:
    // Before the town's ground is finished: it gets openings. Nothing, and a warning, when a building is missing.
    static UndergroundGarage* add_to(CityModel& city, GameWorld& world);
    static std::vector<HouseFence::Gap> fence_gaps(); // at ramps and stair houses, garage or not

    bool contains(Vector3 point) const { return ::contains(_plan.outline, {point.x, point.z}); } // at any height

private:
    explicit UndergroundGarage(GaragePlan plan);
    void enter_world() override;
    void frame(double seconds) override;

    void _build_floors(GarageWorks& works) const;
    void _park_cars(GarageWorks& works) const;
    void _hang_lamps();
    void _add_tube(Vector2 at, Vector2 along, const Shared<Material>& glow);
    void _build_stair(GarageWorks& works, const GaragePlan::Stair& stair);

    const GaragePlan _plan;
    struct Flicker {
        PointLight* light;
        Shared<Material> tube;
        double wait;
    };
    std::vector<Flicker> _flickers;
    Random _random;
};
