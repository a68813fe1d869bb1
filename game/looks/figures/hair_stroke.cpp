#include "game/looks/figures/hair_stroke.h"

static constexpr double SLOWNESS = 1.8; // of the breath below it

Shared<const Clip> hair_stroke(const Shared<const Rig>& rig, const Clip& idle)
{
    constexpr struct {
        float time;
        Vector3 hand; // at rest height of the head
    } KEYS[] = {{0, {-0.25f, 0.92f, -0.14f}}, {0.7f, {-0.12f, 1.6f, 0.07f}}, {1.2f, {-0.16f, 1.4f, -0.03f}},
        {1.7f, {-0.12f, 1.6f, 0.07f}}, {2.2f, {-0.16f, 1.4f, -0.03f}}, {3, {-0.25f, 0.92f, -0.14f}}};

    Shared<Clip> stroke = share<Clip>(idle);
    stroke->stretch(SLOWNESS);
    ClipPlayer start;
    start.play(share<Clip>(*stroke), 0);
    stroke->name = "Haare";
    stroke->length = KEYS[5].time;
    stroke->loops = false;
    stroke->drop_tracks("upperarm_r");
    stroke->drop_tracks("lowerarm_r");

    Pose pose(rig);
    const Limb arm = Limb::of(*rig, "upperarm_r", "lowerarm_r", "hand_r");
    const int head = rig->find("Head");
    if (arm.end < 0 || head < 0)
        return nullptr;
    Clip::Track upper{.bone = "upperarm_r", .is_smooth = true}, lower{.bone = "lowerarm_r", .is_smooth = true};
    for (const auto& key : KEYS) {
        pose.reset();
        start.apply(pose);
        const Vector3 moved = pose[head].place - (*rig)[head].at_rest.place;
        arm.reach(pose, key.hand + moved, {-1, -0.35f, -0.1f});
        upper.times.push_back(key.time);
        lower.times.push_back(key.time);
        upper.turns.push_back(pose.local(arm.upper).turn);
        lower.turns.push_back(pose.local(arm.lower).turn);
    }
    stroke->tracks.push_back(std::move(upper));
    stroke->tracks.push_back(std::move(lower));
    return stroke;
}
