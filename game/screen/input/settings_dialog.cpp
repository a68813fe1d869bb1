#include "game/screen/input/settings_dialog.h"

#include "game/core/graphics_settings.h"
#include "game/core/input/gamepad.h"
#include "game/core/input/touch_settings.h"
#include "game/core/themes.h"
#include "game/screen/input/gamepad_page.h"
#include "game/screen/sound/music_settings.h"
#include "gui/gui.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>
#include <iterator>

enum Page { CONTROLS, DISPLAY, CONTROLLER, GRAPHICS, SOUND };

SettingsDialog::SettingsDialog() : Layer(30) { steered_by_keys(); }

void SettingsDialog::enter_world()
{
    if (_tabs)
        return;
    const bool touch = tree().keep<TouchSettings>().active();
    Theme own = game_theme(touch);
    own.check_size = touch ? 36 : 22;
    theme(own);
    add<Shade>(0.85);
    Panel& panel = add<Panel>(14).width(touch ? 1000 : 780).pin(At::CENTRE).shrink_to_fit({1, 1}, {0, 16});
    panel.add<Label>("EINSTELLUNGEN").font(touch ? 36 : 28).bold().color(theme().title);

    panel.add(_tabs).height(touch ? 620 : 560);
    _add_controls_page(_tabs->page<Form>("Steuerung"));
    _add_display_page(_tabs->page<Form>("Anzeige"));
    GamepadPage& controllers = _tabs->page<GamepadPage>("Controller", *this);
    _add_graphics_page(_tabs->page<Scroll>("Grafik").add<Form>());
    _add_sound_page(_tabs->page<Form>("Ton"));
    _tabs->select(touch ? CONTROLS : GRAPHICS); // what stands before them is for fingers and controllers

    panel.add<Button>("Fertig").look(Theme::PRIMARY).align(Align::END).width(180).silent().on_press([this] {
        _close();
    });
    // On their own page the sticks show what they do, and choose nothing.
    tree().keep<Input>().listen(*this, Input::BEFORE_INTERFACE, [&controllers](const InputEvent& event) {
        return event.kind == InputEvent::PAD_AXIS && controllers.is_shown();
    });
}

void SettingsDialog::_add_controls_page(Form& page)
{
    TouchSettings& touch = tree().keep<TouchSettings>();
    page.choice("Steuerung", {"Automatisch (Handy/Tablet)", "Immer an", "Aus"}, touch.mode, [&] { touch.apply(); });
    page.slider("Blick", 0.3, 3.0, touch.look_sensitivity);
    page.check("Gyro-Zielen (Handy neigen)", touch.gyro_enabled);
    page.slider("Gyro", 0.3, 3.0, touch.gyro_sensitivity);
    page.choice("Zielhilfe", {"Aus", "Schwach", "Stark"}, touch.aim_assist);
}

void SettingsDialog::_add_display_page(Form& page)
{
    TouchSettings& touch = tree().keep<TouchSettings>();
    page.slider("Buttons", 0.6, 1.6, touch.button_scale);
    page.slider("Deckkraft", 0.15, 1.0, touch.opacity);
    page.slider("Groesse", 1.0, 2.2, touch.ui_scale).on_release([&](double) { touch.apply(); });
}

void SettingsDialog::_add_graphics_page(Form& page)
{
    GraphicsSettings& g = tree().keep<GraphicsSettings>();
    const auto apply = [&g] { g.apply(); };
    page.note("Bei Ruckeln: Qualitaet oder Aufloesung senken.");
    page.choice("Qualitaet", {"Automatisch (Handy: Niedrig)", "Niedrig", "Mittel", "Hoch"}, g.quality, apply);
    page.slider("3D-Aufl.", 0.4, 1.0, g.effective_render_scale(), [&g](double value) {
        g.render_scale = value;
        g.apply();
    });
    const auto limits = std::begin(GraphicsSettings::FPS_LIMITS), last = std::end(GraphicsSettings::FPS_LIMITS);
    page.choice("Bildrate", {"30 FPS (gleichmaessig, schont Akku)", "60 FPS", "Unbegrenzt"},
        int(std::find(limits, last, g.effective_fps_limit()) - limits), [&g](int index) {
            g.fps_limit = GraphicsSettings::FPS_LIMITS[index];
            g.apply();
        });
    if (!tree().keep<TouchSettings>().is_mobile_device())
        _display_mode = &page.choice("Anzeige (F11)", {"Fenster", "Vollbild (rahmenlos)", "Vollbild (exklusiv)"},
            g.display_mode, [&g] { g.apply_display(); });
    page.slider(
        "Vegetation (m)", GraphicsSettings::VEGETATION_MIN, GraphicsSettings::VEGETATION_MAX, g.vegetation_distance,
        [&g] { g.apply_vegetation(); }, 10);
    page.slider("Wolken", 0, 1, g.cloud_amount);
    page.slider("Kopfwippen (Laufen)", 0, 1, g.effective_head_bob(), [&g](double value) { g.head_bob = value; });
    page.check("Trägheit beim Laufen (weiches Anlaufen und Abbremsen)", g.move_inertia);
    page.check("Detaillierte Vegetation (mehr Pflanzen, Wind)", g.detailed_vegetation);
    page.check("FPS anzeigen (Taste F3)", g.show_fps);
    page.check("Auflösung bei Ruckeln automatisch senken", g.auto_scale)
        .tooltip(
            "Fällt die Bildrate dauerhaft unter 30, sinkt die 3D-Auflösung in kleinen Schritten und steigt wieder, "
            "wenn es flüssig läuft. Deine Einstellung bleibt gespeichert.");
    Label& refused = page.note("Der Leistungstest geht nur im Hauptmenü, vor dem Login.").visible(false);
    page.button("Leistung prüfen (ca. 1 Minute)",
            [this, &refused] {
                if (test_performance && test_performance())
                    _close();
                else
                    refused.visible(true);
            })
        .tooltip("Das Spiel misst, welche Grafikstufe dein Gerät schafft. Danach entscheidest du, ob sie "
                 "übernommen wird.");
}

void SettingsDialog::frame(double)
{
    const int mode = tree().keep<GraphicsSettings>().display_mode;
    if (_display_mode && _display_mode->selected() != mode) // F11 was pressed
        _display_mode->select(mode);
}

void SettingsDialog::_add_sound_page(Form& page)
{
    MusicSettings& music = tree().keep<MusicSettings>();
    page.slider("Loopmelodie", 0, 1, music.loop_volume);
    page.slider("Kampfmusik", 0, 1, music.fight_volume);
    page.note("Ganz links = aus. Die Musik im Laden folgt dem Regler Loopmelodie.");
}

void SettingsDialog::_close()
{
    tree().keep<MusicSettings>().save_settings();
    if (const auto& play = tree().keep<PressSound>().play)
        play();
    tree().keep<TouchSettings>().apply();
    tree().keep<TouchSettings>().save_settings();
    tree().keep<Gamepad>().save_settings();
    tree().keep<GraphicsSettings>().save_settings();
    closed();
    remove();
}

bool SettingsDialog::key(const Key& key)
{
    if (key.code == Keys::ESCAPE || key.code == Keys::BACK)
        _close();
    return true; // nothing below hears keys
}
