#include "game/looks/clothing/body_mesh.h"

#include "base/text.h"
#include "models/model.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>

static constexpr const char* FEMALE = "velmo/superhero_female/Superhero_Female_FullBody.gltf";
static constexpr const char* MALE = "velmo/superhero_male/Superhero_Male_FullBody.gltf";
static constexpr float LOOSEST = 0.064f; // what the model's looseness of 1 means

static BodyPart part_of(std::string_view bone)
{
    static constexpr struct {
        std::string_view beginning;
        BodyPart part;
    } NAMES[] = {
        {"Head", BodyPart::HEAD},
        {"neck_", BodyPart::NECK},
        {"spine_01", BodyPart::SPINE_01},
        {"spine_", BodyPart::SPINE},
        {"pelvis", BodyPart::PELVIS},
        {"clavicle_", BodyPart::CLAVICLE},
        {"upperarm_", BodyPart::UPPER_ARM},
        {"lowerarm_", BodyPart::LOWER_ARM},
        {"hand_", BodyPart::HAND},
        {"thumb_", BodyPart::FINGERS},
        {"index_", BodyPart::FINGERS},
        {"middle_", BodyPart::FINGERS},
        {"ring_", BodyPart::FINGERS},
        {"pinky_", BodyPart::FINGERS},
        {"thigh_", BodyPart::THIGH},
        {"calf_", BodyPart::CALF},
        {"foot_", BodyPart::FOOT},
        {"ball_", BodyPart::FOOT},
    };
    for (const auto& row : NAMES)
        if (bone.starts_with(row.beginning))
            return row.part;
    return BodyPart::NONE;
}

BodyMesh::BodyMesh(bool is_male, Shared<const Model> body, const Surface& surface, Shared<const Skin> skin)
    : is_male(is_male)
    , model(std::move(body))
    , surface(surface)
    , skin(std::move(skin))
    , rig(*model->rig)
    , eye_height(is_male ? 1.699f : 1.656f)
    , mask_bottom(is_male ? 1.41f : 1.46f)
{
    std::vector<BodyPart> by_bind;
    for (const Skin::Bind& bind : this->skin->binds)
        by_bind.push_back(part_of(bind.bone));

    const std::size_t influences = static_cast<std::size_t>(surface.influences);
    std::unordered_map<std::string_view, std::uint32_t> places;
    for (std::uint32_t corner = 0; corner < surface.places.size(); ++corner) {
        const float* weights = &surface.weights[corner * influences];
        const std::size_t strongest = std::max_element(weights, weights + influences) - weights;
        parts.push_back(by_bind[surface.joints[corner * influences + strongest]]);
        const std::string_view place(reinterpret_cast<const char*>(&surface.places[corner]), sizeof(Vector3));
        twins.push_back(places.try_emplace(place, corner).first->second);
    }

    if (const int hand = rig.find("hand_l"); hand >= 0)
        _wrist = rig[hand].at_rest.place.x;
    int counts[2] = {};
    for (const Vector3& p : surface.places) {
        if (p.x == 0)
            continue;
        Foot& foot = feet[p.x > 0];
        if (p.y < 0.04f) {
            foot.heel = std::min(foot.heel, p.z);
            foot.toe = std::max(foot.toe, p.z);
        }
        if (p.y > 0.12f && p.y < 0.22f) {
            foot.middle += p.x;
            ++counts[p.x > 0];
        }
    }
    for (int side : {0, 1})
        feet[side].middle /= static_cast<float>(std::max(counts[side], 1));
}

const BodyMesh* BodyMesh::of(std::string_view sex)
{
    // Read once and never changed, as any model.
    static const BodyMesh* bodies[2];
    const bool is_male = sex == "m";
    const BodyMesh*& body = bodies[is_male];
    if (body)
        return body;
    Shared<const Model> model = Model::load(is_male ? MALE : FEMALE);
    if (!model || !model->rig)
        return nullptr;
    for (const char* bone : {"pelvis", "spine_02", "spine_03", "neck_01", "Head", "upperarm_r", "lowerarm_r", "hand_r",
             "upperarm_l", "lowerarm_l", "hand_l"}) // without these nobody can move
        if (model->rig->find(bone) < 0) {
            warn("FigureAnimatorV%s: Knochen %s fehlt", is_male ? "M" : "", bone);
            return nullptr;
        }
    // The tallest mesh with a skin; eyes and brows are small.
    const Model::Part* tallest = nullptr;
    for (const Model::Part& part : model->parts)
        if (part.mesh && part.skin && (!tallest || part.mesh->bounds().size().y > tallest->mesh->bounds().size().y))
            tallest = &part;
    if (!tallest || tallest->mesh->surfaces.empty() || tallest->mesh->surfaces[0].influences < 4)
        return nullptr;
    return body = new BodyMesh(is_male, model, tallest->mesh->surfaces[0], tallest->skin);
}

std::uint16_t BodyMesh::bind(std::string_view bone) const
{
    return static_cast<std::uint16_t>(std::max(skin->find(bone), 0));
}

float BodyMesh::looseness(std::uint32_t corner, Cloth cloth) const
{
    if (surface.extra[0].empty())
        return 0;
    const FourFloats& loose = surface.extra[0][corner];
    return LOOSEST * (cloth == TROUSERS ? loose.x : loose.y);
}
