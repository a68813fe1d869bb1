#include "game/screen/input/gamepad_page.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/input/actions.h"
#include "game/core/input/gamepad.h"
#include "game/core/input/pad_binding.h"
#include "game/screen/input/gamepad_calibration.h"
#include "game/screen/input/gamepad_capture.h"
#include "game/screen/input/gamepad_curve_view.h"
#include "game/screen/input/gamepad_stick_view.h"
#include "gui/gui.h"
#include "input/input.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr Color RECOGNISED{0.45, 1.0, 0.45}, MISSING{1.0, 0.65, 0.3};
constexpr int CURVES_TAB = 2;

struct ActionGroup {
    const char* heading;
    std::vector<const Action*> actions;
};
const std::vector<ActionGroup> GROUPS{
    {"BEWEGUNG", {&JUMP, &CROUCH, &SPRINT}},
    {"KAMPF", {&SHOOT, &ALT_FIRE, &RELOAD, &WEAPON_NEXT, &WEAPON_PREV}},
    {"WELT UND FENSTER",
        {&INTERACT, &TOGGLE_MINIMAP, &TOGGLE_CHAR, &TOGGLE_QUESTS, &TOGGLE_BAG, &TOGGLE_CHAT, &TOGGLE_RADAR,
            &DRONE_FOLLOW, &TOGGLE_MOUSE}},
};

const char* label_of_action(const std::string& name)
{
    for (const Gamepad::Bindable& row : Gamepad::bindable())
        if (row.action->name() == name)
            return row.label;
    return "";
}

std::string uses_of(const Gamepad& pad, int axis)
{
    std::vector<std::string> uses;
    const auto role = [&](const Gamepad::AxisPair& pair, const char* text) {
        if (pair.axis == axis)
            uses.push_back(text);
    };
    role(pad.axes.move_x, "Laufen links/rechts");
    role(pad.axes.move_y, "Laufen vor/zurueck");
    role(pad.axes.look_x, "Umsehen links/rechts");
    role(pad.axes.look_y, "Umsehen oben/unten");
    for (const Gamepad::Bindable& row : Gamepad::bindable())
        if (pad.bindings.at(row.action->name()) == format("a:%d:1", axis))
            uses.push_back(std::string(row.label)
                + (row.action == &ALT_FIRE     ? " (Zoom folgt der Zugstaerke)"
                        : row.action == &SHOOT ? " (Schuss ab 50 % Wirkung)"
                                               : ""));
    std::string text = "Dieser Eingang: " + (uses.empty() ? "keine Funktion belegt" : joined(uses, "; "));
    if (pad.curve_of(axis) != axis)
        text += "\nOben/unten folgt hier der Kurve von links/rechts (Haken unten).";
    return text;
}

} // namespace

GamepadPage::GamepadPage(Layer& host) : _host(host) {}

void GamepadPage::enter_world()
{
    if (_status)
        return;
    _build();
    tree().keep<Input>().on_pads_change(*this, [this](const Pad&, bool) {
        _show_status();
        _show_devices();
        _show_calibration();
    });
}

void GamepadPage::_build()
{
    add(_status).wrap().font(_small());
    add(_tabs).grow();
    _add_sticks_page(_tabs->page<Scroll>("Sticks"));
    _add_buttons_page(_tabs->page<Scroll>("Tasten").add<Form>());
    _add_curves_page(_tabs->page<Scroll>("Kurven"));
    _add_device_page(_tabs->page<Scroll>("Gerät").add<Form>());
    _show_status();
    _show_devices();
    _show_calibration();
    _show_curve(2);
}

void GamepadPage::_show_status()
{
    const std::vector<Pad>& pads = tree().keep<Input>().pads();
    if (pads.empty()) {
        _status->text("Kein Controller gefunden. Stecke ihn ein; er wird sofort erkannt.").color(MISSING);
        return;
    }
    std::string text = format("Controller erkannt: %s", pads[0].name);
    if (!pads[0].is_known)
        text += "\nDieser Controller hat keine Standard-Zuordnung. Nutze auf der Seite Gerät \"Sticks erkennen\" und "
                "lege die Tasten selbst fest.";
    _status->text(text).color(pads[0].is_known ? RECOGNISED : MISSING);
}

// Sticks

Column& GamepadPage::_add_card(Control& row, const char* title)
{
    Column& card = row.add<Column>().look(Theme::CARD).grow();
    card.add<Label>(title).font(_small()).bold().color(theme().heading);
    return card;
}

void GamepadPage::_add_curve_hint(Column& card, const char* text, const Gamepad::AxisPair& input)
{
    card.add<Label>(std::string("ⓘ ") + text).wrap().font(_small()).color(theme().dim);
    card.add<Button>("Kurve anpassen ➜")
        .align(Align::START)
        .font(_small())
        .on_press([this, &input] {
            _show_curve(input.axis);
            _tabs->select(CURVES_TAB);
        })
        .tooltip("Oeffnet den Kurveneditor fuer diesen Stick.");
}

void GamepadPage::_add_sticks_page(Column& page)
{
    Gamepad& pad = tree().keep<Gamepad>();
    const std::vector<std::string> sticks{"Linker Stick", "Rechter Stick"};
    Row& cards = page.add<Row>(14).equal();

    Column& walk = _add_card(cards, "LAUFEN");
    walk.add(_walk_choice, sticks).select(pad.move_stick).on_change([this](int stick) { _choose_stick(true, stick); });
    walk.add<GamepadStickView>(GamepadStickView::MOVE).align(Align::CENTRE);
    Form& walking = walk.add<Form>();
    walking.check("Gehen nach Stickausschlag (halber Ausschlag = langsamer)", pad.analog_walk);
    walking.check("Sprinten durch Stickausschlag (ohne Taste)", pad.sprint_by_stick);
    walking.slider("Sprint ab", 0.5, 1.0, pad.sprint_threshold)
        .tooltip("Wie weit der Stick nach vorn gedrueckt sein muss. 1,00 = ganz am Anschlag.");
    _add_curve_hint(walk,
        "Die Kurve bestimmt, wie stark der Stick auf kleine Bewegungen reagiert. Flacher Anfang = feines, langsames "
        "Gehen.",
        pad.axes.move_y);

    Column& look = _add_card(cards, "UMSEHEN");
    look.add(_look_choice, sticks).select(pad.look_stick).on_change([this](int stick) { _choose_stick(false, stick); });
    look.add<GamepadStickView>(GamepadStickView::LOOK).align(Align::CENTRE);
    Form& looking = look.add<Form>();
    looking.slider("Empfindlichkeit", 0.2, 3.0, pad.look_sensitivity);
    looking.check("Blick oben/unten umkehren", pad.invert_y);
    _add_curve_hint(look,
        "Die Kurve bestimmt, wie schnell sich die Kamera dreht. Flacher Anfang = ruhiges Zielen, voller Ausschlag "
        "bleibt schnell.",
        pad.axes.look_x);

    Form& both = page.add<Form>();
    both.slider("Totzone", 0.05, 0.6, pad.deadzone, [&pad] { pad.apply(); })
        .tooltip("Bewegungen des Sticks unter diesem Wert werden ignoriert. Hilft, wenn die Figur von allein driftet.");
    both.note("Totzone: gilt fuer beide Sticks. Der graue Ring in der Stickanzeige zeigt sie.");
}

void GamepadPage::_choose_stick(bool for_walking, int stick)
{
    Gamepad& pad = tree().keep<Gamepad>();
    pad.move_stick = for_walking ? stick : 1 - stick;
    pad.look_stick = 1 - pad.move_stick;
    pad.set_standard_axes();
    pad.apply();
    _walk_choice->select(pad.move_stick);
    _look_choice->select(pad.look_stick);
}

// Buttons

void GamepadPage::_add_buttons_page(Form& page)
{
    page.note("Tastatur und Maus gelten weiter. Klicke eine Taste an und druecke dann die gewuenschte "
              "Controller-Taste.");
    for (const ActionGroup& group : GROUPS) {
        page.heading(group.heading);
        for (const Action* action : group.actions) {
            const std::string name = action->name();
            const char* label = label_of_action(name);
            Row& row = page.row(label);
            BindingRow entry{name, &row.add<Button>().grow(), nullptr};
            entry.binding->on_press([this, name, label] { _capture_button(name, label); });
            if (action == &SHOOT || action == &ALT_FIRE) {
                entry.curve = &row.add<Button>("Kurve ➜");
                entry.curve->tooltip(format("Kurve des Triggers: %s",
                    action == &SHOOT ? "Schuss ab welchem Zug." : "Zoom folgt der Zugstaerke."));
                entry.curve->on_press([this, name] {
                    _show_curve(tree().keep<Gamepad>().bindings[name] == "a:4:1" ? 4 : 5);
                    _tabs->select(CURVES_TAB);
                });
            }
            _binding_rows.push_back(entry);
        }
    }
}

void GamepadPage::_capture_button(const std::string& action, const char* label)
{
    GamepadCapture& capture = _host.add<GamepadCapture>(label);
    capture.chosen.connect(*this, [this, action](const std::string& binding, bool cancelled) {
        if (!cancelled)
            tree().keep<Gamepad>().rebind(action, binding);
    });
}

// Curves

void GamepadPage::_add_curves_page(Column& page)
{
    Gamepad& pad = tree().keep<Gamepad>();
    page.add<Label>("Ziehe die Punkte: nach rechts geht der Ausschlag, nach oben die Wirkung. Doppelklick fügt einen "
                    "Punkt hinzu, Rechtsklick löscht ihn. Der blaue Punkt ist das Ende. Die blaue Linie zeigt, was du "
                    "gerade drückst.")
        .wrap()
        .font(_small())
        .color(theme().dim);
    Grid& inputs = page.add<Grid>(3);
    for (int axis = 0; axis < Gamepad::AXES; ++axis) {
        _curve_buttons[std::size_t(axis)] = &inputs.add<Button>(PadBinding::axis_name(axis)).font(_small()).grow();
        _curve_buttons[std::size_t(axis)]->on_press([this, axis] { _show_curve(axis); });
    }
    page.add(_uses).wrap().font(_small());
    Row& views = page.add<Row>(14);
    views.add(_curve).grow();
    views.add(_stick, GamepadStickView::LOOK, 150).align(Align::CENTRE);
    _curve->released.connect(*this, [&pad] { pad.apply(); });
    page.add(_live).font(_small()).color(theme().accent);
    page.add(_linked, "Oben/unten dieses Sticks wie links/rechts").on_change([this, &pad](bool on) {
        const int x = _curve->input() / 2 * 2;
        if (on)
            pad.curves[std::size_t(x + 1)] = pad.curves[std::size_t(x)];
        (x == 0 ? pad.link_left : pad.link_right) = on;
        _show_curve(_curve->input());
    });
    Flow& presets = page.add<Flow>();
    const auto set = [this, &pad](CurvePoints points) {
        pad.curves[std::size_t(pad.curve_of(_curve->input()))] = std::move(points);
        pad.apply();
    };
    for (const auto& [name, exponent] :
        {std::pair{"Linear", 1.0}, {"Fein (quadratisch)", 2.0}, {"Sehr fein (kubisch)", 3.0}, {"Schnell", 0.6}})
        presets.add<Button>(name).font(_small()).on_press([set, exponent = exponent] { set(preset(exponent)); });
    presets.add<Button>("Zurücksetzen")
        .font(_small())
        .tooltip("Setzt diese Kurve auf ihren Standard zurueck.")
        .on_press([=, this] { set(preset(_curve->input() / 2 == 1 ? 2 : 1)); });
    page.add<Label>("Hinweis: Die Kurve wirkt nach der Totzone. Stellst du zusaetzlich in Steam Input oder einem "
                    "anderen Programm eine Kurve ein, wirken beide hintereinander - nutze dann nur eine.")
        .wrap()
        .font(_small())
        .color(theme().dim);
}

void GamepadPage::_show_curve(int axis)
{
    const Gamepad& pad = tree().keep<Gamepad>();
    _curve->set_input(axis);
    for (int i = 0; i < Gamepad::AXES; ++i)
        _curve_buttons[std::size_t(i)]->down(i == axis);
    const bool walks = axis / 2 == pad.axes.move_x.axis / 2; // also after "Sticks erkennen"
    _stick->group(walks ? GamepadStickView::MOVE : GamepadStickView::LOOK).visible(axis < 4);
    _linked->checked(axis < 2 ? pad.link_left : pad.link_right).visible(axis < 4);
}

// Device

void GamepadPage::_add_device_page(Form& page)
{
    Gamepad& pad = tree().keep<Gamepad>();
    page.row("Controller").add(_device).grow().on_change([this, &pad](int index) {
        pad.device_guid = _guids[std::size_t(index)];
        pad.apply();
        _show_calibration();
    });
    page.note("Mehrere Geraete? Waehle hier deinen Controller, damit Lenkraeder oder Joysticks nicht mitsteuern.");
    page.heading("KALIBRIERUNG");
    page.add(_calibration).wrap().font(_small());
    for (int stick : {0, 1}) {
        _extents[std::size_t(stick)]
            = &page.slider(stick == 0 ? "Linker Stick: Vollausschlag" : "Rechter Stick: Vollausschlag", 0.4, 1.0,
                pad.calibration().stick_extent(stick), [this, &pad, stick](double value) {
                    PadCalibration changed = pad.calibration();
                    changed.set_stick_extent(stick, value);
                    pad.set_calibration(changed);
                    _calibration->text(pad.calibration_text());
                });
        _extents[std::size_t(stick)]->tooltip("Wie weit dein Stick wirklich geht. Geht er nur bis 80 %, stelle 0,80 "
                                              "ein: dann zaehlt das als voller Ausschlag.");
    }
    Flow& buttons = page.add<Flow>();
    buttons.add<Button>("Controller kalibrieren ...").on_press([this] {
        _host.add<GamepadCalibration>().finished.connect(*this, [this] { _show_calibration(); });
    });
    buttons.add<Button>("Kalibrierung löschen").on_press([this, &pad] {
        pad.clear_calibration();
        _show_calibration();
    });
    buttons.add<Button>("Sticks erkennen (wenn Laufen/Umsehen falsch laufen)").on_press([this] {
        _detect_sticks(0, {});
    });
    buttons.add<Button>("Alles auf Standard").on_press([this, &pad] {
        pad.reset_all();
        remove_children();
        _binding_rows.clear();
        _build();
    });
}

void GamepadPage::_show_devices()
{
    const std::string& chosen = tree().keep<Gamepad>().device_guid;
    std::vector<DropDown::Item> items{{"Alle erkannten Controller"}};
    _guids = {""};
    for (const Pad& pad : tree().keep<Input>().pads()) {
        items.push_back({pad.name});
        _guids.push_back(pad.guid);
    }
    _device->items(std::move(items));
    const auto found = std::find(_guids.begin(), _guids.end(), chosen);
    _device->select(found == _guids.end() ? 0 : int(found - _guids.begin()));
}

void GamepadPage::_show_calibration()
{
    const Gamepad& pad = tree().keep<Gamepad>();
    _calibration->text(pad.calibration_text());
    for (std::size_t stick : {0, 1})
        _extents[stick]->value(pad.calibration().stick_extent(int(stick))).enabled(!pad.current_guid().empty());
}

void GamepadPage::_detect_sticks(int step, std::vector<std::pair<int, int>> found)
{
    constexpr const char* STEPS[] = {"LAUFEN: linken Stick nach RECHTS", "LAUFEN: Stick nach UNTEN",
        "UMSEHEN: Stick nach RECHTS", "UMSEHEN: Stick nach UNTEN"};
    Gamepad& pad = tree().keep<Gamepad>();
    if (step == 4) { // only now, so that a cancelled detection changes nothing
        const auto pair = [&](std::size_t i) { return Gamepad::AxisPair{found[i].first, found[i].second}; };
        pad.axes = {pair(0), pair(1), pair(2), pair(3)};
        pad.apply();
        return;
    }
    std::vector<int> ignored;
    for (const auto& [axis, sign] : found)
        ignored.push_back(axis);
    GamepadCapture& capture = _host.add<GamepadCapture>(STEPS[step], GamepadCapture::STICKS, ignored);
    capture.chosen.connect(*this, [this, step, found](const std::string& binding, bool cancelled) {
        const std::vector<std::string> parts = split(binding, ':');
        if (cancelled || parts.size() != 3)
            return;
        std::vector<std::pair<int, int>> more = found;
        more.push_back({parts[1][0] - '0', parts[2][0] == '-' ? -1 : 1});
        _detect_sticks(step + 1, std::move(more));
    });
}

void GamepadPage::frame(double)
{
    if (!is_shown())
        return;
    const Gamepad& pad = tree().keep<Gamepad>();
    for (const BindingRow& row : _binding_rows) {
        const std::string& binding = pad.bindings.at(row.action);
        row.binding->text(PadBinding(binding).label());
        if (row.curve)
            row.curve->enabled(binding.starts_with("a:"));
    }
    _uses->text(uses_of(pad, _curve->input()));
    _live->text(_curve->live_text());
}
