#pragma once

#include "base/function.h"
#include "math/vector2.h"
#include "math/vector3.h"

#include <optional>
#include <vector>

class GameWorld;
class PhysicsBody;

// Places where nothing grows and nobody is put down: houses that one can enter, the garage, holes in the ground. Their
// builders tell of them: world.open_ground.enclosed.push_back([...](Vector3 point, double margin) { ... });
struct OpenGround {
    std::vector<Function<bool(Vector3 point, double margin)>> enclosed;
    std::vector<const PhysicsBody*> passing; // bodies that only some machines have at the moment: they don't count
    // The nearest place that far from every house, where there are any. Nothing when it finds none.
    Function<std::optional<Vector2>(Vector2 point, double margin)> off_plots;
};

bool is_enclosed_area(GameWorld& world, Vector3 point, double margin = 0);
// The ground there under the open sky: neither a roof nor enclosed.
std::optional<Vector3> open_place(GameWorld& world, Vector3 point);
// Neither enclosed nor touched by anything solid within that distance.
bool is_clear_of_buildings(GameWorld& world, Vector3 point, double radius);
