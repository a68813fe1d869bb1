#include "models/skeleton.h"

#include <algorithm>

Skeleton::Skeleton(Shared<const Rig> rig, std::string name) : Node3D(std::move(name)), pose(std::move(rig))
{
    set_late(100); // whoever steers the figure has done so by then
}

void Skeleton::change_pose(Stage stage, Node& owner, Function<void(double)> change)
{
    auto after = std::find_if(
        _changes.begin(), _changes.end(), [stage](const Owned<Change>& other) { return other->stage > stage; });
    _changes.insert(after, Owned<Change>(new Change{stage, owner, std::move(change)}));
}

// Who comes in the middle of a frame is seen in it, too.
void Skeleton::ready()
{
    call_at_frame_end([this] {
        if (!_was_posed)
            update(0);
    });
}

void Skeleton::update(double seconds)
{
    if (!is_moving)
        return;
    _was_posed = true;
    if (clips.is_playing()) {
        clips.advance(seconds);
        pose.reset(); // changes turn what they find: without a fresh start they would add up
        clips.apply(pose);
    }
    std::erase_if(_changes, [](const Owned<Change>& change) { return !change->owner; });
    for (std::size_t i = 0; i < _changes.size(); ++i)
        _changes[i]->change(seconds);
    for (Node& child : children())
        if (auto* holder = dynamic_cast<BoneHolder*>(&child))
            holder->set_local(pose[holder->bone].transform());
    posed();
}

void Skeleton::fill(const Shared<const Skin>& skin, std::vector<Transform>& rows)
{
    auto binding = std::find_if(
        _bindings.begin(), _bindings.end(), [&skin](const Binding& known) { return known.skin == skin; });
    if (binding == _bindings.end()) {
        std::vector<int> bones;
        for (const Skin::Bind& bind : skin->binds)
            bones.push_back(pose.rig().find(bind.bone));
        _bindings.push_back({skin, std::move(bones)});
        binding = _bindings.end() - 1;
    }
    rows.clear();
    for (std::size_t i = 0; i < binding->bones.size(); ++i) {
        const int bone = binding->bones[i];
        rows.push_back(bone < 0 ? Transform{} : pose[bone].transform() * skin->binds[i].to_bone);
    }
}
