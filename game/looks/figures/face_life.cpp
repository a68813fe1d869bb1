#include "game/looks/figures/face_life.h"

#include "game/looks/clothing/body_mesh.h"
#include "game/looks/clothing/cloth.h"
#include "game/looks/figures/closed_lid.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/shapes.h"
#include "models/simplify.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr float LID_SCALE = 1.06f; // of the eyeball: hidden below the open lids
static constexpr double MAX_YAW = 35, MAX_PITCH = 25, AWAY_YAW = 18, AWAY_PITCH = 9, THINK_UP = 20; // degrees
static constexpr double SHUT = 0.97; // from there on no eyeball's shape is seen
static constexpr double FOLLOW_SPEED = 16;
static constexpr Color SHADE{0.78, 0.72, 0.7};

FaceLife::FaceLife(Skeleton& skeleton, const BodyMesh& body, const Wish& wish, Function<bool()> is_busy)
    : _skeleton(skeleton)
    , _wish(wish)
    , _is_busy(std::move(is_busy))
    , _head(skeleton.pose.rig().find("Head"))
    , _neck(skeleton.pose.rig().find("neck_01"))
{
    const Model::Part* eyes = body.model->find("Eyes");
    if (!eyes || !eyes->mesh)
        return;
    const Surface& both = eyes->mesh->surfaces[0];
    const BonePlace& rest = skeleton.pose.rig()[_head].at_rest;
    // Below it everything stands in the body's own axes, round the head's bone.
    Node3D& holder = skeleton.add<BoneHolder>("Gesicht", _head).add<Node3D>("Augen");
    holder.set_local(BonePlace{{}, rest.turn.inverse()}.transform());
    for (int side : {0, 1}) {
        std::vector<std::uint32_t> triangles;
        for (std::size_t i = 0; i + 2 < both.indices.size(); i += 3)
            if ((both.places[both.indices[i]].x >= 0) == side)
                triangles.insert(triangles.end(), both.indices.begin() + i, both.indices.begin() + i + 3);
        Surface ball = part_of(both, triangles);
        ball.influences = 0;
        const Box3 box = ball.bounds();
        _radius = std::max(box.size().x, box.size().y) / 2;
        Eye& eye = _eyes[side];
        eye.centre = {box.middle().x, box.middle().y, box.high.z - _radius};
        for (Vector3& place : ball.places)
            place -= eye.centre;
        if (wish.moves_eyes) {
            eye.ball = holder.add<MeshInstance>("Auge", share<Mesh>(std::move(ball)));
            eye.ball->position = eye.centre - rest.place;
        }
        if (wish.blinks) {
            Surface lid = make_sphere(_radius * LID_SCALE, 16, 24);
            lid.material = plain_material(0.7f);
            for (Vector3 p : lid.places) // lashes where a closed one ends, and the shade that is painted round the eyes
                lid.colors.push_back(std::fabs(p.y / _radius + 0.13f) < 0.07f ? Color{0.25, 0.18, 0.15} : SHADE);
            eye.lid = holder.add<MeshInstance>("Lid", share<Mesh>(std::move(lid)));
            eye.lid->is_shown = false;
        }
        eye.shut = holder.add<MeshInstance>("Zu", closed_lid(body, side));
        eye.shut->is_shown = false;
    }
    skeleton.change_pose(Skeleton::GAZE, skeleton, [this](double seconds) { _advance(seconds); });
}

void FaceLife::set_looks(const Shared<Material>& eyes, Color lid, const Shared<Material>& skin)
{
    for (Eye& eye : _eyes) {
        if (eye.ball)
            eye.ball->material = eyes;
        if (eye.lid)
            eye.lid->tint = lid;
        if (eye.shut)
            eye.shut->material = skin;
    }
}

void FaceLife::set_seen_to(float metres)
{
    for (Eye& eye : _eyes)
        for (const Handle<MeshInstance>& part : {eye.ball, eye.lid, eye.shut})
            if (part)
                part->to = metres;
}

void FaceLife::_advance(double seconds)
{
    const double lids = _wish.blinks ? _blink.advance(seconds) : 0;
    _close_lids(sleeps ? 1 : lids);
    if (_wish.looks_around)
        _turn_head(seconds);
    if (_wish.moves_eyes)
        _turn_eyes(seconds);
}

bool FaceLife::_find_target(Vector3& place) const
{
    if (!_skeleton.is_in_world())
        return false;
    const Camera* camera = _skeleton.tree().keep<OwnEyes>().camera.get();
    if (!camera)
        camera = current_camera(_skeleton.tree());
    if (camera)
        place = _skeleton.to_local(camera->world_position());
    return camera && place.is_finite();
}

static ViewAngles angles_to(Vector3 way) { return {std::atan2(way.x, way.z), std::atan2(way.y, way.flat().length())}; }

static Quaternion turn_by(ViewAngles angles)
{
    return Quaternion::about(UP, float(angles.yaw)) * Quaternion::about({1, 0, 0}, float(-angles.pitch));
}

void FaceLife::_turn_head(double seconds)
{
    Pose& pose = _skeleton.pose;
    Vector3 place;
    const ViewAngles* target = nullptr;
    ViewAngles angles;
    if (!sleeps && !_is_busy() && _find_target(place)) {
        const Vector3 way = place - pose[_head].place;
        angles = angles_to(way);
        angles.pitch = clamp(angles.pitch, -radians(Gaze::MAX_PITCH), radians(Gaze::MAX_PITCH));
        // In the world's metres: children's are smaller, and who lies has others' sides above.
        const float distance = _skeleton.to_world(place).flat_distance(_skeleton.to_world(pose[_head].place));
        if (distance <= _wish.range && std::fabs(angles.yaw) <= radians(Gaze::MAX_YAW))
            target = &angles;
    }
    const ViewAngles turn = _gaze.advance(seconds, target, _blink.thinking());
    if (turn.yaw == 0 && turn.pitch == 0)
        return;
    for (const auto& [bone, share] : {std::pair{_neck, Gaze::NECK_SHARE}, std::pair{_head, 1 - Gaze::NECK_SHARE}})
        pose.turn(bone, turn_by({turn.yaw * share, turn.pitch * share}));
}

void FaceLife::_turn_eyes(double seconds)
{
    const bool is_attentive = _gaze.is_attentive();
    if ((_to_wander -= seconds) <= 0) {
        const double yaw = is_attentive ? 2.5 : 8, pitch = is_attentive ? 1.5 : 4;
        _wander = {radians(_random.real(-yaw, yaw)), radians(_random.real(-pitch, pitch))};
        _to_wander = is_attentive ? _random.real(0.4, 1.8) : _random.real(1, 3.5);
    }
    Vector3 target;
    const bool has_target = is_attentive && _find_target(target);
    const Pose& pose = _skeleton.pose;
    const BonePlace head = pose[_head] * pose.rig()[_head].at_rest.inverse();
    const double follow = approach(FOLLOW_SPEED, seconds);
    for (Eye& eye : _eyes) {
        ViewAngles wanted = has_target ? angles_to(head.inverse() * target - eye.centre) : ViewAngles{};
        wanted.yaw = mix(wanted.yaw, radians(AWAY_YAW) * _gaze.away_side(), _gaze.away()) + _wander.yaw;
        wanted.pitch = mix(wanted.pitch, -radians(AWAY_PITCH), _gaze.away()) + _wander.pitch
            + radians(THINK_UP) * _blink.thinking();
        eye.angles.yaw = mix(eye.angles.yaw, clamp(wanted.yaw, -radians(MAX_YAW), radians(MAX_YAW)), follow);
        eye.angles.pitch = mix(eye.angles.pitch, clamp(wanted.pitch, -radians(MAX_PITCH), radians(MAX_PITCH)), follow);
        if (eye.ball)
            eye.ball->rotation = {float(-eye.angles.pitch), float(eye.angles.yaw), 0};
    }
}

// The lid grows down from the top of the eye.
void FaceLife::_close_lids(double amount)
{
    const float radius = _radius * LID_SCALE;
    for (Eye& eye : _eyes) {
        if (eye.shut)
            eye.shut->is_shown = amount > SHUT;
        if (!eye.lid)
            continue;
        eye.lid->is_shown = amount > 0.02 && amount <= SHUT;
        eye.lid->scale = {1, std::max(float(amount), 0.001f), 1};
        eye.lid->position = eye.centre - _skeleton.pose.rig()[_head].at_rest.place + UP * (radius * float(1 - amount));
    }
}
