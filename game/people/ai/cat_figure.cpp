#include "game/people/ai/cat_figure.h"

#include "math/scalar.h"
#include "models/skeleton.h"
#include "render/mesh_instance.h"

#include <cmath>

static constexpr Vector3 SIDEWAYS{1, 0, 0};
static constexpr double WALK = 1.3, RUN = 4.5; // m/s: from here on it leaps

static double stride_at(double run) { return mix(0.40, 1.45, run); } // metres

CatFigure::CatFigure(Coat coat) : Node3D("Katze"), _coat(coat) {}

void CatFigure::ready()
{
    const auto model = Model::load(_coat == DUZIDE ? "objects/Tiere/duzide.glb" : "objects/Tiere/katze.glb");
    if (!model || !model->rig)
        return;
    _skeleton = adopt(build_model(*model)).find<Skeleton>();
    const Rig& rig = *model->rig;
    for (const std::string leg : {"VL", "VR", "HL", "HR"})
        _legs.push_back({Limb::of(rig, "Bein_" + leg, "Unterbein_" + leg, "Pfote_" + leg),
            rig[rig.find("Pfote_" + leg)].at_rest.place, leg[0] == 'V', leg[1] == 'L'});
    _skeleton->change_pose(Skeleton::OVERLAYS, *this, [this](double) { _pose(); });
}

void CatFigure::update(double seconds, double speed)
{
    _speed += (speed - _speed) * approach(8, seconds);
    _clock += seconds;
    const double run = smooth_step(WALK, RUN, _speed);
    _steps += _speed * seconds / stride_at(run);
    _steps -= std::floor(_steps);
}

void CatFigure::hold(double speed, double step)
{
    _speed = speed;
    _steps = step;
}

void CatFigure::_pose()
{
    Pose& pose = _skeleton->pose;
    const Rig& rig = pose.rig();
    const double run = smooth_step(WALK, RUN, _speed), pace = smooth_step(0, 0.5, _speed);
    const Gait gait{stride_at(run), mix(0.62, 0.2, run), mix(0.03, 0.075, run), mix(0.004, 0.045, run)};
    const double turn = TAU * _steps;

    // Running, the back bends like a bow: hind paws reach past the front ones.
    pose.reset();
    const int hips = rig.find("Becken"), chest = rig.find("Brust"), neck = rig.find("Hals"), head = rig.find("Kopf");
    const double bend = run * 0.28 * std::sin(turn + 0.6);
    const double bob = pace * gait.bob * std::sin(run > 0.5 ? turn : 2 * turn);
    pose.set_place(hips, rig[hips].rest.place + UP * static_cast<float>(bob - 0.012 * pace - 0.02 * run));
    pose.set_turn(hips, Quaternion::about(SIDEWAYS, static_cast<float>(bend)));
    pose.set_turn(chest, Quaternion::about(SIDEWAYS, static_cast<float>(-2 * bend)));
    const double nod = pace * 0.05 * std::sin(2 * turn) + 0.03 * std::sin(_clock * 0.9) * (1 - pace);
    pose.set_turn(neck, Quaternion::about(SIDEWAYS, static_cast<float>(bend * 0.6 - 0.25 * run + nod)));
    pose.set_turn(head,
        Quaternion::about(SIDEWAYS, static_cast<float>(bend * 0.4 + 0.2 * run - nod))
            * Quaternion::about(UP, static_cast<float>(0.45 * std::sin(_clock * 0.45) * (1 - pace))));
    for (const Leg& leg : _legs)
        _step(leg, gait, run);
    _carry_tail(run);
}

// A paw stands while the ground passes below it, then swings to the front.
void CatFigure::_step(const Leg& leg, const Gait& gait, double run)
{
    // Walking, one paw follows the other; running, first both front ones, then both hind ones.
    const double walking = (leg.is_front ? 0.25 : 0) + (leg.is_left ? 0 : 0.5);
    const double running = (leg.is_front ? 0 : 0.5) + (leg.is_left ? 0.07 : 0);
    double phase = _steps + (run > 0.5 ? running : walking);
    phase -= std::floor(phase);
    const double pace = smooth_step(0, 0.5, _speed), reach = gait.stride * gait.ground / 2;
    double ahead, lift = 0;
    if (phase < gait.ground) {
        ahead = reach * (1 - 2 * phase / gait.ground);
    } else {
        const double swing = (phase - gait.ground) / (1 - gait.ground);
        ahead = -reach * std::cos(PI * swing);
        lift = gait.lift * std::sin(PI * swing);
    }
    Pose& pose = _skeleton->pose;
    const Vector3 target = leg.paw + Vector3{0, static_cast<float>(lift * pace), static_cast<float>(-ahead * pace)};
    leg.limb.reach(pose, target, {0, 0, leg.is_front ? 1.f : -1.f});
    const double tip = lift > 0 ? 12 * lift * pace : 0; // toes hang while it swings
    pose.set_whole_turn(leg.limb.end, Quaternion::about(SIDEWAYS, static_cast<float>(-tip)));
}

void CatFigure::_carry_tail(double run)
{
    Pose& pose = _skeleton->pose;
    constexpr double UPRIGHT[] = {0.75, 0.45, 0.15, -0.35}; // joint by joint: up, with a hook at the end
    for (int i = 0; i < 4; ++i) {
        const double swing = mix(0.16, 0.08, run) * std::sin(_clock * 2.1 - 0.8 * i);
        const Quaternion lifted = Quaternion::about(SIDEWAYS, static_cast<float>(-mix(UPRIGHT[i], 0.06, run)));
        pose.set_turn(pose.rig().find("Schwanz_" + std::to_string(i + 1)),
            lifted * Quaternion::about(UP, static_cast<float>(swing)));
    }
}
