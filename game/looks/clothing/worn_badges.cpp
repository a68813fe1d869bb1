#include "game/looks/clothing/worn_badges.h"

#include "files/content.h"
#include "game/looks/clothing/holo_generator.h"
#include "math/scalar.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>
#include <map>

static constexpr float SIZE = 0.075f, COLUMN = 0.082f, ROW = 0.078f, ARM_STEP = 0.07f; // metres
static constexpr float SHOULDER_TILT = 28;                                             // degrees
static constexpr float SEEN_FROM = 14;
static constexpr float ROBE = 0.02f; // how much further out its cloth lies than a shirt's

// How far the cloth lies before the spine, how much it looks up there, and how round it is (1 / metres).
struct Chest {
    float depth, slope, bend;
};
static constexpr Chest SOLDIER[] = {{0.187f, 0, 0}, {0.207f, 0, 0}};
static constexpr Chest CHESTS[2][2][2] = {
    // by sex, carrier and row
    {{{0.121f, 0.45f, 1.6f}, {0.158f, 0.25f, 1.6f}}, {{0.150f, 0.45f, 0.9f}, {0.179f, 0.05f, 0.9f}}},
    {{{0.139f, 0.34f, 0.5f}, {0.147f, 0, 0.5f}}, {{0.162f, 0.36f, 0.7f}, {0.168f, 0, 0.6f}}},
};

// A file of its own comes before what the catalogue describes.
static Owned<Node3D> build(const Andenken::Badge& badge)
{
    const std::string file = "objects/andenken/" + badge.model + ".glb";
    if (is_content_name(file) && has_content(file))
        if (const Shared<const Model> model = Model::load(file))
            return build_model(*model, badge.id);
    static std::map<std::string, Shared<Mesh>> made;
    Shared<Mesh>& mesh = made[badge.id];
    if (!mesh)
        mesh = make_badge(badge.shape);
    return make<MeshInstance>(badge.id, mesh);
}

static void show_near_by(Node& node)
{
    if (auto* visual = dynamic_cast<Visual*>(&node)) {
        visual->shadow = Visual::NONE;
        visual->to = SEEN_FROM;
    }
    for (Node& child : node.children())
        show_near_by(child);
}

void WornBadges::put(Skeleton& skeleton, const Andenken& catalog, const std::string& text, const Wearer& wearer)
{
    while (auto* old = skeleton.find<WornBadges>())
        old->remove();
    const Record worn = catalog.decode(text);
    const HoloGenerator holo = HoloGenerator::read(text);
    for (const Andenken::Slot& slot : Andenken::SLOTS) {
        const Array ids = worn.array(slot.key);
        const bool has_holo = !holo.item.empty() && slot.key == std::string_view("brust");
        if (ids.size() == 0 && !has_holo)
            continue;
        WornBadges& place = skeleton.adopt(Owned<WornBadges>(new WornBadges(skeleton, slot, wearer)));
        for (const Value& id : ids)
            if (const Andenken::Badge* badge = catalog.find(id.text()))
                show_near_by(place.adopt(build(*badge)));
        if (has_holo)
            place.adopt(holo.build_box(wearer.team_color, wearer.has_shock_holo));
        place._place();
    }
}

Vector3 WornBadges::anchor(const Skeleton& skeleton, std::string_view slot)
{
    const bool is_soldier = skeleton.pose.rig().find("upperarm_l") < 0, is_left = slot.ends_with("_l");
    const char* name = slot == "brust" ? (is_soldier ? "Chest" : "spine_03")
        : is_soldier                   ? (is_left ? "LeftUpperArm" : "RightUpperArm")
                                       : (is_left ? "upperarm_l" : "upperarm_r");
    const int bone = skeleton.pose.rig().find(name);
    const Vector3 place = bone < 0 ? Vector3{} : skeleton.pose[bone].place;
    return skeleton.to_world(place + UP * (slot.starts_with("schulter") ? 0.07f : 0));
}

WornBadges::WornBadges(Skeleton& skeleton, const Andenken::Slot& slot, const Wearer& wearer)
    : Node3D("Andenken_" + std::string(slot.key))
    , _skeleton(skeleton)
    , _slot(slot.key)
    , _wearer(wearer)
    , _is_left(_slot.ends_with("_l"))
{
    skeleton.posed.connect(*this, [this] { _place(); });
}

Vector3 WornBadges::_bone(const char* name) const
{
    const int bone = _skeleton.pose.rig().find(name);
    return bone < 0 ? Vector3{} : _skeleton.pose[bone].place;
}

// On the posed body. Both kinds of figures have these bones under other names.
void WornBadges::_place()
{
    const bool is_soldier = _skeleton.pose.rig().find("upperarm_l") < 0;
    const Vector3 chest = _bone(is_soldier ? "Chest" : "spine_03");
    const Vector3 left = _bone(is_soldier ? "LeftUpperArm" : "upperarm_l");
    const Vector3 right = _bone(is_soldier ? "RightUpperArm" : "upperarm_r"), shoulder = _is_left ? left : right;
    const Vector3 elbow
        = _bone(is_soldier ? (_is_left ? "LeftLowerArm" : "RightLowerArm") : (_is_left ? "lowerarm_l" : "lowerarm_r"));
    const Vector3 up = normalized(_bone(is_soldier ? "Neck" : "neck_01") - chest);
    const Vector3 front = normalized(cross(left - right, up)), side = normalized(cross(up, front));
    const Vector3 outwards = _is_left ? side : -side;

    const float robe = _wearer.has_robe ? ROBE : 0;
    int number = 0, count = 0;
    for ([[maybe_unused]] Node& child : children())
        ++count;
    for (Node& child : children()) {
        const int row = number / 4, in_row = std::min(4, count - 4 * row);
        Vector3 place, x = side, y = up, z = front;
        if (_slot == "brust") {
            const Chest& cloth = (is_soldier ? SOLDIER : CHESTS[_wearer.is_male][_wearer.has_carrier])[row > 0];
            const float aside = (float(number % 4) - float(in_row - 1) / 2) * COLUMN;
            place = chest + up * (0.12f - float(row) * ROW) + side * aside
                + front * (cloth.depth + robe - cloth.bend * aside * aside);
            z = normalized(front + side * (2 * cloth.bend * aside) + up * cloth.slope);
            x = normalized(cross(up, z));
            y = cross(z, x);
        } else if (_slot.starts_with("schulter")) {
            const float tilt = float(radians(SHOULDER_TILT));
            z = normalized(up * std::cos(tilt) + outwards * std::sin(tilt));
            y = normalized(front - z * dot(front, z));
            x = cross(y, z);
            place = shoulder
                + up
                    * (is_soldier                 ? 0.08f
                            : _wearer.has_carrier ? 0.086f
                                                  : 0.068f)
                - outwards * 0.025f + z * robe;
        } else {
            const Vector3 down = normalized(elbow - shoulder), away = outwards - down * dot(outwards, down);
            z = away.length() > 0.2f ? normalized(away) : outwards;
            y = -down;
            x = normalized(cross(y, z));
            const float off = is_soldier ? 0.077f : _wearer.is_male ? 0.07f : 0.053f;
            const float band
                = number == 1 ? 0.009f : -0.006f * float(number); // the armband lies there; arms grow thinner
            place = shoulder + down * (0.06f + float(number) * ARM_STEP) + z * (off + band + robe);
        }
        static_cast<Node3D&>(child).set_local(Transform::from_axes(x * SIZE, y * SIZE, z * SIZE, place));
        ++number;
    }
}
