#pragma once

#include "base/shared.h"
#include "models/rig.h"

// How the bones of one figure stand at this moment. Everything read reflects all that was written before.
class Pose {
public:
    explicit Pose(Shared<const Rig> rig);

    const Rig& rig() const { return *_rig; }
    const Shared<const Rig>& shared_rig() const { return _rig; }
    void reset(); // as at rest

    // Seen from the parent.
    const BonePlace& local(int bone) const { return _local[bone]; }
    void set_local(int bone, const BonePlace& place);
    void set_turn(int bone, const Quaternion& turn);
    void set_place(int bone, Vector3 place);
    void set_size(int bone, float size);

    // Seen from the skeleton.
    const BonePlace& operator[](int bone) const;
    void set_whole_turn(int bone, const Quaternion& turn, float weight = 1);
    void turn(int bone, const Quaternion& by) { set_whole_turn(bone, by * (*this)[bone].turn); }
    Quaternion turned_from_rest(int bone) const { return (*this)[bone].turn * (*_rig)[bone].at_rest.turn.inverse(); }
    // From its rest towards the child the shortest way: a twist that it has now is lost.
    void point(int bone, int child, Vector3 direction);

private:
    Shared<const Rig> _rig;
    std::vector<BonePlace> _local;
    mutable std::vector<BonePlace> _whole; // the first _valid ones are up to date
    mutable int _valid = 0;
};

// Two bones and what hangs at their end: arms and legs.
struct Limb {
    int upper = -1, lower = -1, end = -1;
    float upper_length = 0, lower_length = 0; // at rest

    static Limb of(const Rig& rig, std::string_view upper, std::string_view lower, std::string_view end);
    float length() const { return upper_length + lower_length; }
    // Brings the end to the target or as near as it gets, the joint between bent towards `bend`.
    void reach(Pose& pose, Vector3 target, Vector3 bend, float weight = 1) const;
};
