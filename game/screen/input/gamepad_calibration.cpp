#include "game/screen/input/gamepad_calibration.h"

#include "base/text.h"
#include "gui/gui.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

struct Step {
    const char *title, *text;
    double seconds;
};
constexpr Step STEPS[] = {
    {"1/3  Sticks loslassen", "Lasse beide Sticks und die Trigger los und halte still ...", 1.5},
    {"2/3  Sticks im Kreis drehen", "Drehe BEIDE Sticks langsam im Kreis bis zum Anschlag, mehrmals ...", 6},
    {"3/3  Trigger durchziehen", "Ziehe beide Trigger (L2 und R2) ganz durch und lasse sie wieder los ...", 4},
};

const Pad* used_pad(Tree& tree)
{
    const std::string guid = tree.keep<Gamepad>().current_guid();
    for (const Pad& pad : tree.keep<Input>().pads())
        if (pad.guid == guid)
            return &pad;
    return nullptr;
}

} // namespace

GamepadCalibration::GamepadCalibration() : Layer(70)
{
    steered_by_keys();
    add<Shade>(0.8);
    Panel& panel = add<Panel>(14).width(520).pin(At::CENTRE);
    panel.add(_title).font(22).bold().color(theme().title);
    panel.add(_text).wrap();
    panel.add(_progress, theme().accent).height(10);
    panel.add(_values).color(theme().dim).height(42).down(Align::START);
    Row& buttons = panel.add<Row>().pack(Align::END);
    buttons.add<Button>("Abbrechen").on_press([this] { remove(); });
    buttons.add<Button>("Schritt fertig / weiter").look(Theme::PRIMARY).on_press([this] { _next_step(); });
}

void GamepadCalibration::ready()
{
    _step = -1;
    _next_step();
}

void GamepadCalibration::_next_step()
{
    if (++_step < int(std::size(STEPS))) {
        _left = STEPS[_step].seconds;
        _title->text(STEPS[_step].title);
        _text->text(STEPS[_step].text);
        return;
    }
    PadCalibration calibration;
    for (std::size_t axis = 0; axis < _seen.size(); ++axis)
        calibration.axes[axis] = extents_of(_seen[axis], axis >= 4);
    tree().keep<Gamepad>().set_calibration(calibration);
    remove();
    finished();
}

void GamepadCalibration::frame(double seconds)
{
    const Pad* pad = used_pad(tree());
    if (!pad)
        return remove();
    for (int axis = 0; axis < Gamepad::AXES; ++axis) {
        Seen& seen = _seen[std::size_t(axis)];
        const double value = tree().keep<Input>().pad_axis(pad->id, axis);
        if (_step == 0) {
            seen.sum += value;
            seen.count++;
        } else if ((_step == 1) == (axis < 4)) {
            seen.least = seen.has_range ? std::min(seen.least, value) : value;
            seen.most = seen.has_range ? std::max(seen.most, value) : value;
            seen.has_range = true;
        }
    }
    const auto& s = _seen;
    _values->text(_step == 1
            ? format("Linker Stick: x %+.2f..%+.2f, y %+.2f..%+.2f\nRechter Stick: x %+.2f..%+.2f, y %+.2f..%+.2f",
                s[0].least, s[0].most, s[1].least, s[1].most, s[2].least, s[2].most, s[3].least, s[3].most)
            : _step == 2 ? format("L2 bis %.2f   R2 bis %.2f", s[4].most, s[5].most)
                         : std::string());
    _left -= seconds;
    _progress->value(1 - _left / STEPS[_step].seconds);
    if (_left <= 0)
        _next_step();
}

PadCalibration::Extents GamepadCalibration::extents_of(const Seen& seen, bool is_trigger)
{
    const auto rounded = [](double value, double parts) { return std::round(value * parts) / parts; };
    const double centre = rounded(seen.sum / std::max(seen.count, 1), 1000);
    const double least_range = is_trigger ? 0.3 : 0.4; // less, and nobody moved it
    const auto extent
        = [&](double range) { return seen.has_range && range >= least_range ? rounded(std::min(range, 1.0), 100) : 1; };
    return {centre, extent(seen.most - centre), is_trigger ? 1 : extent(centre - seen.least)};
}

bool GamepadCalibration::key(const Key& key)
{
    if (key.code == Keys::ESCAPE || key.code == Keys::BACK)
        remove();
    return true;
}
