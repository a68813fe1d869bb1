#include "game/app/previews/robes.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/core/item_kinds.h"
#include "game/core/teams.h"
#include "game/looks/clothing/robe_sway.h"
#include "game/play/player/player_movement.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

constexpr double WALK = PlayerMovement::WALK_SPEED, SPRINT = PlayerMovement::SPRINT_SPEED,
                 CROUCH = PlayerMovement::CROUCH_SPEED, STEP_TIME = 4, SHOT_PAUSE = 0.32;

struct Step {
    const char* label;
    CharacterFigure::Motion motion;
    bool shoots = false;
};
constexpr Step STEPS[] = {
    {"Stehen, Pistole tragen", {.hold = HOLD_PISTOL}},
    {"Stehen, zielen", {.hold = HOLD_PISTOL_AIM}},
    {"Stehen, schiessen", {.hold = HOLD_PISTOL_AIM}, true},
    {"Gehen, Pistole", {.speed = WALK, .hold = HOLD_PISTOL}},
    {"Gehen, schiessen", {.speed = WALK, .hold = HOLD_PISTOL_AIM}, true},
    {"Rennen, Pistole", {.speed = SPRINT, .hold = HOLD_PISTOL}},
    {"Rennen, schiessen", {.speed = SPRINT, .hold = HOLD_PISTOL_AIM}, true},
    {"Rueckwaerts, schiessen", {.speed = -WALK, .hold = HOLD_PISTOL_AIM}, true},
    {"Seitwaerts, schiessen", {.side_speed = WALK, .hold = HOLD_PISTOL_AIM}, true},
    {"Ducken, zielen", {.crouches = true, .hold = HOLD_PISTOL_AIM}},
    {"Geduckt gehen, schiessen", {.speed = CROUCH, .crouches = true, .hold = HOLD_PISTOL_AIM}, true},
    {"Springen, Pistole", {.speed = WALK, .flies = true, .hold = HOLD_PISTOL}},
    {"Rennen ohne Waffe", {.speed = SPRINT}},
    {"Down", {.is_down = true}},
};
constexpr int STEP_COUNT = int(std::size(STEPS));
constexpr int SETTLES = 120; // frames until skirts hang

struct Wearer {
    float x;
    const char* look;
    int team;
};
constexpr const char *WOMAN = "sex=w pants=-1 shirt=-1 carrier=-1 armband=0 goggles=-1 cap=5 boots=0 robe=",
                     *MAN = "sex=m pants=0 shirt=-1 carrier=-1 armband=0 goggles=-1 cap=4 boots=0 robe=";
constexpr Wearer WEARERS[]
    = {{-2.4f, WOMAN, Teams::BLUE}, {-0.8f, WOMAN, Teams::GREEN}, {0.8f, MAN, Teams::BLUE}, {2.4f, MAN, Teams::YELLOW}};

constexpr OrbitCamera::View VIEWS[] = {
    {"fest_01_alle", {0, 0.95f, 0}, PI, 0.05, 6.2},
    {"fest_02_frau_geschlossen", {-2.4f, 0.95f, 0}, PI + 0.3, 0.05, 2.6},
    {"fest_03_frau_offen", {-0.8f, 0.95f, 0}, PI + 0.3, 0.05, 2.6},
    {"fest_04_mann_geschlossen", {0.8f, 1, 0}, PI + 0.3, 0.05, 2.6},
    {"fest_05_mann_offen", {2.4f, 1, 0}, PI + 0.3, 0.05, 2.6},
    {"fest_06_frau_kopf", {-2.4f, 1.6f, 0}, PI + 0.3, 0.05, 0.9},
    {"fest_07_schnalle", {0.8f, 1.1f, 0}, PI + 0.15, 0.05, 1.1},
    {"fest_09_mann_offen_nah", {2.4f, 1.25f, 0}, PI + 0.1, 0.05, 1.4},
    {"fest_08_seite_hinten", {0, 0.95f, 0}, 0.6, 0.08, 6.2},
};

} // namespace

void RobesPreview::ready()
{
    const bool moves = tree().keep<CommandLine>().text("page") != "stand";
    add_studio(*this,
        {.ambient_energy = 0.6f, .floor = moves ? Color{0.5, 0.55, 0.5} : Color{0.72, 0.75, 0.8}, .floor_size = 30});
    _camera = &add<OrbitCamera>(
        Vector3{moves ? -0.8f : 0, moves ? 0.95f : 1, 0}, OrbitCamera::Reach{0.6, 14, -0.2, 1.3, 0, 0.1});
    _camera->field_of_view = 46;
    _camera->yaw = moves ? PI + 0.5 : PI;
    _camera->pitch = 0.08;
    _camera->distance = moves ? 5 : 5.5;
    _camera->drag_yaw = 0.008;
    _camera->drag_pitch = 0.006;
    bool is_open = false;
    for (const Wearer& wearer : WEARERS) {
        CharacterFigure& figure = adopt(CharacterFigure::make(
            {.look = wearer.look + std::to_string(int(is_open)), .team_color = Teams::color(wearer.team)}));
        figure.position.x = wearer.x;
        is_open = !is_open;
        _figures.emplace_back(figure);
    }
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
    if (!moves) {
        add<PictureSeries>(
            PictureSeries::names(VIEWS), [this](int i) { _camera->show(VIEWS[i]); }, 24, SETTLES);
        return;
    }
    _text = &add_caption(*this, "").font(26).outline(6);
    _go_to(0);
    std::vector<std::string> names;
    for (int i = 1; i <= STEP_COUNT; ++i)
        names.push_back(format("bewegung_%02d", i));
    add<PictureSeries>(
        names,
        [this](int step) {
            _is_paused = true;
            _go_to(step);
        },
        75, SETTLES);
}

void RobesPreview::_go_to(int step)
{
    _step = (step + STEP_COUNT) % STEP_COUNT;
    _step_left = STEP_TIME;
    _text->text(format("%d/%d  %s   (Leertaste halten, Pfeile blaettern)", _step + 1, STEP_COUNT, STEPS[_step].label));
}

bool RobesPreview::_press(int key)
{
    const int across = (key == Keys::RIGHT) - (key == Keys::LEFT), up = (key == Keys::UP) - (key == Keys::DOWN);
    if (_text && key == Keys::SPACE)
        _is_paused = !_is_paused;
    else if (_text && across != 0)
        _go_to(_step + across);
    else if (!_text && (across != 0 || up != 0))
        _camera->target += Vector3{0.3f * float(-across), 0.2f * float(up), 0};
    else
        return false;
    return true;
}

void RobesPreview::frame(double seconds)
{
    const Step still{}, &step = _text ? STEPS[_step] : still;
    _to_shot -= seconds;
    const bool fires = step.shoots && _to_shot <= 0;
    if (fires)
        _to_shot = SHOT_PAUSE;
    for (const Handle<CharacterFigure>& figure : _figures) {
        if (auto* sway = figure->find<RobeSway>())
            sway->extra_speed = {float(step.motion.side_speed), 0, float(step.motion.speed)};
        if (fires)
            figure->fire_shot();
        figure->show_item(is_pistol(step.motion.hold) ? ItemKind::PISTOL : ItemKind::NONE);
        figure->update(seconds, step.motion);
    }
    _step_left -= seconds;
    if (_text && !_is_paused && _step_left <= 0)
        _go_to(_step + 1);
}
