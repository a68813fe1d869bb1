#include "game/app/previews/wardrobe.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/studio.h"
#include "game/app/previews/treadmill.h"
#include "game/core/item_kinds.h"
#include "game/core/teams.h"
#include "game/looks/clothing/boots.h"
#include "game/looks/clothing/cloth.h"
#include "game/looks/clothing/clothing_names.h"
#include "game/looks/clothing/robe_sway.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"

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
    {"Gegenstand", ItemKind::GRENADE}, {"Lampe", ItemKind::FLASHLIGHT}, {"Geraet", ItemKind::DRONE}}; // F1 to F6

struct Choice {
    int key;
    const char* name;
    const char* slot;
    const char* none;
};
constexpr Choice GARMENTS[]
    = {{Keys::G, "G  Schutzbrille", "goggles", "keine"}, {Keys::V, "V  Handschuhe", "gloves", "keine"},
        {Keys::M, "M  Sturmmaske", "mask", "keine"}, {Keys::C, "C  Basecap", "cap", "keine"},
        {Keys::P, "P  Plattentraeger", "carrier", "keiner"}, {Keys::T, "T  Hemd", "shirt", "kein"},
        {Keys::H, "H  Hose", "pants", "keine"}, {Keys::B, "B  Stiefel", "boots", "keine"}};

constexpr double JUMP_TIME = 0.7, SIDE_SPEED = 1.5;

constexpr Studio ALONE{.background = {0.55, 0.65, 0.75},
    .ambient = {0.6, 0.6, 0.65},
    .sun_pitch = -50,
    .sun_yaw = 180 + 30, // onto the front
    .floor = {0.32, 0.38, 0.28},
    .floor_size = 60};
constexpr Studio SIDE_BY_SIDE{.background = {0.55, 0.65, 0.78},
    .ambient = {0.7, 0.72, 0.78},
    .sun_pitch = -50,
    .sun_yaw = 180 + 35,
    .floor = {0.45, 0.55, 0.38}};

} // namespace

Wardrobe::Wardrobe() : Node3D("Ankleide") {}

void Wardrobe::ready()
{
    const std::string figure = tree().keep<CommandLine>().text("figure", "both");
    const bool is_alone = figure != "both";
    add_studio(*this, is_alone ? ALONE : SIDE_BY_SIDE);
    _floor = add<Treadmill>(Vector3{3, 0.02f, 0.2f});
    for (const char* sex : {CharLook::SEX_FEMALE, CharLook::SEX_MALE})
        if (figure == sex || figure == "both")
            _looks.push_back(
                std::string("sex=") + sex + " pants=0 shirt=0 carrier=0 armband=0 goggles=0 cap=0 boots=0");
    if (_looks.empty()) {
        print("--figure=w, m oder both");
        return MainLoop::quit(tree(), 2);
    }
    _text = add_caption(*this, "Die Figurenmodelle fehlen (Ordner velmo/).");
    if (!LookFigure::available())
        return;
    _camera = add<OrbitCamera>(Vector3{0, is_alone ? 1 : 0.95f, 0}, OrbitCamera::Reach{.highest = 1.2});
    _camera->field_of_view = 45;
    _camera->yaw = is_alone ? PI + 0.6 : PI;
    _camera->pitch = is_alone ? 0.12 : 0.1;
    _camera->distance = is_alone ? 4.2 : 4;
    _camera->drag_yaw = _camera->drag_pitch = 0.01;
    _camera->turns_by_key = 0.5;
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
        CharacterFigure& figure
            = adopt(CharacterFigure::make({.look = _looks[i], .team_color = _team_color(), .face = int(i)}));
        figure.position.x
            = 1.2f * (float(_looks.size() - 1) / 2 - float(i)); // the first one on the left, seen from the front
        _figures.emplace_back(figure);
    }
    _put_on_socks();
    _text->text(_help());
}

void Wardrobe::_put_on_socks() // nobody in the game takes off boots
{
    for (const Handle<CharacterFigure>& figure : _figures) {
        auto* skeleton = figure->find<Skeleton>();
        if (auto* old = skeleton->find<MeshInstance>("Socken"))
            old->remove();
        if (_socks < 0)
            continue;
        const BodyMesh& body = *BodyMesh::of(static_cast<LookFigure&>(*figure).look().text("sex"));
        auto& socks = skeleton->add<MeshInstance>("Socken", share<Mesh>(make_socks(body, _socks)));
        socks.skeleton = *skeleton;
        socks.skin = body.skin;
        socks.material = plain_material(0.8f);
    }
}

// Without a team the armbands are white, as the look says.
Color Wardrobe::_team_color() const { return _team < 0 ? CLEAR : Teams::color(_team); }

std::string Wardrobe::_help() const
{
    constexpr const char* MOUSE = "Maus ziehen = drehen, Rad = Abstand, Leertaste = Kamera dreht";
    if (_looks.size() > 1)
        return format("Links weiblich, rechts maennlich (noch mit den Massen der Frau)\n%s%s\n"
                      "1 Stehen  2 Gehen  3 Joggen  4 Rennen  5 Ducken   F1 Keine  F2 Gewehr  Z zielen   %s",
            MOVES[_move].name, HOLDS[_hold].item == ItemKind::RIFLE ? "  mit Gewehr" : "", MOUSE);
    const Record look = CharLook::decode(_looks[0]);
    std::string text = format("%s  -  %s, Haltung %s%s\n\n",
        look.text("sex") == CharLook::SEX_MALE ? "Velmo MAENNLICH" : "Velmo-Figur", MOVES[_move].name,
        HOLDS[_hold].name, _aims || _aims_held ? ", zielt" : "");
    int number = 0;
    for (const Move& move : MOVES)
        text += format("%d  %s\n", ++number, move.name);
    for (const Choice& garment : GARMENTS) {
        const int item = look.whole(garment.slot, -1);
        text += format("%s: %s", garment.name, item < 0 ? garment.none : CharLook::item_names(garment.slot)[item]);
        if (garment.key == Keys::C)
            text += format("\nK  Armbinden (Team): %s", _team < 0 ? "weiss" : Teams::team_name(_team));
        if (garment.key == Keys::B)
            text += format("    N  Socken: %s", _socks < 0 ? "keine" : BOOT_NAMES[_socks]);
        text += "\n";
    }
    text += "A / D halten  seitwaerts links / rechts (mit 2-4 Diagonale)\n"
            "7 Springen   R rueckwaerts   Z / rechte Maustaste zielen   X schiessen   Pfeil hoch/runter Blick\n\n";
    number = 0;
    for (const Held& held : HOLDS)
        text += format("F%d  %s\n", ++number, held.name);
    return text + MOUSE;
}

bool Wardrobe::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(MOVES))) {
        _move = key - Keys::DIGIT_1;
        _text->text(_help());
        return true;
    }
    if (key >= Keys::F1 && key < Keys::F1 + int(std::size(HOLDS))) {
        _hold = key - Keys::F1;
        _text->text(_help());
        return true;
    }
    for (const Choice& garment : GARMENTS) {
        if (garment.key != key)
            continue;
        for (std::string& text : _looks) {
            Record look = CharLook::decode(text);
            const int next = look.whole(garment.slot, -1) + 1;
            const int count = std::min(int(CharLook::item_names(garment.slot).size()), CharLook::santa_index());
            look.set(garment.slot, next < count ? next : -1); // no festive hats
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
        _team = _team + 1 < Teams::COUNT ? _team + 1 : -1;
        for (const Handle<CharacterFigure>& figure : _figures)
            figure->set_team_color(_team_color());
        break;
    case Keys::N:
        _socks = _socks + 1 < int(std::size(BOOT_NAMES)) ? _socks + 1 : -1;
        _put_on_socks();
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
        if (event.code == 1)
            return false;
        _aims_held = is_down;
        _text->text(_help());
        return true;
    default: return false;
    }
}

void Wardrobe::frame(double seconds)
{
    if (!_camera)
        return;
    _jump = std::max(_jump - seconds, 0.0);
    const Move& move = MOVES[_move];
    const double ahead = _looks.size() > 1 ? std::min(move.speed, 5.5) : move.speed;
    const double speed = _goes_back ? -ahead : ahead, side_speed = _sidewards * std::max(move.speed, SIDE_SPEED);
    const ItemKind item = HOLDS[_hold].item;
    for (const Handle<CharacterFigure>& figure : _figures) {
        if (_fires)
            figure->fire_shot();
        figure->update(seconds,
            {.speed = speed,
                .side_speed = side_speed,
                .crouches = move.crouches,
                .flies = _jump > 0,
                .is_down = _kneels,
                .hold = hold_for_item(item, _aims || _aims_held),
                .look_pitch = _look_pitch});
        if (auto* sway = figure->find<RobeSway>())
            sway->extra_speed = {float(side_speed), 0, float(speed)};
        const double thrown = figure->throw_progress();
        figure->show_item(item, thrown < 0.55);
    }
    _floor->run(speed * seconds, side_speed * seconds);
}
