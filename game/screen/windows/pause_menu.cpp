#include "game/screen/windows/pause_menu.h"

#include "game/core/input/touch_settings.h"
#include "game/core/session.h"
#include "game/core/themes.h"
#include "game/screen/input/settings_dialog.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "net/network.h"
#include "scene/tree.h"
#include "system/main_loop.h"

PauseMenu::PauseMenu() : Layer(20, "PauseMenu") { steered_by_keys(); }

void PauseMenu::enter_world()
{
    if (std::exchange(_is_built, true))
        return;
    const bool touch = tree().keep<TouchSettings>().active();
    theme(menu_theme(touch));
    add<Shade>(0.45);
    Panel& panel = add<Panel>(12).width(touch ? 620 : 468).pin(At::CENTRE).shrink_to_fit({1, 1}, {0, 16});
    panel.look(Look::plain({0.06, 0.07, 0.09, 0.99}, theme()[Theme::BUTTON].normal.border, 2, 8, 24));
    panel.add<Label>("PAUSE").centre().font(touch ? 40 : 30).bold().color(theme().title);
    const auto button = [&](const char* text) -> Button& {
        return panel.add<Button>(text).height(touch ? 64 : 44).font(touch ? 28 : 19);
    };
    Button& resume = button("Weiterspielen  (ESC)");
    resume.look(Theme::PRIMARY).on_press(resume_requested);
    button("Einstellungen (Touch, Grafik, Ton)").on_press([this] { _open_settings(); });
    const Session& now = session(*this);
    button(now.battleground ? "Battleground verlassen"
            : now.realm     ? "Charakter wechseln"
                            : "Zum Hauptmenü  (Team wechseln)")
        .on_press(leave_requested);
    button("Spiel beenden").silent().on_press([this] { MainLoop::quit(tree()); });
    if (network().is_online() && is_server())
        panel.add<Label>("Du bist Host: Das beendet das Spiel auch für alle Mitspieler.")
            .wrap()
            .font(touch ? 22 : 15)
            .color({1, 0.65, 0.3});
    resume.grab_focus();
}

void PauseMenu::_open_settings()
{
    if (_settings)
        return;
    _settings = add<SettingsDialog>();
    _settings->closed.connect(*this, [this] { settings_changed(); });
}

bool PauseMenu::key(const Key& key)
{
    if (key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    resume_requested();
    return true;
}
