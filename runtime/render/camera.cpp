#include "render/camera.h"

#include "math/scalar.h"
#include "scene/tree.h"

#include <cmath>

namespace {
struct CurrentCameras {
    std::vector<Handle<Camera>> chosen; // the latest last
};
} // namespace

Camera::Camera(std::string name) : Node3D(std::move(name)) { join(CAMERAS); }

void Camera::make_current()
{
    std::vector<Handle<Camera>>& chosen = tree().keep<CurrentCameras>().chosen;
    std::erase_if(chosen, [this](const Handle<Camera>& camera) { return !camera || camera == this; });
    chosen.push_back(this);
}

bool Camera::is_current() const { return is_in_world() && current_camera(tree()) == this; }

Camera* current_camera(Tree& tree)
{
    const std::vector<Handle<Camera>>& chosen = tree.keep<CurrentCameras>().chosen;
    for (std::size_t i = chosen.size(); i-- > 0;)
        if (chosen[i])
            return chosen[i].get();
    return nullptr;
}

static double half_height(const Camera& camera) { return std::tan(radians(camera.field_of_view) / 2); }

Vector2 Camera::project(Vector3 point, Vector2 size) const
{
    Vector3 seen = to_local(point);
    double depth = std::max(static_cast<double>(-seen.z), 1e-6), scale = size.y / 2 / half_height(*this);
    return {size.x / 2 + seen.x / depth * scale, size.y / 2 - seen.y / depth * scale};
}

bool Camera::is_behind(Vector3 point) const { return to_local(point).z >= 0; }
