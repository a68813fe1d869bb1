#include "game/app/previews/headgear.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/teams.h"
#include "game/looks/clothing/clothing_fest.h"
#include "game/looks/clothing/clothing_helmet.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/ghost_figures.h"
#include "game/play/weapons/lamp_light.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

namespace {

constexpr OrbitCamera::View LAMP_VIEWS[] = {
    {"lampe_nah", {-0.55f, 1.7f, 0}, -0.75, 0.08, 1.0},
    {"lampe_vorn", {0, 1.65f, 0}, 0, 0.05, 2.6},
    {"nacht_figuren", {0, 1.4f, 0.8f}, -0.7, 0.12, 4.0},
    {"nacht_lichtkegel", {0, 1.3f, 3.5f}, -2.6, 0.28, 7.0},
};
constexpr int FIRST_NIGHT_VIEW = 2;
constexpr float CONE_LENGTH = 5;

struct Turn {
    const char* name;
    double degrees, pitch;
};
constexpr Turn TURNS[] = {{"vorn", 0, 0.08}, {"schraeg", 40, 0.15}, {"seite", 90, 0}, {"hinten", 160, 0.2}};
constexpr float ROW_DROP = 3; // the women stand below the men

constexpr OrbitCamera::View HAT_VIEWS[] = {
    {"01_soldaten_teams", {0, 1.1f, 0}, PI, 0.05, 4.4},
    {"02_soldat_nah_vorn", {-1.1f, 1.6f, 0}, PI + 0.45, 0.05, 1.0},
    {"03_soldat_nah_seite", {-2.2f, 1.6f, 0}, -PI / 2, 0.05, 1.0},
    {"04_npcs", {6, 1.1f, 0}, PI, 0.05, 5.0},
    {"05_npc_nah", {5.4f, 1.55f, 0}, PI + 0.35, 0.05, 1.2},
    {"06_weitere_npcs", {13, 1.1f, 0}, PI, 0.05, 6.5},
    {"07_zorize_und_co", {-6, 1.1f, 0}, PI, 0.05, 4.2},
    {"08_zorize_nah", {-7.2f, 1.55f, 0}, PI - 0.4, 0.05, 1.0},
    {"09_zorize_seite", {-7.2f, 1.55f, 0}, PI / 2 + 0.2, 0.05, 1.0},
};
constexpr const char* HAT_LOOKS[] = {
    "sex=w pants=3 shirt=-1 carrier=-1 armband=-1 goggles=-1 boots=0",
    "sex=w pants=-1 shirt=-1 carrier=3 armband=-1 goggles=2 boots=0",
    "sex=m pants=3 shirt=0 carrier=-1 armband=-1 goggles=-1 boots=0",
};

} // namespace

void HeadgearPreview::ready()
{
    _page = tree().keep<CommandLine>().text("page", "lamp");
    if (_page == "lamp")
        _lamps();
    else if (_page == "helmets")
        _helmets();
    else if (_page == "hats")
        _hats();
    else {
        print("--page=lamp, helmets oder hats");
        return MainLoop::quit(tree(), 2);
    }
    _camera->drag_yaw = 0.008;
    _camera->drag_pitch = _page == "hats" ? 0.006 : 0.005;
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
}

LookFigure* HeadgearPreview::_add_look(const std::string& look, Vector3 place, bool faces_us)
{
    Owned<LookFigure> figure = LookFigure::build(CharLook::decode(look), {.face = int(_figures.size())});
    if (!figure)
        return nullptr;
    LookFigure& person = adopt(std::move(figure));
    person.position = place;
    person.rotation.y = faces_us ? float(PI) : 0;
    _figures.emplace_back(person);
    return &person;
}

// ---- Helmet lamps ----

void HeadgearPreview::_lamps()
{
    _air = &add_studio(*this, {.sun_pitch = -40, .sun_yaw = -25});
    _camera = &add<OrbitCamera>(Vector3{0, 1.55f, 0}, OrbitCamera::Reach{0.3, 100, -0.4, 1.2, 0, 0.1});
    _camera->field_of_view = 38;
    _camera->yaw = -0.6;
    _camera->distance = 2.6;
    find<DirectionalLight>()->has_shadow = false;
    const struct {
        const char* name;
        Vector3 size, place;
        Color color;
    } BLOCKS[] = {{"Boden", {20, 0.1f, 24}, {0, -0.05f, 4}, {0.36, 0.37, 0.36}},
        {"Wand", {12, 4, 0.2f}, {0, 2, 7}, {0.55, 0.52, 0.47}}};
    for (const auto& block : BLOCKS) {
        MeshInstance& part = add<MeshInstance>(block.name, share<Mesh>(make_box(block.size)));
        part.position = block.place;
        part.tint = block.color;
    }
    add_caption(*this, "N  Tag und Nacht   L  Lampen   Maus ziehen = drehen, Rad = Abstand");
    const struct {
        const char* sex;
        float x;
        int finish;
    } WEARERS[] = {{"m", -0.55f, 1}, {"w", 0.55f, 0}};
    for (const auto& wearer : WEARERS) {
        LookFigure* person = _add_look(
            format("sex=%s pants=1 shirt=0 carrier=1 armband=0 goggles=-1 gloves=0 boots=0 helm=%d halter=0",
                wearer.sex, wearer.finish),
            {wearer.x, 0, 0}, true);
        if (auto* lamp = person ? person->find<Node3D>(ClothingHelmet::LAMP_NAME) : nullptr)
            _lights.push_back({lamp->find<Node3D>(ClothingHelmet::LAMP_TIP), LampLight::add_light(*this),
                LampLight::add_cone(*this)});
    }
    _set_night(false);
    add<PictureSeries>(
        PictureSeries::names(LAMP_VIEWS),
        [this](int i) {
            _set_night(i >= FIRST_NIGHT_VIEW);
            _camera->show(LAMP_VIEWS[i]);
        },
        20);
}

void HeadgearPreview::_set_night(bool is_night)
{
    _is_night = is_night;
    find<DirectionalLight>()->energy = is_night ? 0.04f : 1;
    _air->background_color = is_night ? Color{0.015, 0.02, 0.035} : Color{0.56, 0.66, 0.78};
    _air->sky_top = _air->sky_horizon = _air->ground = _air->background_color;
    _air->ambient = is_night ? Color{0.35, 0.4, 0.55} : Color{0.8, 0.82, 0.9};
    _air->ambient_energy = is_night ? 0.18f : 0.7f;
}

// ---- Helmets ----

void HeadgearPreview::_helmets()
{
    add_studio(*this, {.sun_pitch = -40, .sun_yaw = 25});
    _camera = &add<OrbitCamera>(Vector3{0, 1.65f, 0}, OrbitCamera::Reach{0.3, 100, -0.4, 1.2, 0, 0.1});
    _camera->field_of_view = 35;
    _camera->yaw = 0.35;
    _camera->pitch = 0.08;
    _camera->distance = 3.2;
    tree().keep<Display>().saved_share = 0.5f; // heads and shoulders
    std::vector<std::string> names;
    for (const char* sex : {CharLook::SEX_MALE, CharLook::SEX_FEMALE}) {
        const bool is_male = *sex == 'm';
        for (int finish = 0; finish < int(std::size(HELMET_NAMES)); ++finish)
            _add_look(format("sex=%s pants=1 shirt=0 carrier=1 armband=0 goggles=%d gloves=0 boots=0 helm=%d", sex,
                          finish % 2 == 0 ? 0 : -1, finish),
                {(float(finish) - 1.5f) * 0.62f, is_male ? 0 : -ROW_DROP, 0}, true);
        for (const Turn& turn : TURNS)
            names.push_back(format("%s_%s", is_male ? "mann" : "frau", turn.name));
    }
    add<PictureSeries>(
        names,
        [this](int i) {
            const Turn& turn = TURNS[i % int(std::size(TURNS))];
            for (const Handle<CharacterFigure>& figure : _figures)
                figure->rotation.y = float(PI + radians(turn.degrees));
            const float drop = i < int(std::size(TURNS)) ? 0 : ROW_DROP;
            _camera->show({turn.name, {0, 1.66f - drop, 0}, 0, turn.pitch, 4.2});
        },
        12);
}

// ---- Christmas hats ----

void HeadgearPreview::_add_soldier(int team, float x, bool has_hat)
{
    CharacterFigure& soldier
        = adopt(CharacterFigure::make({.player_color = {0.25, 0.45, 0.85}, .team_color = Teams::color(team)}));
    soldier.position.x = x;
    if (auto* skeleton = soldier.find<Skeleton>(); skeleton && has_hat)
        ClothingFest::put_hat(*skeleton, Teams::color(team), false);
    _figures.emplace_back(soldier);
}

void HeadgearPreview::_hats()
{
    add_studio(*this, {.sun_pitch = -50, .floor = {0.86, 0.88, 0.92}, .floor_size = 60});
    _camera = &add<OrbitCamera>(Vector3{0, 1.45f, 0}, OrbitCamera::Reach{0.6, 14, -0.2, 1.3, 0, 0.1});
    _camera->field_of_view = 50;
    _camera->yaw = PI + 0.3;
    _camera->pitch = 0.12;
    _camera->distance = 5;
    add_caption(*this, "Pfeile = weitergehen   Maus ziehen = drehen, Rad = Abstand");
    const std::string hat = " cap=" + std::to_string(CharLook::santa_index());
    for (int i = 0; i < int(std::size(HAT_LOOKS)); ++i)
        if (LookFigure* person = _add_look(HAT_LOOKS[i] + hat, {-7.2f + 1.2f * float(i), 0, 0}, false)) {
            const Rig& rig = person->skeleton().pose.rig();
            const Vector3 head = rig[rig.find("Head")].at_rest.place, size = person->skeleton().world().scale();
            print("MUETZE Knochen Head (%.3f, %.3f, %.3f) Skalierung (%.3f, %.3f, %.3f)", head.x, head.y, head.z,
                size.x, size.y, size.z);
        }
    for (int team = 0; team < Teams::COUNT; ++team)
        _add_soldier(team, float(team - 2) * 1.1f, true);
    _add_soldier(Teams::BLUE, 2.2f, false);
    int number = 0;
    for (const GhostFigures::Entry& person : GhostFigures::list()) { // eleven people of the town
        _add_look(person.look + hat + " helm=-1",
            {number < 4 ? 4.2f + 1.2f * float(number) : 5.3f + 1.1f * float(number), 0, 0}, false);
        if (++number == 11)
            break;
    }
    add<PictureSeries>(
        PictureSeries::names(HAT_VIEWS), [this](int i) { _camera->show(HAT_VIEWS[i]); }, 24, 90);
}

// ---- All ----

bool HeadgearPreview::_press(int key)
{
    const int across = (key == Keys::RIGHT) - (key == Keys::LEFT), along = (key == Keys::DOWN) - (key == Keys::UP);
    if (_page == "lamp" && key == Keys::N)
        _set_night(!_is_night);
    else if (_page == "lamp" && key == Keys::L)
        _are_lamps_on = !_are_lamps_on;
    else if (_page == "hats" && (across != 0 || along != 0))
        _camera->target += Vector3{0.3f * float(across), 0, 0.3f * float(along)};
    else
        return false;
    return true;
}

void HeadgearPreview::frame(double seconds)
{
    for (const Handle<CharacterFigure>& figure : _figures)
        figure->update(seconds, {});
    for (const Lamp& lamp : _lights) {
        if (!lamp.tip)
            continue;
        ClothingHelmet::set_lamp(*static_cast<Node3D*>(lamp.tip->parent()), true, _are_lamps_on);
        lamp.light->is_shown = lamp.cone->is_shown = _are_lamps_on;
        const Transform tip = lamp.tip->world();
        const Transform place = Transform::looking(tip.place(), tip.place() + tip.axis(2)); // people are modelled so
        LampLight::shine(*lamp.light, place, LampLight::LEVELS[0]);
        LampLight::show_dust(*lamp.cone, place, CONE_LENGTH, LampLight::LEVELS[0].haze);
    }
}
