#pragma once

#include "math/vector2.h"
#include "scene/group.h"
#include "scene/node3d.h"

class Environment;

// Looks along its -z. Exactly one is current; when that one goes, the latest before it takes over.
class Camera : public Node3D {
public:
    explicit Camera(std::string name = "Kamera");

    float field_of_view = 75; // vertical, degrees
    float nearest = 0.05f, farthest = 1500;
    unsigned layers = ~0u;
    Handle<Environment> environment; // instead of the world's

    // A window that isn't straight ahead, as a mirror's: height at the near plane and how far its middle is moved.
    struct OffAxis {
        float height = 0; // 0: not used
        Vector2 offset;
    } off_axis;

    void make_current();
    bool is_current() const;

    // For a picture of that many pixels; y runs down.
    Vector2 project(Vector3 point, Vector2 picture_size) const;
    bool is_behind(Vector3 point) const;
};

inline const Group<Camera> CAMERAS{"cameras"};

// The camera the window shows: may be none.
Camera* current_camera(Tree& tree);
