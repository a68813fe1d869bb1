#include "game/screen/input/gamepad_capture.h"

#include "base/text.h"
#include "gui/gui.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double PATIENCE = 8;

GamepadCapture::GamepadCapture(std::string title, Mode mode, std::vector<int> ignored_axes)
    : Layer(60)
    , _mode(mode)
    , _ignored_axes(std::move(ignored_axes))
{
    steered_by_keys();
    add<Shade>(0.7).pressed.connect(*this, [this] { _finish("", true); });
    Column& box = add<Column>(20).pin(At::CENTRE).font(26).outline(4);
    box.add<Label>(title
           + (mode == BUTTONS ? "\nDruecke jetzt die Controller-Taste ..."
                              : "\nBewege jetzt den Stick bis zum Anschlag ...")
           + "\n(Esc: abbrechen)")
        .centre();
    box.add<Label>("Ohne Tastatur: ins Dunkle tippen oder kurz warten").centre().outline(3).font(22);
    if (mode == BUTTONS)
        box.add<Button>("Frei lassen (keine Taste)").align(Align::CENTRE).outline(0).font(18).on_press([this] {
            _finish("", false);
        });
}

void GamepadCapture::ready()
{
    call_after(PATIENCE, [this] { _finish("", true); });
    tree().keep<Input>().listen(*this, Input::BEFORE_INTERFACE, [this](const InputEvent& event) {
        if (event.kind == InputEvent::PAD_BUTTON) {
            if (event.phase == InputEvent::DOWN && _mode == BUTTONS)
                _finish(format("b:%d", event.code), false);
            return true;
        }
        if (event.kind != InputEvent::PAD_AXIS)
            return false;
        const bool wanted = _mode == BUTTONS ? event.code >= 4 && event.strength > 0.7
                                             : std::abs(event.strength) > 0.7
                && std::find(_ignored_axes.begin(), _ignored_axes.end(), event.code) == _ignored_axes.end();
        if (wanted && event.code < 6)
            _finish(format("a:%d:%d", event.code, event.strength > 0 ? 1 : -1), false);
        return true;
    });
}

void GamepadCapture::_finish(const std::string& binding, bool cancelled)
{
    remove();
    chosen(binding, cancelled);
}

bool GamepadCapture::key(const Key& key)
{
    if (key.code == Keys::ESCAPE || key.code == Keys::BACK)
        _finish("", true);
    return true;
}
