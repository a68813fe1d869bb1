#include "game/app/previews/soldier_preview.h"

#include "base/text.h"
#include "files/content.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/studio.h"
#include "game/app/previews/treadmill.h"
#include "game/core/item_kinds.h"
#include "game/core/teams.h"
#include "game/looks/figures/classic_models.h"
#include "game/looks/figures/uniforms.h"
#include "game/play/player/player_movement.h"
#include "gui/gui.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

struct Held {
    const char* name;
    ItemKind item;
};
constexpr Held HOLDS[] = {{"Keine (F1)", ItemKind::NONE}, {"Gewehr (F2)", ItemKind::RIFLE},
    {"Pistole (F3)", ItemKind::PISTOL}, {"Granate (F4)", ItemKind::GRENADE}, {"Lampe (F5)", ItemKind::FLASHLIGHT},
    {"Drohnensteuerung (F6)", ItemKind::DRONE}};
constexpr const char* HOLD_NAMES[] = {"frei", "Gewehr getragen", "Gewehr zielt", "Pistole getragen", "Pistole zielt",
    "Gegenstand in der Hand", "Lampe", "Steuergeraet"};

struct Move {
    const char* name;
    double speed;
    bool crouches;
};
constexpr Move MOVES[] = {{"Stehen (1)", 0, false}, {"Gehen (2)", PlayerMovement::WALK_SPEED, false},
    {"Rennen (3)", PlayerMovement::SPRINT_SPEED, false}, {"Geduckt (4)", PlayerMovement::CROUCH_SPEED, true}};
constexpr double FASTEST = 12, JUMP_TIME = 0.7, JUMP_HEIGHT = 0.55, SHOT_PAUSE = 0.1, STEEPEST = 85, TURNING = 0.5;
constexpr double LEAVES_HAND = 0.55; // share of a throw

} // namespace

void SoldierPreview::ready()
{
    add_studio(*this,
        {.background = {0.55, 0.62, 0.7},
            .ambient = {0.75, 0.78, 0.85},
            .sun_pitch = -50,
            .sun_yaw = -35,
            .floor = {0.35, 0.4, 0.33},
            .floor_size = 60});
    _floor = &add<Treadmill>(Vector3{1.6f, 0.01f, 0.12f});
    _camera = &add<OrbitCamera>(Vector3{0, 0.95f, 0}, OrbitCamera::Reach{});
    _camera->field_of_view = 45;
    _camera->yaw = 0.6;
    _camera->pitch = 0.12;
    _camera->distance = 4.2;
    _camera->drag_yaw = 0.008;
    _camera->drag_pitch = 0.006;
    Layer& layer = add<Layer>(0);
    layer.add(_status, "Soldat-Animation (Vorschau)").pin(At::TOP_LEFT, 12, 8).outline(5);
    if (!has_content(ClassicModels::RIG_FIGURE)) {
        _status->text(format("%s nicht ladbar", ClassicModels::RIG_FIGURE));
        return;
    }
    layer.add<Panel>().width(330).pin(At::TOP_RIGHT, -12, 12).add(_panel);
    _dress();
    _show_panel();
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        const bool is_down = event.phase == InputEvent::DOWN;
        if (event.kind == InputEvent::MOUSE && event.code != 1)
            _aims_held = is_down;
        else if (event.kind == InputEvent::KEY && event.code == Keys::X)
            _fires = event.phase != InputEvent::UP;
        else
            return event.kind == InputEvent::KEY && is_down && _press(event.code);
        return true;
    });
}

void SoldierPreview::_dress()
{
    if (_figure)
        _figure->remove();
    _figure = adopt(CharacterFigure::make(
        {.player_color = {0.25, 0.45, 0.85}, .team_color = Teams::color(_team), .uniform = _uniform}));
}

void SoldierPreview::_show_panel()
{
    _panel->remove_children();
    Flow& moves = _panel->add<Flow>();
    for (const Move& move : MOVES)
        moves.add<Button>(move.name).on_press([this, &move] { _move(move.speed, move.crouches); });
    moves.add<Button>("Springen (5)").on_press([this] { _press(Keys::DIGIT_5); });
    moves.add<Button>("Werfen (T)").on_press([this] { _throw(); });

    std::vector<std::string> uniforms, teams, holds;
    for (int i = 0; i < Uniforms::COUNT; ++i)
        uniforms.emplace_back(Uniforms::uniform_name(i));
    for (int i = 0; i < Teams::COUNT; ++i)
        teams.emplace_back(Teams::team_name(i));
    for (const Held& held : HOLDS)
        holds.emplace_back(held.name);
    Form& form = _panel->add<Form>();
    form.choice("Uniform (U)", uniforms, _uniform, [this] { _dress(); });
    form.choice("Team (B)", teams, _team, [this] { _dress(); });
    form.choice("Hand", holds, _held);
    form.slider("Tempo", 0, FASTEST, _speed, Form::Then(), 0.1);
    form.add<Label>("Blick hoch/runter (Bild hoch / Bild runter, Pos1 = geradeaus)").wrap();
    form.slider("Blick", -STEEPEST, STEEPEST, _look, Form::Then(), 1);
    form.check("Ducken (C)", _crouches);
    form.check("Zielen (Z, oder rechte Maustaste halten)", _aims);
    form.check("Rueckwaerts (R)", _goes_back);
    form.check("Kamera dreht (Leertaste)", _turns);
}

void SoldierPreview::_move(double speed, bool crouches)
{
    _speed = speed;
    _crouches = crouches;
    _show_panel();
}

void SoldierPreview::_throw()
{
    if (HOLDS[_held].item == ItemKind::GRENADE)
        _figure->throw_item();
}

bool SoldierPreview::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(MOVES))) {
        const Move& move = MOVES[key - Keys::DIGIT_1];
        _move(move.speed, move.crouches);
        return true;
    }
    if (key >= Keys::F1 && key < Keys::F1 + int(std::size(HOLDS)))
        _held = key - Keys::F1;
    else
        switch (key) {
        case Keys::DIGIT_5:
            if (_jump <= 0)
                _jump = JUMP_TIME;
            break;
        case Keys::T: _throw(); break;
        case Keys::U:
            _uniform = (_uniform + 1) % Uniforms::COUNT;
            _dress();
            break;
        case Keys::B:
            _team = (_team + 1) % Teams::COUNT;
            _dress();
            break;
        case Keys::PAGE_UP: _look = std::min(_look + 10, STEEPEST); break;
        case Keys::PAGE_DOWN: _look = std::max(_look - 10, -STEEPEST); break;
        case Keys::HOME: _look = 0; break;
        case Keys::C: _crouches = !_crouches; break;
        case Keys::Z: _aims = !_aims; break;
        case Keys::R: _goes_back = !_goes_back; break;
        case Keys::SPACE: _turns = !_turns; break;
        default: return false;
        }
    _show_panel();
    return true;
}

int SoldierPreview::_hold() const { return hold_for_item(HOLDS[_held].item, _aims || _aims_held); }

void SoldierPreview::frame(double seconds)
{
    if (!_figure)
        return;
    const double speed = _goes_back ? -_speed : _speed;
    _camera->turning = _turns ? TURNING : 0;
    _jump = std::max(_jump - seconds, 0.0);
    _to_shot -= seconds;
    if (_fires && _to_shot <= 0) {
        _to_shot = SHOT_PAUSE;
        _figure->fire_shot();
    }
    _figure->position.y = float(JUMP_HEIGHT * std::sin(PI * _jump / JUMP_TIME));
    _figure->update(seconds,
        {.speed = speed, .crouches = _crouches, .flies = _jump > 0, .hold = _hold(), .look_pitch = radians(_look)});
    _figure->show_item(HOLDS[_held].item, _figure->throw_progress() < LEAVES_HAND);
    _floor->run(speed * seconds, 0);
    _status->text(format("Tempo %.1f m/s%s  Haltung: %s%s", speed, _crouches ? "  geduckt" : "", HOLD_NAMES[_hold()],
        _jump > 0 ? "  Sprung" : ""));
}
