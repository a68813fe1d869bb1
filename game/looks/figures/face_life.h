#pragma once

#include "base/color.h"
#include "game/looks/figures/blink.h"
#include "game/looks/figures/gaze.h"
#include "models/skeleton.h"

class BodyMesh;
class Camera;
class MeshInstance;
struct Material;

// Whose eyes people look into: the own player's, also while a drone's camera shows the picture. Without a player it is
// whoever watches.
struct OwnEyes {
    Handle<Camera> camera;
};

// Brings a face to life: lids that blink, eyes that wander, a head that turns to whoever comes near.
class FaceLife {
public:
    struct Wish {
        bool looks_around = false, moves_eyes = false, blinks = false;
        double range = 8; // metres
    };
    // `is_busy`: the figure plays a gesture, its head belongs to that.
    FaceLife(Skeleton& skeleton, const BodyMesh& body, const Wish& wish, Function<bool()> is_busy);

    void set_looks(const Shared<Material>& eyes, Color lid, const Shared<Material>& skin);
    void set_seen_to(float metres);                        // from there on the face is painted
    bool sleeps = false;                                   // eyes shut, and nobody is noticed
    bool has_own_eyes() const { return _wish.moves_eyes; } // the figure's own mesh isn't shown then

private:
    struct Eye {
        Vector3 centre; // at rest
        Handle<MeshInstance> ball, lid, shut;
        ViewAngles angles;
    };
    void _advance(double seconds);
    void _turn_head(double seconds);
    void _turn_eyes(double seconds);
    void _close_lids(double amount);
    bool _find_target(Vector3& place) const; // in the skeleton's axes

    Skeleton& _skeleton;
    const Wish _wish;
    Function<bool()> _is_busy;
    const int _head, _neck;
    Blink _blink;
    Gaze _gaze;
    Random _random;
    Eye _eyes[2];
    float _radius = 0.0155f;
    ViewAngles _wander;
    double _to_wander = 0;
};
