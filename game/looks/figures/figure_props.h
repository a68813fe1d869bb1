#pragma once

#include "base/owned.h"
#include "scene/handle.h"

#include <string_view>
#include <vector>

enum class ItemKind;
class Node3D;
class Skeleton;

// What the classic soldier shows in its right hand: the rifle of its own model, small props for everything else.
class FigureProps {
public:
    static constexpr const char* PISTOL_MODEL = "objects/pistole.glb";
    static constexpr double PISTOL_LENGTH = 0.187;

    bool setup(Node3D& figure, Skeleton& skeleton); // false: no bone "RightHand"
    void show_for(ItemKind item, bool is_there = true);
    void show_mounted_drone(bool is_there); // the one that sits on the anti-drone device
    std::string_view shown() const { return _shown; }

private:
    struct Prop {
        std::string_view name;
        Handle<Node3D> holder;
    };
    std::vector<Handle<Node3D>> _rifle;
    std::vector<Prop> _props;
    Handle<Node3D> _drone;
    std::string_view _shown = "?"; // nothing was chosen yet
};

// The pistol as all figures hold it: its grip in the hand, its barrel along -z.
Owned<Node3D> build_pistol_prop();

// Sticks, a small screen and two aerials, for both hands.
Owned<Node3D> build_drone_control();
// The launcher with its interceptor, which is called "Drohne".
Owned<Node3D> build_antidrone_prop();
