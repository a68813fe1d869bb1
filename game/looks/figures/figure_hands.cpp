#include "game/looks/figures/figure_hands.h"

#include "game/core/item_kinds.h"
#include "game/looks/figures/classic_models.h"
#include "game/looks/figures/figure_props.h"
#include "game/looks/figures/glow_gun.h"
#include "game/looks/figures/soldier_animator.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>
#include <map>

enum { RIGHT, LEFT }; // sides

// The classic soldier looks the other way: its points, turned half round.
static constexpr Vector3 turned(Vector3 p) { return {-p.x, p.y, -p.z}; }
static constexpr Vector3 GRIP = turned({0.355f, 0.79f, -0.02f}); // where the right hand holds everything
static constexpr Vector3 SIGHT_REAR = turned(SoldierAnimator::SIGHT_REAR_REST);
static constexpr Vector3 FORE_GRIP = turned(SoldierAnimator::FORE_GRIP_REST);
static constexpr Vector3 CARRY_RIFLE = turned({0.1f, 1.07f, -0.28f}); // while bent over
static constexpr Vector3 LEFT_PALM{-0.6f, 0.8f, 0};                   // where it looks, from the held thing
static constexpr float RIGHT_EYE = 0.032f; // from the middle: it looks through the sight, and the stock passes the neck
static constexpr Vector3 PISTOL_GRIP{-0.355f, 0.802f, -0.01f}; // its middle on the rifle
static constexpr float FIST_HOLE[] = {0.04f, 0.07f}, FINGER_RADIUS = 0.008f;

static Quaternion about_x(double angle) { return Quaternion::about({1, 0, 0}, float(angle)); }
static Quaternion about_y(double angle) { return Quaternion::about({0, 1, 0}, float(angle)); }
static float smooth(double share) { return float(smooth_step(0, 1, share)); }
static bool is_thing(int hold) { return hold >= HOLD_ITEM; }
static bool is_anything(int hold) { return hold != HOLD_NONE; }

static const std::string side_name(int side) { return side == RIGHT ? "_r" : "_l"; }

static std::vector<std::pair<int, float>> finger_joints(const Rig& rig, int side) // with their length
{
    std::vector<std::pair<int, float>> joints;
    for (const char* finger : {"index", "middle", "ring", "pinky"})
        for (int joint = 1; joint <= 3; ++joint) {
            const std::string name = std::string(finger) + "_0";
            const int bone = rig.find(name + std::to_string(joint) + side_name(side));
            const int next = joint < 3 ? rig.find(name + std::to_string(joint + 1) + side_name(side))
                                       : rig.find(std::string(finger) + "_04_leaf" + side_name(side));
            if (bone >= 0 && next >= 0)
                joints.push_back({bone, rig[bone].at_rest.place.distance(rig[next].at_rest.place)});
        }
    return joints;
}

static float relaxed_angle(float length) { return std::min(length / 0.028f, float(radians(100))); }

FigureHands::FigureHands(Skeleton& skeleton, Vector3 eye_at_rest)
    : _skeleton(skeleton)
    , _pose(skeleton.pose)
    , _gun(ItemKind::NONE)
    , _item(ItemKind::NONE)
{
    const Rig& rig = _pose.rig();
    _head = rig.find("Head");
    _chest = rig.find("spine_03");
    _eye = rig[_head].at_rest.inverse() * eye_at_rest;
    for (int side : {RIGHT, LEFT}) {
        _arms[side]
            = Limb::of(rig, "upperarm" + side_name(side), "lowerarm" + side_name(side), "hand" + side_name(side));
        for (auto [bone, length] : finger_joints(rig, side))
            _fingers[side].push_back({bone,
                std::min(length / (FIST_HOLE[side] / 2 + FINGER_RADIUS), float(radians(100))), relaxed_angle(length)});
        for (int joint = 0; joint < 3; ++joint)
            _thumbs[side][joint] = rig.find("thumb_0" + std::to_string(joint + 1) + side_name(side));
        _palms[side] = rig[_arms[side].end].at_rest.place.distance(rig[_fingers[side][3].bone].at_rest.place);
    }
}

void FigureHands::choose(int hold)
{
    if (hold == _hold)
        return;
    _last_hold = _hold;
    _hold = hold;
    _share = 0;
    _show_prop();
}

void FigureHands::show_item(ItemKind item, bool is_there)
{
    const ItemKind gun = is_glow_gun(item) || item == ItemKind::ANTIDRONE ? item : ItemKind::NONE;
    const bool is_other = std::exchange(_item, item) != item;
    if (std::exchange(_gun, gun) != gun || is_other)
        _show_prop();
    if (_shown)
        _shown->is_shown = is_there;
}

void FigureHands::advance(double seconds) { _share = std::min(_share + 5 * seconds, 1.0); }

double FigureHands::_share_of(bool (*is)(int)) const { return mix(is(_last_hold), is(_hold), _share); }

double FigureHands::aim() const { return mix(is_aimed(_last_hold), is_aimed(_hold), smooth(_share)); }

Vector3 FigureHands::eye() const { return _pose[_head] * _eye; }

// 0; 1 when the chest looks at the ground, as in a deep crouch.
double FigureHands::_bend() const
{
    return smooth_step(0.9, 1, -(_pose.turned_from_rest(_chest) * Vector3{0, 0, 1}).y);
}

FigureHands::Target FigureHands::_target(int hold) const
{
    Target target;
    if (hold == HOLD_NONE)
        return target;
    target.has_right = true;
    target.has_left = hold != HOLD_ITEM && hold != HOLD_TOOL;
    // The frame brings GRIP to the hand.
    auto hold_at = [&target](Vector3 grip, const Quaternion& turn) { target.frame = {grip - turn * GRIP, turn}; };

    const Vector3 right = _pose[_arms[RIGHT].upper].place, left = _pose[_arms[LEFT].upper].place;
    const Vector3 shoulders = (right + left) * 0.5f, across = (left - right).flat();
    const Quaternion upright = across.length() < 0.05f
        ? Quaternion{}
        : Quaternion::from_axes(normalized(across), UP, cross(normalized(across), UP));
    const float bend = float(_bend());

    if (is_aimed(hold)) {
        const Quaternion look = _pose.turned_from_rest(_head);
        if (hold == HOLD_RIFLE_AIM) {
            const Vector3 sight = eye() + look * Vector3{-RIGHT_EYE, 0, SoldierAnimator::EYE_RELIEF};
            target.frame = {sight - look * SIGHT_REAR, look};
            target.left = _fore_grip(target.frame);
        } else {
            const Vector3 grip = eye() + look * Vector3{0, -SoldierAnimator::PISTOL_SIGHT_HEIGHT, 0.21f};
            hold_at(grip, look);
            target.left = grip + look * Vector3{0.055f, -0.08f, 0.01f};
        }
        return target;
    }
    if (hold == HOLD_PISTOL) {
        const Quaternion turn = upright * about_x(radians(20));
        const Vector3 grip = shoulders + upright * Vector3{-0.05f, -0.12f, 0.3f + 0.03f * bend};
        hold_at(grip, turn);
        target.left = grip + turn * Vector3{0.055f, -0.04f, 0.01f};
        return target;
    }

    // Carried along with the chest; bent over, in front of the shoulders instead.
    const Rig& rig = _pose.rig();
    BonePlace carry = _pose[_chest] * rig[_chest].at_rest.inverse();
    carry.size = 1;
    if (bend > 0) {
        const Vector3 at_rest = (rig[_arms[RIGHT].upper].at_rest.place + rig[_arms[LEFT].upper].at_rest.place) * 0.5f;
        const BonePlace before{shoulders + upright * Vector3{0, 0, 0.03f} - upright * at_rest, upright};
        carry = mix(carry, before, bend);
    }
    const SoldierAnimator::Carry& hand = hold == HOLD_TOOL ? SoldierAnimator::TOOL_HAND
        : hold == HOLD_DEVICE                              ? SoldierAnimator::DEVICE_HAND
                                                           : SoldierAnimator::ITEM_HAND;
    if (hold != HOLD_RIFLE) {
        hold_at(carry * turned(hand.point), carry.turn * about_x(-radians(hand.pitch)));
        target.left = carry * turned({-hand.point.x, hand.point.y, hand.point.z});
        return target;
    }
    hold_at(carry * CARRY_RIFLE + upright * (Vector3{0, 0.01f, -0.45f} * bend), upright);
    if (bend < 0.999f) { // across the chest, muzzle down to the left
        const Quaternion turn = about_y(radians(80)) * about_x(radians(40));
        const Vector3 grip = shoulders + Vector3{-0.1f, -0.15f, 0.17f};
        target.frame = mix(target.frame, {grip - turn * GRIP, turn}, 1 - bend);
    }
    target.left = mix(_below_fore_end(target.frame), _fore_grip(target.frame), bend);
    return target;
}

// The palm lies under a rifle that is carried across; the wrist is that much further back.
Vector3 FigureHands::_below_fore_end(const BonePlace& frame) const
{
    const Vector3 elbow = _pose[_arms[LEFT].upper].place + Vector3{0.1f, -0.27f, 0};
    const Vector3 fore_end = frame * (FORE_GRIP + Vector3{0, 0.05f, -0.05f});
    return fore_end - normalized(fore_end - elbow) * (0.95f * _palms[LEFT]) - frame.turn * LEFT_PALM * 0.04f;
}

// Slides back along the rifle until the left arm reaches it.
Vector3 FigureHands::_fore_grip(const BonePlace& frame) const
{
    const Vector3 wanted = frame * FORE_GRIP + frame.turn * Vector3{0.06f, 0, 0};
    const Vector3 way = wanted - _pose[_arms[LEFT].upper].place, forward = frame.turn * Vector3{0, 0, 1};
    const float reach = _arms[LEFT].length() * 0.97f, missing = way.length_squared() - reach * reach;
    if (missing <= 0)
        return wanted;
    const float along = dot(way, forward), rest = along * along - missing;
    const float back = rest > 0 ? along - std::sqrt(rest) : 0.25f;
    return wanted - forward * clamp(back, 0.f, 0.25f);
}

// Fingers go on from the forearm, a little towards the held thing's lower side; the palm lies on it.
Quaternion FigureHands::_hand_turn(bool is_left, const Quaternion& held) const
{
    const Limb& arm = _arms[is_left ? LEFT : RIGHT];
    const float bend = float(radians(25));
    const Vector3 forearm = normalized(_pose[arm.end].place - _pose[arm.lower].place);
    const Vector3 fingers = normalized(forearm * std::cos(bend) - held * UP * std::sin(bend));
    const Vector3 palm = held * (is_left ? LEFT_PALM : Vector3{-1, 0, 0});
    const Vector3 x = normalized(palm - fingers * dot(palm, fingers));
    return Quaternion::from_axes(x, fingers, cross(x, fingers));
}

// Round the rifle's pistol grip, which leans forward, the back of the hand to the right and behind.
BonePlace FigureHands::_hand_on_grip() const
{
    constexpr float BESIDE = 0.028f; // its back from the middle of the fist
    const Vector3 up = normalized(Vector3{0, 1, 0.3f}), back = normalized(Vector3{-1, 0, -0.35f});
    const Vector3 fingers = normalized(cross(up, back)), out = cross(fingers, up);
    const BonePlace in_frame{
        PISTOL_GRIP - fingers * (0.72f * _palms[RIGHT]) + out * BESIDE, Quaternion::from_axes(out, fingers, up)};
    return _frame * in_frame;
}

void FigureHands::_hold_arms()
{
    const float share = smooth(_share);
    const Target from = _target(_share < 1 ? _last_hold : _hold), to = _target(_hold);
    _frame = from.has_right && to.has_right ? mix(from.frame, to.frame, share) : to.has_right ? to.frame : from.frame;

    const float right = float(mix(from.has_right, to.has_right, share));
    if (right > 0.001f) {
        const float rifle = _gun == ItemKind::NONE ? float(_share_of(is_rifle)) : 0;
        const float pistol = float(_share_of(is_pistol)), glow_gun = float(_share_of(is_rifle)) - rifle;
        _grip[RIGHT] = right;
        _pistol_grip = pistol;
        const Vector3 shift = Vector3{-0.045f, 0, 0} * glow_gun + Vector3{-0.06f, -0.03f, -0.03f} * pistol
            + Vector3{-0.04f, 0, -0.02f} * float(_share_of(is_thing));
        const BonePlace on_grip = _hand_on_grip();
        _arms[RIGHT].reach(_pose, mix(_frame * GRIP + _frame.turn * shift, on_grip.place, rifle),
            Vector3{-0.4f, -0.7f, -0.1f} + Vector3{-0.2f, 0.1f, -0.2f} * (rifle * float(1 - aim())), right);
        _pose.set_whole_turn(_arms[RIGHT].end, mix(_hand_turn(false, _frame.turn), on_grip.turn, rifle), right);
        if (_shown)
            _shown->set_local((_frame * _shown_offset).transform());
    }
    const float left = float(mix(from.has_left, to.has_left, share));
    if (left > 0.001f) {
        _grip[LEFT] = left;
        const Vector3 target = from.has_left && to.has_left ? mix(from.left, to.left, share)
            : to.has_left                                   ? to.left
                                                            : from.left;
        _arms[LEFT].reach(_pose, target, {0.3f, -0.8f, 0}, left);
        _pose.set_whole_turn(_arms[LEFT].end, _hand_turn(true, _frame.turn), left);
    }
}

void FigureHands::_raise_left(double share)
{
    const float raise = smooth(share), reach = 0.8f * _arms[LEFT].length();
    const Vector3 shoulder = _pose[_arms[LEFT].upper].place;
    Vector3 way = _pose[_head].place + Vector3{0.2f, 0.4f, 0.06f} - shoulder;
    if (way.length() > reach)
        way = normalized(way) * reach;
    _arms[LEFT].reach(_pose, shoulder + way, {1, -0.5f, -0.2f}, raise);
    const Vector3 y = normalized(_pose[_arms[LEFT].end].place - _pose[_arms[LEFT].lower].place);
    const Vector3 x = normalized(Vector3{0, 0, 1} - y * y.z);
    const Quaternion hand = Quaternion::from_axes(x, y, cross(x, y)) * Quaternion::about({0, 0, 1}, float(radians(-8)));
    _pose.set_whole_turn(_arms[LEFT].end, hand, raise);
    _grip[LEFT] *= 1 - raise;
}

static void turn_thumb(Pose& pose, const int (&joints)[3], const double (&swing)[3], const double (&bend)[3])
{
    for (int i = 0; i < 3; ++i)
        if (joints[i] >= 0)
            pose.set_turn(joints[i],
                pose.rig()[joints[i]].rest.turn * about_x(radians(swing[i]))
                    * Quaternion::about({0, 0, 1}, float(-radians(bend[i]))));
}

static constexpr double THUMB_RELAXED[] = {10, 5, 0};

void FigureHands::_curl(bool is_left, double grip, double relaxed_share) const
{
    for (const Finger& finger : _fingers[is_left])
        _pose.set_turn(finger.bone,
            _pose.rig()[finger.bone].rest.turn * about_x(mix(finger.relaxed * relaxed_share, finger.curl, grip)));
    constexpr double SWING[] = {14, 6, 0}, BEND[] = {18, 28, 28}, PISTOL_SWING[] = {30, 15, 0};
    double swing[3], bend[3];
    for (int i = 0; i < 3; ++i) {
        swing[i] = mix(THUMB_RELAXED[i], mix(SWING[i], PISTOL_SWING[i], _pistol_grip), grip);
        bend[i] = mix(0, mix(BEND[i], 0, _pistol_grip), grip);
    }
    turn_thumb(_pose, _thumbs[is_left], swing, bend);
}

void FigureHands::pose(double down)
{
    _grip[RIGHT] = _grip[LEFT] = _pistol_grip = 0;
    if (_share_of(is_anything) > 0.01)
        _hold_arms();
    if (down > 0.001)
        _raise_left(down);
    _curl(false, _grip[RIGHT], 0.4);
    _curl(true, _grip[LEFT], mix(0.4, 0.1, smooth(down)));
}

// ---- Props ----

static Owned<Node3D> plain_prop(Surface surface, Color color, const Transform& where)
{
    Surface placed;
    placed.add(surface, where);
    placed.material = share<Material>();
    placed.material->albedo = color;
    placed.material->roughness = 0.7f;
    return make<MeshInstance>("", share<Mesh>(std::move(placed)));
}

// One for all figures.
static Shared<Mesh> without_bones(const Shared<Mesh>& mesh)
{
    static std::map<const Mesh*, Shared<Mesh>> loose;
    Shared<Mesh>& copy = loose[mesh.get()];
    if (copy)
        return copy;
    copy = share<Mesh>(*mesh);
    for (Surface& surface : copy->surfaces)
        surface.influences = 0;
    for (Mesh::Far& far : copy->far_versions)
        far.mesh = without_bones(far.mesh);
    return copy;
}

// What lies in the hand as it does in the bag.
struct HeldThing {
    const char* model;
    float length;
    float height = 0.01f; // of its middle above the hand
};
static const HeldThing* thing_of(ItemKind item)
{
    static constexpr HeldThing GRENADE{"objects/gegenstaende/granate.glb", 0.11f},
        SMOKE{"objects/gegenstaende/rauch.glb", 0.14f}, LAMP{"objects/gegenstaende/lampe.glb", 0.2f},
        LASER{"objects/gegenstaende/laser.glb", 0.17f}, SOCKS{"objects/gegenstaende/socken.glb", 0.2f},
        GLOWSTICK{"objects/gegenstaende/knicklicht.glb", 0.15f}, MINE{"objects/gegenstaende/mine.glb", 0.2f},
        FIREWORK{"objects/gegenstaende/feuerwerksdose.glb", 0.2f},
        SLING{"objects/zeitreise/Steinschleuder.glb", 0.2f, 0.05f},
        BAR{"objects/gegenstaende/energieriegel.glb", 0.12f}, BANDAGE{"objects/gegenstaende/verband.glb", 0.09f};
    switch (item) {
    case ItemKind::GRENADE: return &GRENADE;
    case ItemKind::SMOKE:
    case ItemKind::JAMMER: return &SMOKE;
    case ItemKind::FLASHLIGHT: return &LAMP;
    case ItemKind::LASER: return &LASER;
    case ItemKind::SOCKS: return &SOCKS;
    case ItemKind::GLOWSTICK: return &GLOWSTICK;
    case ItemKind::MINE: return &MINE;
    case ItemKind::FIREWORK: return &FIREWORK;
    case ItemKind::SLING: return &SLING;
    case ItemKind::ENERGYBAR: return &BAR;
    case ItemKind::BANDAGE: return &BANDAGE;
    default: return nullptr;
    }
}

static Owned<Node3D> build_prop(int hold, ItemKind item)
{
    if (is_glow_gun(item))
        return build_glow_gun_prop(item);
    if (item == ItemKind::ANTIDRONE)
        return build_antidrone_prop();
    if (const HeldThing* thing = thing_of(item))
        if (Owned<Node3D> model = ClassicModels::build_fitted(thing->model, thing->length)) {
            model->position = {0, thing->height, hold == HOLD_TOOL ? -0.05f : -0.03f};
            model->rotation.y = hold == HOLD_TOOL ? float(PI) : 0; // lamps shine to +z in their files
            return model;
        }
    if (hold == HOLD_RIFLE) { // the classic soldier's, as it lies in his hand
        auto rifle = make<Node3D>("rifle");
        if (Shared<const Model> soldier = Model::load(ClassicModels::RIG_FIGURE))
            for (const Model::Part& part : soldier->parts)
                if (part.mesh && part.name.starts_with("Gewehr"))
                    rifle->add<MeshInstance>(part.name, without_bones(part.mesh));
        return rifle;
    }
    switch (hold) {
    case HOLD_PISTOL: return build_pistol_prop();
    case HOLD_ITEM: return plain_prop(make_sphere(0.04f, 16, 8), {0.3, 0.38, 0.2}, Transform::at({0, 0.01f, -0.03f}));
    case HOLD_TOOL:
        return plain_prop(make_cylinder(0.022f, 0.026f, 0.22f), {0.25, 0.27, 0.3},
            Transform::of({0, 0, -0.09f}, {float(radians(90)), 0, 0}));
    default: return build_drone_control();
    }
}

void FigureHands::_show_prop()
{
    if (_shown)
        _shown->is_shown = false;
    _shown = {};
    const int hold = lowered(_hold);
    if (hold == HOLD_NONE)
        return;
    const ItemKind item = (hold == HOLD_ITEM || hold == HOLD_TOOL) && thing_of(_item) ? _item : _gun;
    auto known = std::find_if(
        _props.begin(), _props.end(), [&](const Prop& prop) { return prop.hold == hold && prop.item == item; });
    if (known == _props.end()) {
        auto holder = make<Node3D>("PropsV");
        holder->adopt(build_prop(hold, item));
        const Quaternion half_round = about_y(PI);
        const BonePlace offset{hold == HOLD_RIFLE && _gun == ItemKind::NONE ? Vector3{} : GRIP, half_round};
        known = _props.insert(_props.end(), {hold, item, _skeleton.adopt(std::move(holder)), offset});
    }
    _shown = known->node;
    _shown_offset = known->offset;
    _shown->is_shown = true;
}

Vector3 FigureHands::muzzle() const
{
    if (_gun != ItemKind::NONE)
        return _frame * (GRIP + turned(glow_gun_muzzle(_gun)));
    if (is_rifle(_hold))
        return _frame * (SIGHT_REAR + Vector3{0, -0.065f, 0.52f});
    if (is_pistol(_hold))
        return _frame * (GRIP + Vector3{0, 0.05f, 0.17f});
    return _hold == HOLD_NONE ? _pose[_arms[RIGHT].end].place : _frame * (GRIP + Vector3{0, 0.01f, 0.03f});
}
