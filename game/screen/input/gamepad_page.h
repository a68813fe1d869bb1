#pragma once

#include "game/core/input/gamepad.h"
#include "gui/containers.h"

#include <array>

class Button;
class CheckBox;
class DropDown;
class Form;
class GamepadCurveView;
class GamepadStickView;
class Label;
class Layer;
class Slider;
class Tabs;

// The settings' page for controllers: sticks, buttons, curves, device.
class GamepadPage : public Kind<GamepadPage, Column> {
public:
    explicit GamepadPage(Layer& host); // above which capture and calibration open

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _build();
    double _small() const { return 0.9 * theme().text.size; } // letters
    void _add_sticks_page(Column& page);
    void _add_buttons_page(Form& page);
    void _add_curves_page(Column& page);
    void _add_device_page(Form& page);
    Column& _add_card(Control& row, const char* title);
    void _add_curve_hint(Column& card, const char* text, const Gamepad::AxisPair& input);
    void _choose_stick(bool for_walking, int stick);
    void _show_status();
    void _show_devices();
    void _show_calibration();
    void _show_curve(int axis);
    void _capture_button(const std::string& action, const char* label);
    void _detect_sticks(int step, std::vector<std::pair<int, int>> found);

    Layer& _host;
    Label* _status = nullptr;
    Tabs* _tabs = nullptr;

    DropDown *_walk_choice = nullptr, *_look_choice = nullptr;
    struct BindingRow {
        std::string action;
        Button *binding, *curve;
    };
    std::vector<BindingRow> _binding_rows;

    std::array<Button*, 6> _curve_buttons{};
    Label *_uses = nullptr, *_live = nullptr;
    GamepadCurveView* _curve = nullptr;
    GamepadStickView* _stick = nullptr;
    CheckBox* _linked = nullptr;

    DropDown* _device = nullptr;
    std::vector<std::string> _guids; // of its entries
    Label* _calibration = nullptr;
    std::array<Slider*, 2> _extents{};
};
