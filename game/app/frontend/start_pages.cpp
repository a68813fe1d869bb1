#include "game/app/frontend/start_pages.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/app/frontend/credits.h"
#include "game/app/frontend/login_screen.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/net_config.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/realm/account_rules.h"
#include "gui/gui.h"

#include <utility>

// Menü

OptionsPage::OptionsPage(MainMenu& menu) : MenuPage(menu)
{
    title("Menü");
    const auto big = [&](const char* text, Function<void()> then) -> Button& {
        return add<Button>(text)
            .height(menu.is_touch() ? 64 : 54)
            .font(menu.is_touch() ? 30 : 26)
            .on_press(std::move(then));
    };
    big("Optionen", [&menu] { menu.open_settings(); }).tooltip("Grafik, Sound, Steuerung und Touch einstellen");
    big("Credits", [this] { leave_to("credits"); }).tooltip("Quellen und Lizenzen von allem, was wir nutzen");
    big("E-Mail nachtragen", [this] {
        leave_to("email");
    }).tooltip("Für Konten ohne E-Mail-Adresse: wird beim nächsten Login mitgeschickt");
    if (NetConfig::SELF_HOST_ENABLED)
        big("Offline", [this] {
            leave_to("offline");
        }).tooltip("Allein spielen, selbst hosten oder einem lokalen Spiel beitreten");
    big("Zurück", [this] { leave_to("login"); });
}

// Registrieren

RegisterPage::RegisterPage(MainMenu& menu) : MenuPage(menu)
{
    using namespace AccountRules;
    title("Registrieren");
    // As long as an address: who writes one here is told what is wrong with it.
    _name = &text_row("Rufmark", "Rufmark-Name (3–16 Zeichen)", EMAIL_MAX);
    _name->tooltip("Nur der Name (a-z, A-Z, 0-9), die Nummer (Name#1234) bekommst du zugeteilt.");
    _password = &text_row("Passwort", format("Passwort (mind. %d Zeichen)", PASSWORD_MIN), PASSWORD_MAX).masked();
    _repeated = &text_row("Wiederholen", "Passwort wiederholen", PASSWORD_MAX).masked();
    _email = &text_row("E-Mail", "E-Mail-Adresse", EMAIL_MAX).on_enter([this] { _submit(); });
    _email->tooltip("Du bekommst eine Bestätigungsmail. Du kannst sofort spielen, bestätige die Adresse bitte "
                    "innerhalb der Frist.");
    add(_is_16, "Ich bin mindestens 16 Jahre alt");
    note("Du kannst sofort spielen. Bestätige deine E-Mail-Adresse über den Link in der Mail, sonst wird das Konto "
         "nach einer Frist gesperrt.");
    Row& row = buttons();
    row.add<Button>("Registrieren").look(Theme::PRIMARY).on_press([this] { _submit(); });
    row.add<Button>("Zurück").on_press([this] { leave_to("login"); });
}

void RegisterPage::_submit()
{
    const std::string email(trimmed(_email->text()));
    if (_password->text() != _repeated->text())
        return menu.set_status("Die beiden Passwörter sind nicht gleich.");
    if (email.empty())
        return menu.set_status("Bitte eine E-Mail-Adresse eingeben.");
    if (!_is_16->is_checked())
        return menu.set_status("Bitte bestätige, dass du mindestens 16 Jahre alt bist.");
    menu.login_screen().user_edit->text(std::string(trimmed(_name->text())));
    menu.login_screen().password_edit->text(_password->text());
    const std::string for_login = std::exchange(menu.email, email);
    menu.log_in(true);
    menu.email = for_login; // a wrong address here must not keep anybody from logging in
}

// E-Mail nachtragen

EmailPage::EmailPage(MainMenu& menu) : MenuPage(menu)
{
    title("E-Mail nachtragen");
    note("Hat dein Konto noch keine E-Mail-Adresse, trage sie hier ein. Beim nächsten Login (mit Passwort, nicht mit "
         "gespeicherter Anmeldung) bekommst du eine Bestätigungsmail. Mit einer E-Mail-Adresse kannst du dein "
         "Passwort zurücksetzen.");
    _email = &text_row("E-Mail", "E-Mail-Adresse", AccountRules::EMAIL_MAX).on_enter([this] { _submit(); });
    Row& row = buttons();
    row.add<Button>("Übernehmen").look(Theme::PRIMARY).on_press([this] { _submit(); });
    row.add<Button>("Abbrechen").on_press([this] {
        _email->text("");
        this->menu.email.clear();
        leave_to("login");
    });
}

void EmailPage::_submit()
{
    const std::string email(trimmed(_email->text()));
    if (const std::string problem = email.empty() ? "" : AccountRules::check_email(email); !problem.empty())
        return menu.set_status(problem);
    menu.email = email;
    menu.show_page("login");
    menu.set_status(email.empty() ? "" : "E-Mail wird beim nächsten Login mitgeschickt.");
}

// Credits

CreditsPage::CreditsPage(MainMenu& menu) : MenuPage(menu)
{
    title("Credits");
    add(_area).size(620, menu.is_touch() ? 360 : 420).focusable(true).add(_text).wrap();
    Row& row = buttons();
    row.add(_licences).on_press([this] { _show_licences(!_shows_licences); });
    row.add<Button>("Zurück").on_press([this] { leave_to("menu"); });
}

void CreditsPage::shown() { _show_licences(false); }

void CreditsPage::_show_licences(bool on)
{
    _shows_licences = on;
    _text->text(on ? Credits::engine_license_bbcode() : Credits::bbcode(Andenken::of(*this)));
    _licences->text(on ? "Credits" : "Lizenz der Laufzeit");
    _area->scroll_to(0);
    start_at(*_area);
}

// Passwort

PasswordPage::PasswordPage(MainMenu& menu) : MenuPage(menu)
{
    using namespace AccountRules;
    _title = &title("");
    _hint = &note("");
    _old = &text_row("Bisheriges", "", PASSWORD_MAX).masked();
    _new = &text_row("Neues", format("Neues Passwort (mind. %d Zeichen)", PASSWORD_MIN), PASSWORD_MAX).masked();
    _repeated
        = &text_row("Wiederholen", "Neues Passwort wiederholen", PASSWORD_MAX).masked().on_enter([this] { _submit(); });
    Row& row = buttons();
    row.add<Button>("Ändern").look(Theme::PRIMARY).on_press([this] { _submit(); });
    row.add<Button>("Abbrechen").on_press([this] {
        if (!_forced)
            return leave_to("chars");
        this->menu.set_status("");
        this->menu.logout_requested();
    });
}

void PasswordPage::open(bool forced)
{
    _forced = forced;
    _title->text(forced ? "Neues Passwort wählen" : "Passwort ändern");
    _hint->text(forced ? "Dein Passwort wurde vom Admin zurückgesetzt. Du hast dich mit einem Einmalpasswort "
                         "angemeldet (24 Stunden gültig). Bitte wähle jetzt dein eigenes Passwort."
                       : "Danach sind alle gespeicherten Anmeldungen (Angemeldet bleiben) abgemeldet.");
    _old->placeholder(forced ? "Einmalpasswort" : "Bisheriges Passwort");
    for (TextField* field : {_old, _new, _repeated})
        field->text("");
    leave_to("password");
}

void PasswordPage::_submit()
{
    if (menu.is_busy())
        return;
    if (_old->text().empty())
        return menu.set_status(format("Bitte das %s eingeben.", _forced ? "Einmalpasswort" : "bisherige Passwort"));
    if (_new->text() != _repeated->text())
        return menu.set_status("Die beiden neuen Passwörter sind nicht gleich.");
    if (const std::string problem = AccountRules::check_password(_new->text()); !problem.empty())
        return menu.set_status(problem);
    menu.set_busy(true);
    menu.set_status("Ändere Passwort ...");
    menu.password_change_requested(_old->text(), _new->text());
}
