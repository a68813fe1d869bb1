#include "game/app/previews/wardrobe.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/studio.h"
#include "game/core/item_kinds.h"
#include "game/core/teams.h"
#include "game/looks/clothing/robe_sway.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/uniforms.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>

namespace {

struct Move {
    const char* name;
    double speed;
    bool crouches;
};
constexpr Move MOVES[] = {{"Stehen", 0, false}, {"Gehen", 1.5, false}, {"Joggen", 3.5, false}, {"Rennen", 6, false},
    {"Ducken", 0, true}, {"Geduckt gehen", 1.2, true}}; // keys 1 to 6

struct Held {
    const char* name;
    ItemKind item;
};
constexpr Held HOLDS[] = {{"Keine", ItemKind::NONE}, {"Gewehr", ItemKind::RIFLE}, {"Pistole", ItemKind::PISTOL},
    {"Granate", ItemKind::GRENADE}, {"Lampe", ItemKind::FLASHLIGHT}, {"Drohnensteuerung", ItemKind::DRONE}}; // F1 to F6

struct Garment {
    int key;
    const char* name;
    const char* slot;
};
constexpr Garment GARMENTS[] = {{Keys::G, "G  Schutzbrille", "goggles"}, {Keys::V, "V  Handschuhe", "gloves"},
    {Keys::M, "M  Sturmmaske", "mask"}, {Keys::C, "C  Kopfbedeckung", "cap"}, {Keys::J, "J  Helm", "helm"},
    {Keys::P, "P  Plattenträger", "carrier"}, {Keys::T, "T  Hemd", "shirt"}, {Keys::H, "H  Hose", "pants"},
    {Keys::B, "B  Stiefel", "boots"}, {Keys::I, "I  Festkleid", "robe"}, {Keys::O, "O  Tracht", "outfit"}};

constexpr double JUMP_TIME = 0.7, JUMP_HEIGHT = 0.55, SHOT_PAUSE = 0.1, SIDE_SPEED = 1.5;
constexpr int MARKS = 24;
constexpr float MARK_GAP = 1.5f;

} // namespace

Wardrobe::Wardrobe() : Node3D("Ankleide") {}

void Wardrobe::ready()
{
    add_studio(*this);
    const auto mark = share<Mesh>(make_box({1.6f, 0.01f, 0.12f}));
    for (int i = 0; i < MARKS; ++i) {
        auto& line = add<MeshInstance>("Strich", mark);
        line.position.z = (float(i) - MARKS / 2) * MARK_GAP;
        _marks.emplace_back(line);
    }

    const std::string figure = tree().keep<CommandLine>().text("figure", "both");
    if (figure == "soldier")
        _looks = {""};
    else
        for (const char* sex : {CharLook::SEX_FEMALE, CharLook::SEX_MALE})
            if (figure == sex || figure == "both")
                _looks.push_back(CharLook::encode(CharLook::default_look(sex)));
    if (_looks.empty()) {
        print("--figure=w, m, both oder soldier");
        return;
    }
    _text = add<Layer>(0).add<Label>().pin({0, 0}, 16, 12).outline(3);
    _camera = add<OrbitCamera>(Vector3{0, 0.95f, 0}, OrbitCamera::Reach{});
    _camera->field_of_view = 45;
    _camera->yaw = PI - 0.6;
    _camera->pitch = 0.12;
    _camera->distance = 4.2;
    tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
    _dress();
}

void Wardrobe::_dress()
{
    for (const Handle<CharacterFigure>& figure : _figures)
        if (figure)
            figure->remove();
    _figures.clear();
    for (std::size_t i = 0; i < _looks.size(); ++i) {
        CharacterFigure& figure = adopt(CharacterFigure::make({.look = _looks[i],
            .player_color = {0.25, 0.45, 0.85},
            .team_color = Teams::color(_team),
            .uniform = _uniform,
            .face = int(i)}));
        figure.position.x = 1.2f * (float(i) - float(_looks.size() - 1) / 2);
        _figures.emplace_back(figure);
    }
    _text->text(_help());
}

std::string Wardrobe::_help() const
{
    std::string text;
    int number = 0;
    for (const Move& move : MOVES)
        text += format("%s%d  %s\n", &move == MOVES + _move ? "> " : "", ++number, move.name);
    number = 0;
    for (const Held& held : HOLDS)
        text += format("%sF%d  %s\n", &held == HOLDS + _hold ? "> " : "", ++number, held.name);
    if (_looks[0].empty()) {
        text += format("U  Uniform: %s\n", Uniforms::uniform_name(_uniform));
    } else {
        const Record look = CharLook::decode(_looks[0]);
        for (const Garment& garment : GARMENTS) {
            const int item = look.whole(garment.slot, -1);
            text += format("%s: %s\n", garment.name, item < 0 ? "keine" : CharLook::item_names(garment.slot)[item]);
        }
    }
    text += format("K  Team: %s\n", Teams::team_name(_team));
    return text
        + "A / D  seitwärts   R  rückwärts   7  springen   Y  knien\n"
          "Z oder rechte Maustaste  zielen   X  schießen   N  werfen   Pfeil hoch / runter  Blick\n"
          "Maus ziehen  drehen   Rad  Abstand   Leertaste  Kamera dreht";
}

bool Wardrobe::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(MOVES)))
        _move = key - Keys::DIGIT_1;
    else if (key >= Keys::F1 && key < Keys::F1 + int(std::size(HOLDS)))
        _hold = key - Keys::F1;
    for (const Garment& garment : GARMENTS) {
        if (garment.key != key || _looks[0].empty())
            continue;
        for (std::string& text : _looks) {
            Record look = CharLook::decode(text);
            const int next = look.whole(garment.slot, -1) + 1;
            look.set(garment.slot, next < int(CharLook::item_names(garment.slot).size()) ? next : -1);
            text = CharLook::encode(look);
        }
        _dress();
        return true;
    }
    switch (key) {
    case Keys::DIGIT_7:
        if (_jump <= 0)
            _jump = JUMP_TIME;
        break;
    case Keys::K:
        _team = (_team + 1) % Teams::COUNT;
        for (const Handle<CharacterFigure>& figure : _figures)
            figure->set_team_color(Teams::color(_team));
        break;
    case Keys::U:
        _uniform = (_uniform + 1) % Uniforms::COUNT;
        _dress();
        break;
    case Keys::N:
        for (const Handle<CharacterFigure>& figure : _figures)
            figure->throw_item();
        break;
    case Keys::R: _goes_back = !_goes_back; break;
    case Keys::Y: _kneels = !_kneels; break;
    case Keys::Z: _aims = !_aims; break;
    case Keys::UP: _look_pitch = std::min(_look_pitch + 0.1, 1.0); break;
    case Keys::DOWN: _look_pitch = std::max(_look_pitch - 0.1, -1.0); break;
    default: return false;
    }
    _text->text(_help());
    return true;
}

bool Wardrobe::_takes(const InputEvent& event)
{
    const bool is_down = event.phase == InputEvent::DOWN;
    switch (event.kind) {
    case InputEvent::KEY:
        if (event.code == Keys::X)
            _fires = event.phase != InputEvent::UP;
        else if (event.code == Keys::A || event.code == Keys::D)
            _sidewards = event.phase == InputEvent::UP ? 0 : event.code == Keys::A ? 1 : -1;
        else
            return is_down && !event.repeat && event.code != Keys::ESCAPE && _press(event.code);
        return true;
    case InputEvent::MOUSE:
        if (event.code != 1)
            _aims_held = is_down;
        return event.code != 1;
    default: return false;
    }
}

void Wardrobe::frame(double seconds)
{
    if (!_camera)
        return;
    _jump = std::max(_jump - seconds, 0.0);
    _to_shot -= seconds;
    const bool shoots = _fires && _to_shot <= 0;
    if (shoots)
        _to_shot = SHOT_PAUSE;
    const Move& move = MOVES[_move];
    const ItemKind item = HOLDS[_hold].item;
    for (const Handle<CharacterFigure>& figure : _figures) {
        if (shoots)
            figure->fire_shot();
        figure->position.y = float(JUMP_HEIGHT * std::sin(PI * _jump / JUMP_TIME));
        figure->update(seconds,
            {.speed = _goes_back ? -move.speed : move.speed,
                .side_speed = _sidewards * std::max(move.speed, SIDE_SPEED),
                .crouches = move.crouches,
                .flies = _jump > 0,
                .is_down = _kneels,
                .hold = hold_for_item(item, _aims || _aims_held),
                .look_pitch = _look_pitch});
        if (auto* sway = figure->find<RobeSway>())
            sway->extra_speed = {
                float(_sidewards * std::max(move.speed, SIDE_SPEED)), 0, float(_goes_back ? -move.speed : move.speed)};
        const double thrown = figure->throw_progress();
        figure->show_item(item, thrown < 0.55);
    }
    _move_floor(seconds);
}

void Wardrobe::_move_floor(double seconds)
{
    const double speed = _goes_back ? -MOVES[_move].speed : MOVES[_move].speed;
    constexpr float HALF = MARKS * MARK_GAP / 2;
    for (const Handle<Node3D>& mark : _marks) {
        float& z = mark->position.z;
        z += float(speed * seconds);
        z -= z > HALF ? 2 * HALF : z < -HALF ? -2 * HALF : 0;
    }
}
