#include "game/core/input/gamepad.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/ini.h"
#include "files/setting_rows.h"
#include "game/core/input/actions.h"
#include "game/core/input/pad_binding.h"
#include "game/core/notices.h"
#include "gui/layer.h"
#include "input/input.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr const char* FILE_NAME = "gamepad.cfg";

const std::vector<Gamepad::Bindable> BINDABLE{
    {&JUMP, "Springen", "b:0"},
    {&CROUCH, "Ducken", "b:1"},
    {&RELOAD, "Nachladen", "b:2"},
    {&INTERACT, "Benutzen / Ansprechen", "b:3"},
    {&SPRINT, "Sprinten", "b:7"},
    {&SHOOT, "Schiessen", "a:5:1"},
    {&ALT_FIRE, "Zielen / Zoom", "a:4:1"},
    {&WEAPON_NEXT, "Naechste Waffe", "b:10"},
    {&WEAPON_PREV, "Vorherige Waffe", "b:9"},
    {&TOGGLE_MINIMAP, "Karte", "b:4"},
    {&TOGGLE_MOUSE, "Pause / Fenster schliessen", "b:6"},
    {&TOGGLE_CHAR, "Charfenster", "b:13"},
    {&TOGGLE_QUESTS, "Questbuch", "b:11"},
    {&TOGGLE_BAG, "Tasche", "b:14"},
    {&DRONE_FOLLOW, "Drohne folgen", "b:12"},
    {&TOGGLE_CHAT, "Chat", "b:8"},
    {&TOGGLE_RADAR, "Radar", "b:5"},
};

// Also the old form, a flat list of heights.
CurvePoints read_curve(const Array& list)
{
    CurvePoints points;
    for (const Value& entry : list) {
        if (entry.is(Value::ARRAY) && entry.array().size() == 2)
            points.push_back({entry.array()[0].number(), entry.array()[1].number()});
        else if ((entry.is(Value::REAL) || entry.is(Value::WHOLE)) && points.size() < 4)
            points.push_back({0.2 * double(points.size() + 1), entry.number()});
    }
    if (!points.empty() && !list[0].is(Value::ARRAY))
        points.push_back({1, 1});
    std::erase_if(points, [](Vector2 p) { return !std::isfinite(p.x) || !std::isfinite(p.y); });
    return points;
}

// Walks as long as the game runs.
class GamepadFeeder : public Node {
public:
    GamepadFeeder() : Node("GamepadFeeder") {}

private:
    void step(double) override { tree().keep<Gamepad>().feed(*this); }
    void frame(double) override { tree().keep<Gamepad>().feed(*this); }
};

const SettingRows<Gamepad> ROWS = {
    {"gehen_stick", &Gamepad::move_stick, 0, 1},
    {"blick_stick", &Gamepad::look_stick, 0, 1},
    {"empfindlichkeit", &Gamepad::look_sensitivity, 0.2, 3},
    {"totzone", &Gamepad::deadzone, 0.05, 0.6},
    {"y_umkehren", &Gamepad::invert_y},
    {"gleich_links", &Gamepad::link_left},
    {"gleich_rechts", &Gamepad::link_right},
    {"gehen_analog", &Gamepad::analog_walk},
    {"sprint_stick", &Gamepad::sprint_by_stick},
    {"sprint_ab", &Gamepad::sprint_threshold, 0.5, 1},
    {"geraet", &Gamepad::device_guid},
};

} // namespace

const std::vector<Gamepad::Bindable>& Gamepad::bindable() { return BINDABLE; }

Gamepad::Gamepad(Tree& tree) : _tree(tree) { _load_settings(); }

// Settings

void Gamepad::_load_settings()
{
    reset_bindings();
    reset_curves();
    const Record file = read_ini(user_path(FILE_NAME)).sections;
    ROWS.read(file.record("pad"), *this);
    for (int axis = 0; axis < AXES; ++axis) {
        const std::string key = std::to_string(axis);
        CurvePoints points = read_curve(file.record("kurven3").array(key));
        if (points.empty())
            points = read_curve(file.record("kurven2").array(key));
        if (!points.empty())
            curves[std::size_t(axis)] = sorted_curve(std::move(points));
    }
    for (const auto& [guid, entry] : file.record("kalibrierung"))
        if (entry.is(Value::RECORD))
            _calibration[guid] = PadCalibration::read(entry.record());
    set_standard_axes();
    for (const auto& [key, pair] : {std::pair{"move_x", &axes.move_x}, {"move_y", &axes.move_y},
             {"look_x", &axes.look_x}, {"look_y", &axes.look_y}}) {
        const Array stored = file.record("achsen").array(key);
        if (stored.size() == 2 && stored[0].whole(-1) >= 0 && stored[0].whole() < AXES)
            *pair = {stored[0].whole(), stored[1].number() >= 0 ? 1 : -1};
    }
    for (const auto& [name, binding] : file.record("tasten"))
        if (bindings.count(name))
            bindings[name] = PadBinding(binding.text()).kind == PadBinding::NOTHING ? "" : binding.text();
}

void Gamepad::save_settings() const
{
    Record curve_lists, calibrations, actions;
    for (int axis = 0; axis < AXES; ++axis) {
        Array points;
        for (Vector2 point : curves[std::size_t(axis)])
            points.append(Array{point.x, point.y});
        curve_lists.set(std::to_string(axis), points);
    }
    for (const auto& [guid, calibration] : _calibration)
        calibrations.set(guid, calibration.written());
    for (const Bindable& row : BINDABLE)
        actions.set(row.action->name(), bindings.at(row.action->name()));
    const auto pair = [](AxisPair p) { return Array{p.axis, p.sign}; };
    write_ini(user_path(FILE_NAME),
        {{"pad", ROWS.written(*this)}, {"kurven3", curve_lists}, {"kalibrierung", calibrations},
            {"achsen",
                Record{{"move_x", pair(axes.move_x)}, {"move_y", pair(axes.move_y)}, {"look_x", pair(axes.look_x)},
                    {"look_y", pair(axes.look_y)}}},
            {"tasten", actions}});
}

void Gamepad::set_standard_axes()
{
    axes.move_x = {move_stick * 2, 1};
    axes.move_y = {move_stick * 2 + 1, 1};
    axes.look_x = {look_stick * 2, 1};
    axes.look_y = {look_stick * 2 + 1, 1};
}

void Gamepad::reset_bindings()
{
    for (const Bindable& row : BINDABLE)
        bindings[row.action->name()] = row.usual;
}

void Gamepad::reset_curves()
{
    for (std::size_t axis = 0; axis < AXES; ++axis)
        curves[axis] = preset(axis == 2 || axis == 3 ? 2 : 1); // the right stick aims
    link_left = link_right = true;
}

void Gamepad::reset_all()
{
    move_stick = 0;
    look_stick = 1;
    look_sensitivity = 1;
    deadzone = 0.25;
    invert_y = analog_walk = sprint_by_stick = false;
    sprint_threshold = 0.9;
    device_guid.clear();
    set_standard_axes();
    reset_bindings();
    reset_curves();
    apply();
}

void Gamepad::rebind(const std::string& action, const std::string& binding)
{
    if (!binding.empty())
        for (auto& [name, other] : bindings)
            if (other == binding)
                other.clear();
    bindings[action] = binding;
    apply();
}

void Gamepad::apply()
{
    Input& input = _tree.keep<Input>();
    const std::vector<Pad> devices = _active_devices();
    for (const Bindable& row : BINDABLE) {
        std::vector<Binding> all = input.bindings(*row.action);
        std::erase_if(
            all, [](const Binding& b) { return b.kind == Binding::PAD_BUTTON || b.kind == Binding::PAD_AXIS; });
        const PadBinding wanted(bindings[row.action->name()]);
        for (const Pad& pad : devices)
            if (wanted.kind == PadBinding::BUTTON)
                all.push_back(Binding::pad(static_cast<PadButton>(wanted.number), pad.id));
            else if (wanted.kind == PadBinding::AXIS)
                all.push_back(Binding::pad(static_cast<PadAxis>(wanted.number), wanted.sign >= 0 ? 1 : -1,
                    float(_trigger_event_threshold(wanted.number)), pad.id));
        input.bind(*row.action, std::move(all));
    }
}

void Gamepad::setup()
{
    Node& root = _tree.root();
    if (root.child("GamepadFeeder"))
        return;
    Input& input = _tree.keep<Input>();
    if (file_exists(user_path("gamecontrollerdb.txt")))
        for (const std::string& line : split(read_file(user_path("gamecontrollerdb.txt")), '\n'))
            if (const std::string_view mapping = trimmed(line); !mapping.empty() && mapping[0] != '#')
                input.add_pad_mapping(std::string(mapping));
    input.on_pads_change(root, [this](const Pad& pad, bool came) { _pads_changed(pad, came); });
    apply();
    root.add<GamepadFeeder>();
}

void Gamepad::_pads_changed(const Pad& pad, bool came)
{
    apply();
    if (!_tree.keep<NoticeLine>().show)
        return; // the hint is for who plays
    std::string text = came ? format("Controller verbunden: %s", pad.name) : "Controller getrennt";
    if (came && !_calibration.count(pad.guid) && std::find(_hinted.begin(), _hinted.end(), pad.guid) == _hinted.end()) {
        _hinted.push_back(pad.guid);
        text += "\nTipp: Einstellungen > Controller > Gerät > Kalibrieren";
    }
    show_notice(_tree, text, 3);
}

// Sticks

std::vector<Pad> Gamepad::_active_devices() const
{
    const std::vector<Pad>& all = _tree.keep<Input>().pads();
    const auto those = [&](auto wanted) {
        std::vector<Pad> out;
        std::copy_if(all.begin(), all.end(), std::back_inserter(out), wanted);
        return out;
    };
    std::vector<Pad> out;
    if (!device_guid.empty())
        out = those([this](const Pad& pad) { return pad.guid == device_guid; });
    if (out.empty())
        out = those([](const Pad& pad) { return pad.is_known; });
    return out.empty() ? all : out;
}

std::string Gamepad::current_guid() const
{
    const std::vector<Pad> devices = _active_devices();
    return devices.empty() ? "" : devices[0].guid;
}

const PadCalibration& Gamepad::_calibration_of(const std::string& guid) const
{
    static const PadCalibration NONE;
    const auto known = _calibration.find(guid);
    return known == _calibration.end() ? NONE : known->second;
}

double Gamepad::_axis_value(const Pad& pad, int axis) const
{
    return _calibration_of(pad.guid).corrected(axis, _tree.keep<Input>().pad_axis(pad.id, axis));
}

Vector2 Gamepad::_raw_vector(const AxisPair& x, const AxisPair& y, const Pad& pad) const
{
    const Vector2 way{_axis_value(pad, x.axis) * x.sign, _axis_value(pad, y.axis) * y.sign};
    return way.length() > 1 ? way / way.length() : way;
}

Vector2 Gamepad::_pad_vector(const AxisPair& x, const AxisPair& y) const
{
    Vector2 best;
    double strongest = 0;
    for (const Pad& pad : _active_devices()) {
        const Vector2 way = _raw_vector(x, y, pad);
        const double length = way.length(),
                     strength = (std::min(length, 1.0) - deadzone) / std::max(1 - deadzone, 0.01);
        if (strength > strongest) {
            strongest = strength;
            best = way / length * strength;
        }
    }
    return best;
}

int Gamepad::curve_of(int axis) const { return axis == 1 && link_left ? 0 : axis == 3 && link_right ? 2 : axis; }

Vector2 Gamepad::look_vector() const
{
    const Vector2 way = _pad_vector(axes.look_x, axes.look_y);
    const auto bent = [this](double value, int axis) {
        return value == 0 ? 0 : std::copysign(curve_eval(curve(axis), value), value);
    };
    return Vector2{bent(way.x, axes.look_x.axis), bent(way.y, axes.look_y.axis) * (invert_y ? -1 : 1)}
    * look_sensitivity;
}

double Gamepad::walk_factor() const
{
    const Vector2 way = _pad_vector(axes.move_x, axes.move_y);
    if (!analog_walk || way == Vector2{})
        return 1;
    const Vector2 bent{way.x == 0 ? 0 : curve_eval(curve(axes.move_x.axis), way.x),
        way.y == 0 ? 0 : curve_eval(curve(axes.move_y.axis), way.y)};
    return std::clamp(bent.length(), 0.15, 1.0);
}

bool Gamepad::stick_sprint() const
{
    const Vector2 way = _pad_vector(axes.move_x, axes.move_y);
    constexpr double RIM = 0.99; // hardly a stick reports exactly 1 there
    return sprint_by_stick && way.length() >= std::min(sprint_threshold, RIM) && way.y < -0.1;
}

double Gamepad::trigger_amount(const Action& action) const
{
    const auto found = bindings.find(action.name());
    const PadBinding binding = found == bindings.end() ? PadBinding() : PadBinding(found->second);
    if (binding.kind != PadBinding::AXIS)
        return 0;
    double pull = 0;
    for (const Pad& pad : _active_devices())
        pull = std::max(pull, _axis_value(pad, binding.number));
    return pull > 0 ? curve_eval(curve(binding.number), pull) : 0;
}

void Gamepad::feed(Node& source)
{
    bool chooses = false; // in a window, where the stick is an arrow key
    for (const Layer& layer : _tree.root().all(LAYERS))
        chooses |= layer.is_visible() && layer.is_steered_by_keys();
    const Vector2 way = chooses ? Vector2{} : _pad_vector(axes.move_x, axes.move_y);
    Input& input = _tree.keep<Input>();
    input.feed(MOVE_LEFT, source, std::max(-way.x, 0.0));
    input.feed(MOVE_RIGHT, source, std::max(way.x, 0.0));
    input.feed(MOVE_FORWARD, source, std::max(-way.y, 0.0));
    input.feed(MOVE_BACK, source, std::max(way.y, 0.0));
}

double Gamepad::_trigger_event_threshold(int axis) const
{
    const PadCalibration::Extents& extents = _calibration_of(current_guid()).axes[std::size_t(axis)];
    return std::clamp(extents.centre + trigger_threshold(curve(axis)) * extents.positive, 0.05, 0.98);
}

double Gamepad::live_value(int axis) const
{
    double strongest = 0;
    for (const Pad& pad : _active_devices()) {
        double value = std::max(_axis_value(pad, axis), 0.0);
        if (axis < 4) {
            const int base = axis / 2 * 2;
            const Vector2 way = _pad_vector({base, 1}, {base + 1, 1});
            value = axis == base ? way.x : way.y;
        }
        if (std::abs(value) > std::abs(strongest))
            strongest = value;
    }
    return strongest;
}

// Calibration

void Gamepad::set_calibration(const PadCalibration& calibration)
{
    if (const std::string guid = current_guid(); !guid.empty())
        _calibration[guid] = calibration;
    apply();
}

void Gamepad::clear_calibration()
{
    _calibration.erase(current_guid());
    apply();
}

std::string Gamepad::calibration_text() const
{
    return _calibration.count(current_guid())
        ? calibration().text()
        : "Nicht kalibriert: Der Anschlag zaehlt als 100 %, wie ihn der Controller meldet.";
}
