#pragma once

#include "base/value.h"
#include "game/core/input/pad_calibration.h"
#include "game/core/input/response_curve.h"
#include "input/action.h"

#include <array>
#include <map>

class Node;
class Tree;
struct Pad;

// What controllers do: buttons and triggers press actions, the sticks walk and look, through a calibration for each
// device, a round dead zone and curves that the player can bend. tree().keep<Gamepad>(), read from "gamepad.cfg".
//
// Axes count as on the standard controller: 0 and 1 the left stick (x, y), 2 and 3 the right one, 4 and 5 the triggers.
class Gamepad {
public:
    explicit Gamepad(Tree& tree);

    static constexpr int AXES = PadCalibration::AXES;
    static constexpr double LOOK_SPEED = 3.2; // of look_vector(), in radians a second

    struct Bindable {
        const Action* action;
        const char* label;
        const char* usual; // as PadBinding reads it
    };
    static const std::vector<Bindable>& bindable();

    // --- The player's settings; apply() after a change
    int move_stick = 0, look_stick = 1; // 0 left, 1 right
    double look_sensitivity = 1, deadzone = 0.25;
    bool invert_y = false, analog_walk = false;
    bool link_left = true, link_right = true; // up and down use the curve of left and right
    bool sprint_by_stick = false;
    double sprint_threshold = 0.9;
    std::string device_guid; // empty: all controllers

    struct AxisPair {
        int axis = 0, sign = 1;
    };
    struct {
        AxisPair move_x, move_y, look_x, look_y;
    } axes;
    std::array<CurvePoints, AXES> curves;
    std::map<std::string, std::string> bindings; // by name of the action

    void setup(); // once: known controllers, connection notices, and a node that walks by the stick
    void apply();
    void save_settings() const;
    void set_standard_axes();
    void reset_bindings();
    void reset_curves();
    void reset_all();
    void rebind(const std::string& action, const std::string& binding); // taken from whoever has it

    int curve_of(int axis) const; // the axis whose curve it uses
    const CurvePoints& curve(int axis) const { return curves[std::size_t(curve_of(axis))]; }

    // --- What the player does with it
    Vector2 look_vector() const;
    double walk_factor() const;
    bool stick_sprint() const;
    double trigger_amount(const Action& action) const;
    void feed(Node& source); // walks

    // --- For the settings' pictures
    double live_value(int axis) const;
    std::string current_guid() const;

    // --- The calibration of the controller in use
    const PadCalibration& calibration() const { return _calibration_of(current_guid()); }
    void set_calibration(const PadCalibration& calibration);
    void clear_calibration();
    std::string calibration_text() const;

private:
    void _load_settings();
    std::vector<Pad> _active_devices() const;
    const PadCalibration& _calibration_of(const std::string& guid) const;
    double _axis_value(const Pad& pad, int axis) const;
    Vector2 _raw_vector(const AxisPair& x, const AxisPair& y, const Pad& pad) const;
    Vector2 _pad_vector(const AxisPair& x, const AxisPair& y) const;
    double _trigger_event_threshold(int axis) const;
    void _pads_changed(const Pad& pad, bool came);

    Tree& _tree;
    std::map<std::string, PadCalibration> _calibration; // by device
    std::vector<std::string> _hinted;                   // devices whose player was told of the calibration
};
