#include "game/screen/input/touch_controls.h"

#include "base/letters.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/input/touch_settings.h"
#include "game/core/item_kinds.h"
#include "game/play/player/player_aim.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_health.h"
#include "game/play/player/usable.h"
#include "game/play/weapons/player_hands.h"
#include "game/screen/sight/sight_gear.h"
#include "game/screen/windows/player_hud.h"
#include "game/screen/windows/player_windows.h"
#include "gui/gui.h"
#include "gui/painter.h"
#include "input/input.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double STICK_RADIUS = 100, DEAD_ZONE = 0.15, FULL_PUSH = 0.92, SPRINT_AHEAD = 0.7, SPRINT_DELAY = 0.25;
static constexpr double USE_LABEL_INTERVAL = 0.2;            // it looks for a door along a ray
static constexpr Vector2 STICK_REST{190, -190};              // from the bottom left corner
static constexpr double STICK_WIDTH = 0.45, STICK_TOP = 0.3; // shares of the screen

struct TouchControls::Button {
    Vector2 at; // from the bottom right corner, or from the top left one when both are positive
    double radius;
    const Action& action;
    bool turns_view = false;                 // a finger that slides on it
    bool is_row() const { return at.x > 0; } // pressed and let go at once
};

enum { FIRE, ALT, JUMPS, CROUCHES, RELOADS, INTERACTS, PAUSE, RADAR, MAP, FOLLOW, QUESTS, BAG, CHAT, SIGHT };

const TouchControls::Button TouchControls::BUTTONS[] = {
    {{-200, -250}, 80, SHOOT, true},
    {{-380, -160}, 48, ALT_FIRE, true},
    {{-80, -110}, 54, JUMP},
    {{-220, -80}, 46, CROUCH},
    {{-370, -330}, 42, RELOAD},
    {{-80, -300}, 54, INTERACT},
    {{236, 130}, 34, TOGGLE_MOUSE},
    {{316, 130}, 34, TOGGLE_RADAR},
    {{396, 130}, 34, TOGGLE_MINIMAP},
    {{476, 130}, 34, DRONE_FOLLOW},
    {{556, 130}, 34, TOGGLE_QUESTS},
    {{636, 130}, 34, TOGGLE_BAG},
    {{716, 130}, 34, TOGGLE_CHAT},
    {{796, 130}, 34, TOGGLE_SIGHT},
};

// The circles let the game through, as much as the player wishes; what is written on them stays legible.
class TouchControls::View : public Kind<View> {
public:
    View(const TouchControls& controls, double opacity) : _controls(controls), _opacity(opacity) { fill(); }

    void draw(Painter& p) override
    {
        const TouchControls& c = _controls;
        const double radius = STICK_RADIUS * c._scale;
        const bool sprints = c._sprint_time >= SPRINT_DELAY;
        const Vector2 rest = Vector2{0, rect().height} + STICK_REST * c._scale;
        const Vector2 centre = c._stick_origin().value_or(rest);
        const Color ring = (sprints ? Color{0.4, 1, 0.4} : WHITE).alpha((c._stick_origin() ? 1 : 0.5) * _opacity);
        p.disc(centre, radius, BLACK.alpha(0.3 * _opacity));
        p.ring(centre, radius, ring, 3);
        p.disc(centre + c._stick * radius, radius * 0.42, ring.alpha(0.7 * _opacity));

        for (int i = 0; i < BUTTON_COUNT; ++i) {
            if (c._labels[i].empty())
                continue;
            const double r = BUTTONS[i].radius * c._scale;
            const Vector2 at = c._centre(BUTTONS[i]);
            const Color color = c._is_held(i)  ? Color{0.95, 0.8, 0.2}
                : i == CROUCHES && c._crouches ? Color{0.3, 0.8, 0.3}
                : i == FIRE                    ? Color{0.8, 0.2, 0.15}
                                               : Color{0.12, 0.14, 0.18};
            p.disc(at, r, color.alpha(0.75 * _opacity));
            p.ring(at, r, WHITE.alpha(0.7 * _opacity), 2);
            _write(p, at, r, c._labels[i]);
        }
    }

private:
    void _write(Painter& p, Vector2 at, double radius, const std::string& text) const
    {
        TextStyle style{.size = 17 * _controls._scale * (radius > 70 ? 1.2 : 1), .outline = 4};
        const std::vector<std::string> lines = split(text, '\n');
        double widest = 1;
        for (const std::string& line : lines)
            widest = std::max(widest, Painter::text_width(line, style));
        style.size *= std::min(1.0, 1.8 * radius / widest);
        double y = at.y + style.size * (0.35 - 0.55 * double(lines.size() - 1));
        for (const std::string& line : lines) {
            p.text({at.x, y}, line, style, Align::CENTRE);
            y += style.size * 1.1;
        }
    }

    const TouchControls& _controls;
    const double _opacity;
};

TouchControls::TouchControls(PlayerCharacter& player, PlayerWindows& windows)
    : Layer(0, "TouchControls")
    , _player(player)
    , _windows(windows)
{
    static_assert(std::size(BUTTONS) == BUTTON_COUNT);
    const TouchSettings& settings = player.tree().keep<TouchSettings>();
    _scale = settings.button_scale;
    add<View>(*this, settings.opacity);
    player.tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
}

Vector2 TouchControls::_centre(const Button& button) const
{
    return (button.is_row() ? Vector2{} : rect().size()) + button.at * _scale;
}

std::optional<Vector2> TouchControls::_stick_origin() const
{
    for (const Finger& finger : _fingers)
        if (finger.role == Finger::STICK)
            return finger.origin;
    return {};
}

bool TouchControls::_is_held(int button) const
{
    return std::ranges::any_of(
        _fingers, [button](const Finger& f) { return f.role == Finger::BUTTON && f.button == button; });
}

// --- Fingers -----------------------------------------------------------------------------------

bool TouchControls::_takes(const InputEvent& event)
{
    if (event.kind != InputEvent::FINGER || !is_visible())
        return false;
    const Vector2 at = event.at * rect().size();
    if (event.phase == InputEvent::DOWN) {
        _down(event.code, at);
        return true;
    }
    const auto finger = std::ranges::find(_fingers, event.code, &Finger::number);
    if (finger == _fingers.end())
        return false;
    if (event.phase == InputEvent::UP) {
        _lift(event.code);
        return true;
    }
    const Vector2 by = at - finger->at;
    finger->at = at;
    if (finger->role == Finger::STICK)
        _move_stick(*finger);
    else if (finger->role == Finger::LOOK || (finger->role == Finger::BUTTON && BUTTONS[finger->button].turns_view))
        _player.controls->aim.touch_look(by);
    return true;
}

void TouchControls::_down(int number, Vector2 at)
{
    _lift(number);
    if (_windows.touch_tap_hud(at))
        return;
    Finger finger{.number = number, .origin = at, .at = at};
    double nearest = 1e9;
    for (int i = 0; i < BUTTON_COUNT; ++i) {
        const double distance = (_centre(BUTTONS[i]) - at).length();
        if (!_labels[i].empty() && distance <= BUTTONS[i].radius * _scale * 1.15 && distance < nearest) {
            nearest = distance;
            finger.role = Finger::BUTTON;
            finger.button = i;
        }
    }
    const int slot = _windows.hud.weapon_slot_at(at);
    if (finger.role == Finger::BUTTON) {
        _press(finger.button, true);
    } else if (slot >= 0) {
        finger.role = Finger::SLOT;
        _player.hands.select_slot(slot);
    } else if (at.x < rect().width * STICK_WIDTH && at.y > rect().height * STICK_TOP && !_stick_origin()) {
        finger.role = Finger::STICK;
    }
    _fingers.push_back(finger);
}

void TouchControls::_lift(int number)
{
    const auto found = std::ranges::find(_fingers, number, &Finger::number);
    if (found == _fingers.end())
        return;
    Finger finger = *found;
    _fingers.erase(found);
    if (finger.role == Finger::BUTTON)
        _press(finger.button, false);
    else if (finger.role == Finger::STICK) {
        finger.at = finger.origin;
        _move_stick(finger);
    }
}

void TouchControls::_release_all()
{
    while (!_fingers.empty())
        _lift(_fingers.back().number);
    _set_crouch(false);
    _sprint_time = 0;
    _set(SPRINT, 0);
}

void TouchControls::_set(const Action& action, double strength) { tree().keep<Input>().feed(action, *this, strength); }

void TouchControls::_set_crouch(bool on)
{
    _crouches = on;
    _set(CROUCH, on);
}

void TouchControls::_press(int button, bool on)
{
    const Action& action = BUTTONS[button].action;
    if (button == CROUCHES && !_player.controls->drone_view) {
        if (on)
            _set_crouch(!_crouches);
    } else if (!BUTTONS[button].is_row()) {
        if (button == JUMPS && on && _crouches)
            _set_crouch(false);
        _set(action, on);
    } else if (on) {
        _set(action, 1);
        _set(action, 0);
    }
}

// Beyond its rim the stick follows the finger.
void TouchControls::_move_stick(Finger& finger)
{
    const double radius = STICK_RADIUS * _scale;
    Vector2 way = finger.at - finger.origin;
    if (way.length() > radius) {
        way = way * (radius / way.length());
        finger.origin = finger.at - way;
    }
    _stick = way / radius;
    const auto walk = [this](const Action& action, double push) { _set(action, push < DEAD_ZONE ? 0 : push); };
    walk(MOVE_RIGHT, _stick.x);
    walk(MOVE_LEFT, -_stick.x);
    walk(MOVE_FORWARD, -_stick.y);
    walk(MOVE_BACK, _stick.y);
}

// --- Each picture ------------------------------------------------------------------------------

void TouchControls::frame(double seconds)
{
    const bool shown = !_player.controls->windows.any();
    if (shown != is_visible()) {
        if (!shown)
            _release_all();
        visible(shown);
    }
    if (!shown)
        return;
    const bool flies = _player.controls->drone_view;
    if (flies != _was_flying)
        _set_crouch(false);
    _was_flying = flies;
    _update_labels(seconds);
    for (Finger& finger : _fingers)
        if (finger.role == Finger::BUTTON && _labels[finger.button].empty()) {
            _press(finger.button, false);
            finger.role = Finger::LOOK;
        }
    if (_crouches) // again, since a phone that shows something else in between lets go of everything
        _set_crouch(!_labels[CROUCHES].empty());
    const bool runs = _stick.length() >= FULL_PUSH && -_stick.y >= SPRINT_AHEAD;
    _sprint_time = runs ? _sprint_time + seconds : 0;
    _set(SPRINT, _sprint_time >= SPRINT_DELAY);
}

const char* TouchControls::use_label(const PlayerCharacter& player)
{
    if (nearest_down_mate(player))
        return "HELFEN";
    return player.tree().keep<Uses>().here(player).touch;
}

void TouchControls::_update_labels(double seconds)
{
    if ((_until_use_label -= seconds) <= 0) {
        _until_use_label = USE_LABEL_INTERVAL;
        _use_label = use_label(_player);
    }
    const bool is_alive = _player.is_alive(), flies = _player.controls->drone_view, walks = is_alive && !flies;
    const ItemKind item = _player.hands.active_item();
    const bool has_gun = item == ItemKind::RIFLE || item == ItemKind::PISTOL;
    _labels[FIRE] = walks ? traits_of(item).shoot_name : "";
    _labels[ALT] = walks ? traits_of(item).aim_name : "";
    _labels[JUMPS] = flies ? "HOCH" : is_alive ? "SPRUNG" : _player.health.can_request_respawn() ? "RESPAWN" : "";
    _labels[CROUCHES] = flies ? "RUNTER" : is_alive ? "DUCKEN" : "";
    _labels[RELOADS] = walks && has_gun ? "NACH-\nLADEN" : "";
    _labels[INTERACTS] = walks ? _use_label : "";
    _labels[PAUSE] = "II";
    _labels[RADAR] = "RADAR";
    _labels[MAP] = "KARTE";
    _labels[FOLLOW] = _player.is_drone_active() && !_player.state.drone_recall ? "FOLGEN" : "";
    _labels[QUESTS] = "QUESTS";
    _labels[BAG] = _player.realm ? "TASCHE" : "";
    _labels[CHAT] = "CHAT";
    const SightGear* goggles = world_of(_player).part<SightGear>();
    _labels[SIGHT] = goggles && goggles->is_available() ? "SICHT" : "";
}
