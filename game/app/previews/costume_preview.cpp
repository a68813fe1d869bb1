#include "game/app/previews/costume_preview.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/studio.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "game/people/npc/npc_figure.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "render/label3d.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>

namespace {

struct Costume {
    const char* sex;
    int outfit, cap, size;
    const char* caption;
};
constexpr Costume AGES[] = {
    {"w", 3, 8, 0, "Frau\nBuergertracht + Haube"},
    {"w", 0, -1, 1, "Jugendliche\nBauerntracht"},
    {"w", 1, 8, 2, "Maedchen\nBauerntracht + Haube"},
    {"m", 2, 6, 0, "Mann\nBuergertracht + Hut"},
    {"m", 0, -1, 1, "Jugendlicher\nBauerntracht"},
    {"m", 1, 7, 2, "Junge\nBauerntracht + Barett"},
};

struct Rank {
    const char* name;
    int first_robe;
    int caps[6]; // three women, three men
};
constexpr Rank RANKS[] = {{"patrizier", 2, {8, 8, 8, 7, 6, 7}}, {"adel", 5, {5, 5, 5, 9, 9, 9}}};

constexpr double PLACES[] = {-2.5, -1.55, -0.6, 0.6, 1.55, 2.5};
constexpr double STANDS_PITCH = 0.08, LIES_PITCH = 0.7; // from where one sees their faces
constexpr double SPEEDS[] = {0, 1.5, 3.5, 5.5};         // keys 1 to 4
constexpr const char* GROUPS[] = {"kinder", "patrizier", "adel"};

// Chosen by key: the scene begins anew with it, where no switch says otherwise.
struct CostumeChoice {
    std::string group = GROUPS[0];
    double lying = 0;
};

} // namespace

void CostumePreview::ready()
{
    add_studio(*this,
        {.background = {0.55, 0.65, 0.78},
            .ambient = {0.7, 0.72, 0.78},
            .ambient_energy = 1,
            .sun_pitch = -50,
            .sun_yaw = 35,
            .floor = {0.45, 0.55, 0.38}});
    OrbitCamera& camera = add<OrbitCamera>(Vector3{0, 0.85f, 0}, OrbitCamera::Reach{1.5, 14, -0.2, 0.9});
    camera.field_of_view = 40;
    camera.yaw = PI;
    camera.pitch = STANDS_PITCH;
    camera.distance = 6.2;
    camera.drag_yaw = 0.01;
    camera.drag_pitch = 0.005;
    camera.turns_by_key = 0.3;
    tree().keep<Display>().rounds_before_shot = 180; // lying down and walking need a moment
    const CommandLine& line = tree().keep<CommandLine>();
    const CostumeChoice& choice = tree().keep<CostumeChoice>();
    _group = line.text("gruppe", choice.group);
    _lying = line.number("liegen", choice.lying);
    if (_lying > 0)
        camera.pitch = LIES_PITCH;
    _speed = line.number("speed");
    add<Layer>(0)
        .add<Label>()
        .pin({0, 0}, 12, 8)
        .outline(3)
        .text("1 stehen  2 gehen  3 joggen  4 rennen   L hinlegen   G nächste Gruppe   Maus ziehen, Rad, Leertaste");
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
    _show();
}

bool CostumePreview::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(SPEEDS))) {
        _speed = SPEEDS[key - Keys::DIGIT_1];
        return true;
    }
    CostumeChoice choice{_group, _lying};
    if (key == Keys::L) {
        choice.lying = _lying > 0 ? 0 : 1;
    } else if (key == Keys::G) {
        const auto* now = std::find(std::begin(GROUPS), std::end(GROUPS) - 1, _group);
        choice.group = GROUPS[(now - GROUPS + 1) % int(std::size(GROUPS))];
    } else {
        return false;
    }
    tree().keep<CostumeChoice>() = choice;
    tree().change_scene([]() -> Owned<Node> { return make<CostumePreview>(); });
    return true;
}

// Where the joints of somebody who lies ended up.
void CostumePreview::_print_legs()
{
    const Skeleton& skeleton = _people[0].figure->skeleton();
    std::string line = "BEINE";
    for (const char* bone : {"pelvis", "spine_03", "upperarm_r", "lowerarm_r", "hand_r", "upperarm_l", "lowerarm_l",
             "hand_l", "calf_l", "calf_r"})
        if (const int number = skeleton.pose.rig().find(bone); number >= 0) {
            const Vector3 at = skeleton.pose[number].place;
            line += format(" %s(%.2f,%.2f,%.2f)", bone, at.x, at.y, at.z);
        }
    print("%s", line);
}

void CostumePreview::_show()
{
    if (!LookFigure::available()) {
        add<Label3D>("Hinweis", "Die Figurenmodelle fehlen (Ordner velmo/).").position.y = 1;
        return;
    }
    for (int i = 0; i < int(std::size(PLACES)); ++i) {
        const Costume& costume = AGES[i];
        const bool is_male = i >= 3;
        Record look = CharLook::default_look(costume.sex);
        for (const char* slot : {"goggles", "carrier", "armband", "shirt", "pants", "boots"})
            look.set(slot, -1);
        if (_group == GROUPS[0]) {
            look.set("outfit", costume.outfit);
            look.set("cap", costume.cap);
            look.set("size", costume.size);
            _put(look, PLACES[i], costume.caption);
            continue;
        }
        const Rank& rank = RANKS[_group != RANKS[0].name];
        const int robe = rank.first_robe + i % 3;
        look.set("robe", robe);
        look.set("cap", rank.caps[i]);
        look.set("boots", 0);
        look.set("pants", is_male ? 0 : -1);
        _put(look, PLACES[i], std::string(CharLook::item_names("robe")[robe]) + (is_male ? "\nMann" : "\nFrau"));
    }
}

void CostumePreview::_put(Record look, double x, const std::string& caption)
{
    Owned<LookFigure> figure = LookFigure::build(look, {});
    if (!figure)
        return;
    Node3D& stand = add<Node3D>("Platz");
    stand.position.x = static_cast<float>(x);
    LookFigure& person = stand.add<Node3D>("Liegen").adopt(std::move(figure));
    _people.push_back({stand, person});
    Label3D& label = stand.add<Label3D>("Schild", caption);
    label.size = 36;
    label.metres_per_pixel = 0.0028f;
    label.facing = Label3D::FIXED;
    label.outline = 10;
    // Above the ground, before the widest skirt; at the feet of who lies.
    label.position = {float(mix(0, 0.7, _lying)), 0.12f, float(mix(-0.95, 0, _lying))};
    label.rotation = {float(radians(-70)), float(PI), 0};
}

void CostumePreview::frame(double seconds)
{
    if (_lying > 0 && !_people.empty() && ++_frames % 120 == 60)
        _print_legs();
    // Who lies would have his head in the next one's skirt: they lie down one behind the other.
    find<OrbitCamera>()->target.y = static_cast<float>(mix(0.85, 0.2, _lying));
    for (std::size_t i = 0; i < _people.size(); ++i) {
        const Person& person = _people[i];
        person.stand->position = {
            static_cast<float>(mix(PLACES[i], 0.8, _lying)), 0, static_cast<float>(0.8 * (2.5 - double(i)) * _lying)};
        auto& pivot = *static_cast<Node3D*>(person.figure->parent());
        pivot.rotation.z = static_cast<float>(_lying * PI / 2);
        pivot.position.y
            = static_cast<float>(NpcFigure::LYING_LIFT * CharLook::size_scale(person.figure->look()) * _lying);
        person.figure->lying().amount = _lying;
        person.figure->update(seconds, {.speed = _speed});
    }
}
