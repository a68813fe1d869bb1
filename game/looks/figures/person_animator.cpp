#include "game/looks/figures/person_animator.h"

#include "game/looks/clothing/body_mesh.h"
#include "game/looks/figures/figure_hands.h"
#include "math/scalar.h"
#include "models/model.h"

#include <algorithm>
#include <cmath>

static constexpr const char* ANIMATIONS = "velmo/anim/UAL1_Standard.glb";
static constexpr double BLEND_TIME = 0.25;
static constexpr double WALK_FROM = 0.3, JOG_FROM = 2.4, SPRINT_FROM = 4.8; // m/s

// ---- The clips, shared by all ----

static const std::vector<Shared<const Clip>>& library()
{
    static const std::vector<Shared<const Clip>> clips = [] {
        std::vector<Shared<const Clip>> list;
        if (Shared<const Model> model = Model::load(ANIMATIONS))
            for (const Shared<const Clip>& clip : model->clips) {
                Shared<Clip> copy = share<Clip>(*clip);
                copy->loops = copy->name != "Jump" && copy->name != "Fixing_Kneeling";
                for (const char* finger : {"thumb_", "index_", "middle_", "ring_", "pinky_"}) // bent by what they hold
                    copy->drop_tracks(finger);
                list.push_back(copy);
            }
        return list;
    }();
    return clips;
}

bool PersonAnimator::available() { return !library().empty(); }

Shared<const Clip> PersonAnimator::clip(std::string_view name) const
{
    for (const auto* clips : {&_own_clips, &library()})
        for (const Shared<const Clip>& clip : *clips)
            if (clip->name == name || clip->name == std::string(name) + "_Loop")
                return clip;
    return nullptr;
}

// ---- Where the soles touch the ground: heel, middle and toe of each foot ----

struct Sole {
    int bone;
    Vector3 point; // seen from the bone
};

static const std::vector<Sole>& soles_of(const BodyMesh& body)
{
    static std::vector<Sole> soles[2];
    std::vector<Sole>& list = soles[body.is_male];
    if (!list.empty())
        return list;
    const Surface& skin = body.surface;
    for (bool is_left : {false, true}) {
        auto counts = [&](Vector3 p) { return p.y < 0.03f && p.x != 0 && (p.x > 0) == is_left; };
        float back = 9, front = -9;
        for (const Vector3& p : skin.places)
            if (counts(p)) {
                back = std::min(back, p.z);
                front = std::max(front, p.z);
            }
        const float length = std::max(front - back, 0.001f);
        int lowest[3] = {-1, -1, -1};
        for (std::size_t i = 0; i < skin.places.size(); ++i)
            if (const Vector3& p = skin.places[i]; counts(p)) {
                int& third = lowest[clamp(static_cast<int>((p.z - back) / length * 3), 0, 2)];
                if (third < 0 || p.y < skin.places[third].y)
                    third = static_cast<int>(i);
            }
        for (int corner : lowest) {
            if (corner < 0)
                continue;
            const std::size_t first = static_cast<std::size_t>(corner * skin.influences);
            const auto weights = skin.weights.begin() + first;
            const std::size_t strongest = std::max_element(weights, weights + skin.influences) - weights;
            const int bone = body.rig.find(body.skin->binds[skin.joints[first + strongest]].bone);
            if (bone >= 0)
                list.push_back({bone, body.rig[bone].at_rest.inverse() * skin.places[corner]});
        }
    }
    return list;
}

PersonAnimator::PersonAnimator(Skeleton& skeleton, const BodyMesh& body)
    : _skeleton(skeleton)
    , _body(body)
    , _hands(make<FigureHands>(skeleton, // the right eye
          body.is_male ? Vector3{-0.0335f, 1.699f, 0.066f} : Vector3{-0.0345f, 1.656f, 0.059f}))
{
    skeleton.change_pose(Skeleton::OVERLAYS, skeleton, [this](double seconds) { _overlay(seconds); });
    _play("Idle", 1);
}

PersonAnimator::~PersonAnimator() = default;

void PersonAnimator::_play(std::string_view name, double rate)
{
    Shared<const Clip> wanted = clip(name);
    if (!wanted)
        return;
    _skeleton.clips.play(std::move(wanted), BLEND_TIME);
    _skeleton.clips.speed = static_cast<float>(rate);
}

void PersonAnimator::update(double seconds, const CharacterFigure::Motion& motion)
{
    if (motion.is_down != _is_down)
        _down_starts = motion.is_down;
    _is_down = motion.is_down;
    const double total = std::hypot(motion.speed, motion.side_speed);
    const bool goes_back = motion.speed < -0.05;
    double strafe = 0;
    if (total >= 0.05 && !motion.flies && !_is_down)
        strafe
            = goes_back ? -std::atan2(motion.side_speed, -motion.speed) : std::atan2(motion.side_speed, motion.speed);
    _strafe = wrapped_angle(_strafe + wrapped_angle(strafe - _strafe) * approach(1 / 0.15, seconds));
    _speed = goes_back ? -total : total;
    _down_share = move_toward(_down_share, _is_down && down_hand_up, seconds / 0.4);
    _crouches = motion.crouches;
    _flies = motion.flies;
    _look_pitch = motion.look_pitch;
    int hold = _is_down ? lowered(motion.hold) : motion.hold;
    _fire_left = std::max(_fire_left - seconds, 0.0);
    if (_fire_left > 0)
        hold = aimed(hold);
    _hands->choose(hold);
    _hands->advance(seconds);
    _choose_clip();
}

bool PersonAnimator::_stands_idle() const
{
    return !_is_down && !_crouches && !_flies && _hands->hold() == HOLD_NONE && std::fabs(_speed) < WALK_FROM;
}

bool PersonAnimator::play_gesture(std::string_view name)
{
    Shared<const Clip> gesture = clip(name);
    if (!_gesture.empty() || !_stands_idle() || !gesture)
        return false;
    _gesture = name;
    _skeleton.clips.play(std::move(gesture), BLEND_TIME);
    return true;
}

void PersonAnimator::_choose_clip()
{
    ClipPlayer& clips = _skeleton.clips;
    if (!_gesture.empty()) {
        if (_stands_idle() && !clips.has_ended())
            return;
        _gesture.clear();
    }
    if (_is_down) { // kneels down quickly and stays there
        if (_down_starts)
            if (Shared<const Clip> kneeling = clip("Fixing_Kneeling")) {
                clips.play(std::move(kneeling), 0.2);
                clips.seek(down_time);
            }
        _down_starts = false;
        if (clips.position() > down_time + 0.25)
            clips.speed = 0;
        return;
    }
    const double speed = std::fabs(_speed);
    if (_flies)
        return _play("Jump", 1);
    if (speed < WALK_FROM)
        return _crouches ? _play("Crouch_Idle", 1) : _play("Idle", idle_scale);
    const struct {
        const char* name;
        double speed; // over the ground, as the clip was made
    } clip = _crouches        ? decltype(clip){"Crouch_Fwd", 1.2}
        : speed < JOG_FROM    ? decltype(clip){"Walk", 1.5}
        : speed < SPRINT_FROM ? decltype(clip){"Jog_Fwd", 3.5}
                              : decltype(clip){"Sprint", 6};
    const double rate = clamp(speed / clip.speed, 0.5, 1.8);
    _play(clip.name, _speed < 0 ? -rate : rate);
}

void PersonAnimator::_overlay(double seconds)
{
    _stand_on_ground(seconds);
    _turn_into_walk();
    _step_on_ground();
    _look_up(clamp(_look_pitch, -1.25, 1.25));
    _hands->pose(_down_share);
}

// Clips and soles differ: the lowest point of both feet is brought to the ground, quickly up and gently down.
void PersonAnimator::_stand_on_ground(double seconds)
{
    const std::vector<Sole>& soles = soles_of(_body);
    Pose& pose = _skeleton.pose;
    const int root = std::max(pose.rig().find("root"), 0);
    if (soles.empty())
        return;
    double lowest = 9;
    for (const Sole& sole : soles)
        lowest = std::min<double>(lowest, (pose[sole.bone] * sole.point).y);
    const double wanted = sole_extra - lowest;
    if (!_was_raised)
        _raise = wanted;
    else if (wanted >= _raise)
        _raise = move_toward(_raise, wanted, 1.5 * seconds);
    else if (!_flies) // both feet leave the ground in a run: the body must not follow them down
        _raise = move_toward(_raise, wanted, mix(0.8, 0.05, smooth_step(1.5, 3.5, std::fabs(_speed))) * seconds);
    _was_raised = true;
    pose.set_place(root, pose.local(root).place + Vector3{0, float(_raise), 0});
}

// Hips and legs face the way it goes, the chest stays ahead.
void PersonAnimator::_turn_into_walk()
{
    if (std::fabs(_strafe) < 0.005)
        return;
    Pose& pose = _skeleton.pose;
    const struct {
        const char* bone;
        double share;
    } SHARES[] = {{"pelvis", 1}, {"spine_01", -0.35}, {"spine_02", -0.35}, {"spine_03", -0.3}};
    for (const auto& row : SHARES)
        if (const int bone = pose.rig().find(row.bone); bone >= 0)
            pose.turn(bone, Quaternion::about(UP, float(_strafe * row.share)));
}

// Each foot finds its own height; the body sinks a little towards the lower one.
void PersonAnimator::_step_on_ground()
{
    const float(&steps)[2] = ground.steps;
    if (_flies || (ground.slope.length() < 0.03f && std::fabs(steps[0]) + std::fabs(steps[1]) < 0.006f))
        return;
    Pose& pose = _skeleton.pose;
    const Rig& rig = pose.rig();
    const Limb legs[] = {Limb::of(rig, "thigh_l", "calf_l", "foot_l"), Limb::of(rig, "thigh_r", "calf_r", "foot_r")};
    Vector3 feet[2], knees[2];
    Quaternion turns[2];
    float lowest = 0;
    for (int i : {0, 1}) {
        if (legs[i].end < 0)
            return;
        const Vector3 foot = pose[legs[i].end].place;
        const float rise = dot(foot.flat(), ground.slope);
        lowest = std::min(lowest, rise);
        feet[i] = foot + UP * (rise + steps[i]);
        turns[i] = pose[legs[i].end].turn;
        knees[i] = pose[legs[i].lower].place - (pose[legs[i].upper].place + foot) * 0.5f + Vector3{0, 0, 0.05f};
    }
    const int root = std::max(rig.find("root"), 0);
    pose.set_place(root, pose.local(root).place + UP * (lowest * 0.6f + std::min(steps[0], steps[1])));
    for (int i : {0, 1}) {
        legs[i].reach(pose, feet[i], knees[i]);
        pose.set_whole_turn(legs[i].end, turns[i]);
    }
}

void PersonAnimator::_look_up(double pitch)
{
    Pose& pose = _skeleton.pose;
    auto turn = [&pose](const char* bone, double angle) {
        pose.turn(pose.rig().find(bone), Quaternion::about({1, 0, 0}, float(-angle)));
    };
    if (std::fabs(pitch) >= 0.001) {
        turn("spine_02", pitch * 0.1);
        turn("spine_03", pitch * 0.15);
        turn("neck_01", pitch * 0.2);
        turn("Head", pitch * 0.55);
    }
    if (const double aim = _hands->aim(); aim >= 0.01) { // exactly along the line of sight, whatever the clip does
        const Vector3 forward = pose.turned_from_rest(pose.rig().find("Head")) * Vector3{0, 0, 1};
        turn("Head", (pitch - std::asin(clamp(double(forward.y), -1.0, 1.0))) * aim);
    }
}

Vector3 PersonAnimator::hand() const { return _skeleton.pose[_skeleton.pose.rig().find("hand_r")].place; }

void PersonAnimator::show_item(ItemKind item, bool is_there) { _hands->show_item(item, is_there); }

Vector3 PersonAnimator::muzzle() const { return _hands->muzzle(); }
Vector3 PersonAnimator::eye() const { return _hands->eye(); }
