#include "game/screen/windows/mouse_diagnosis.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/notices.h"
#include "game/people/npc/quest_window.h"
#include "game/play/player/player_controls.h"
#include "gui/button.h"
#include "gui/robot.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"
#include "system/display.h"

#include <cstdlib>
#include <cxxabi.h>
#include <typeinfo>

static std::string class_of(const Control& control)
{
    char* name = abi::__cxa_demangle(typeid(control).name(), nullptr, nullptr, nullptr);
    const std::string text = name ? name : "?";
    std::free(name);
    return text;
}

static std::string point(Vector2 at) { return format("%d,%d", int(at.x), int(at.y)); }

static std::string described(const Control* control)
{
    static constexpr const char* FILTERS[] = {"nimmt", "teilt", "ignoriert"};
    if (!control)
        return "nichts";
    std::string text
        = class_of(*control) + " \"" + std::string(control->says().empty() ? control->name() : control->says());
    return text + "\" (" + FILTERS[int(control->mouse())] + ")";
}

static std::string open_windows(const PlayerControls::Windows& open)
{
    const std::pair<const char*, bool> WINDOWS[] = {{"Dialog", open.dialog}, {"Karte", open.map}, {"Chat", open.chat},
        {"Pause", open.pause}, {"Fenster", open.other}};
    std::vector<std::string> names;
    for (const auto& [name, is_open] : WINDOWS)
        if (is_open)
            names.push_back(name);
    return names.empty() ? "keine" : joined(names, " ");
}

static void find_takers(Control& control, Vector2 at, int order, std::vector<std::string>& found)
{
    if (!control.is_visible())
        return;
    if (control.mouse() != Mouse::IGNORES && control.on_screen().contains(at))
        found.push_back(format("[%d] ", order) + described(&control));
    for (Control* child : control.controls())
        if (!child->is_layer()) // it comes by itself
            find_takers(*child, at, order, found);
}

MouseDiagnosis::MouseDiagnosis(const PlayerControls& controls, Layer& hud)
    : Node("MouseDiagnosis")
    , _controls(controls)
    , _hud(hud)
{
}

void MouseDiagnosis::ready()
{
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        if (!event.is_key(Keys::BACKSPACE) || !_hud.screen())
            return false;
        _run();
        return true;
    });
}

Task<> MouseDiagnosis::_run()
{
    Screen& screen = *_hud.screen();
    const Vector2 at = screen.pointer();
    const Display& window = tree().keep<Display>();
    const std::string first = "MAUS-DIAGNOSE Maus "
        + std::string(tree().keep<Input>().is_mouse_captured() ? "gefangen" : "frei") + " bei " + point(at)
        + format(", Fenster %d x %d, Maßstab %.2f", window.width, window.height, screen.scale())
        + (window.has_focus ? ", im Vordergrund" : ", im Hintergrund") + ", darunter " + described(screen.hovered())
        + ", offen: " + open_windows(_controls.windows);

    std::vector<std::string> layers, takers, buttons;
    for (Layer* layer : screen.layers()) {
        if (!layer->is_visible())
            continue;
        layers.push_back(format("%d ", layer->order()) + layer->name());
        find_takers(*layer, at, layer->order(), takers);
        if (dynamic_cast<QuestWindow*>(layer))
            layer->each_below<Button>([&](Button& button) {
                buttons.push_back("\"" + button.text() + "\" bei " + point(button.on_screen().centre())
                    + (button.is_enabled() ? "" : " (aus)"));
            });
    }
    const auto list = [](const std::vector<std::string>& names) { return names.empty() ? "-" : joined(names, ", "); };
    const std::string second = "MAUS-ZUSTAND Unter dem Zeiger: " + list(takers) + "; Questknöpfe: " + list(buttons)
        + "; Ebenen: " + list(layers) + "; Aufgeklapptes: " + described(screen.popup());
    print_line(first);
    print_line(second);
    show_notice(tree(), first, 12);
    show_notice(tree(), first + "\n" + second, 16);

    co_await after_frames(1); // the key is still being told
    Robot(tree(), *_hud.screen(), [](double) {}).point(at);
    co_await after_frames(2);
    const std::string third
        = "MAUS-GEGENPROBE Nach künstlicher Bewegung darunter: " + described(_hud.screen()->hovered());
    print_line(third);
    co_await after(6); // until the other one was read
    show_notice(tree(), first + "\n" + third, 14);
}
