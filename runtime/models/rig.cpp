#include "models/rig.h"

BonePlace mix(const BonePlace& from, const BonePlace& to, float share)
{
    return {
        mix(from.place, to.place, share), mix(from.turn, to.turn, share), from.size + (to.size - from.size) * share};
}

int Rig::add(std::string name, int parent, const BonePlace& rest)
{
    _bones.push_back({std::move(name), parent, rest, parent < 0 ? rest : _bones[parent].at_rest * rest});
    return size() - 1;
}

int Rig::find(std::string_view name) const
{
    for (int bone = 0; bone < size(); ++bone)
        if (_bones[bone].name == name)
            return bone;
    return -1;
}

int Skin::find(std::string_view bone) const
{
    for (std::size_t i = 0; i < binds.size(); ++i)
        if (binds[i].bone == bone)
            return static_cast<int>(i);
    return -1;
}
