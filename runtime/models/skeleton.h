#pragma once

#include "models/clip.h"
#include "scene/node3d.h"
#include "scene/signal.h"

// A figure's bones in the world. Once a frame, after every other node: clips, then what changes their pose in the order
// of the stages, then everything that hangs on a bone, then `posed`.
class Skeleton : public Node3D {
public:
    explicit Skeleton(Shared<const Rig> rig, std::string name = "Skelett");

    Pose pose;
    ClipPlayer clips;
    bool is_moving = true; // false: keeps its pose and costs nothing, for figures far away

    enum Stage { SIZE, OVERLAYS, GAZE, LYING };
    void change_pose(Stage stage, Node& owner, Function<void(double seconds)> change);
    Signal<> posed; // nothing moves any more in this frame

    // One row a bind of the skin: from the mesh at rest to where the bones carry it, seen from this node.
    void fill(const Shared<const Skin>& skin, std::vector<Transform>& rows);

    void update(double seconds); // what frame() does, for pictures of one moment

private:
    void ready() override;
    void frame(double seconds) override { update(seconds); }

    struct Change {
        Stage stage;
        Handle<Node> owner;
        Function<void(double)> change;
    };
    struct Binding {
        Shared<const Skin> skin;
        std::vector<int> bones;
    };
    std::vector<Owned<Change>> _changes;
    std::vector<Binding> _bindings;
    bool _was_posed = false;
};

// Follows a bone: for what is held or worn and doesn't bend. Child of the skeleton.
class BoneHolder : public Node3D {
public:
    BoneHolder(std::string name, int bone) : Node3D(std::move(name)), bone(bone) {}
    const int bone;
};
