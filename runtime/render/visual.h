#pragma once

#include "math/box3.h"
#include "models/mesh.h"
#include "render/view_of.h"
#include "scene/group.h"
#include "scene/node3d.h"

struct Material;

class DrawList;
struct Placed;

// Something a camera can see. Nodes only describe; once a frame the renderer reads them all and draws. Without a
// display they may stand around unused, but better make none: ask `has_display()`.
class Visual : public Node3D {
public:
    explicit Visual(std::string name = "");

    enum Shadow { CASTS, NONE, ONLY }; // ONLY: unseen itself, as one's own figure
    Shadow shadow = CASTS;
    unsigned layers = 1; // cameras and lights see only layers of theirs

    // Shown between these distances from the camera, measured to the nearest point of its box; 0 is without limit.
    // It fades over the last `fade` metres.
    float from = 0, to = 0, fade = 0;
    float shadow_to = 0; // its shadow may end before it does; 0 is without limit

    float opacity = 1;         // of all its materials, solid ones too
    Color tint = WHITE;        // multiplies the albedo
    FourFloats numbers;        // for hooks: v_numbers
    Shared<Material> material; // instead of all others
    Shared<Material> overlay;  // drawn on top of them

    // Where it is in its own axes when its mesh doesn't tell: moved by a hook, instances far apart.
    Box3 extent;

protected:
    Visual(std::string name, bool is_in_group);
    virtual Box3 box() const { return extent; } // in its own axes; empty: never drawn
    // Where it is, for what follows something else.
    virtual const Node3D& stands_with() const { return *this; }
    // Puts what it shows into the list of one picture or shadow map (render/draw_list.h).
    virtual void show(DrawList& list, const Placed& placed) = 0;

    static Box3 _box_of(const Visual& visual) { return visual.box(); }
    bool _has_pieces = false; // which are chosen one by one

private:
    friend class DrawList;
    friend class SceneList;
    ViewOf _view;
    struct Known { // of the last picture: most things never move
        Transform outer, place;
        Vector3 position, rotation, scale;
        Box3 own, box;
    };
    Owned<Known> _known; // none in a VisualCell: a town has fifty thousand pieces
};

inline const Group<Visual> VISUALS{"visuals"};
