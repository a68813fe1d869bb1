#pragma once

#include "base/value.h"
#include "game/app/frontend/menu_settings.h"
#include "game/core/start_settings.h"
#include "game/play/realm/account_characters.h"
#include "gui/layer.h"
#include "scene/signal.h"
#include "scene/task.h"

#include <map>

class CharsPage;
class Label;
class LegalPage;
class LoginScreen;
class MenuPage;
class OfflinePage;
class PasswordPage;
class Scroll;

// What menus leave to the next one: each return from the game builds a new one.
struct MenuMemory {
    std::string last_page = "start";
    bool has_logged_in_by_itself = false;
    std::string return_notice; // shown again when a new login has replaced it
};

// The way into the game: login, legal texts, characters, settings. It sends nothing itself; MenuHost answers its
// signals and calls it with what the realm says.
class MainMenu : public Layer {
public:
    MainMenu();

    Signal<const LoginSettings&> login_requested;
    Signal<> logout_requested;
    Signal<> realm_switch_requested;                                          // stays logged in
    Signal<const std::string&, const std::string&> password_change_requested; // old, new
    Signal<const AccountCharacters::Wanted&> char_create_requested;
    Signal<const std::string&, int, int, const std::string&> char_update_requested; // id, faction, uniform, sex
    Signal<const std::string&> char_delete_requested, char_play_requested, battleground_requested;
    Signal<const Array&, bool> legal_confirmed; // the texts, and whether the player is old enough
    Signal<> legal_declined;
    Signal<const MenuSettings&> host_requested, join_requested; // without a realm

    // --- What happens in the realm
    void set_status(const std::string& text);
    void set_busy(bool busy); // nothing can be pressed; texts can still be written
    bool is_busy() const { return _busy; }
    void show_chars(const std::string& account, const Array& characters);
    void update_chars(const Array& characters);
    void show_legal(const Array& texts);
    void legal_done();
    void show_password_change(bool forced);
    void password_result(bool done, const std::string& text);
    void allow_auto_login_again();

    // --- For its pages
    int realm_index() const;
    bool has_characters() const;
    void show_page(const std::string& name); // "login" is the start page's form
    bool is_page_shown(const std::string& name) const;
    void log_in(bool registering);
    void save_settings();
    void open_settings();
    bool is_touch() const { return _touch; }
    MenuMemory& memory() const;
    LoginScreen& login_screen() const { return *_login; }
    std::string email; // sent with the next logins

    bool key(const Key&) override;

private:
    void enter_world() override;
    void ready() override;
    void _build();
    void _show_settings();
    template<class Page>
    Page& _add_page(Control& panel, const char* name);
    void _choose_realm(int index);
    void _start_by_itself();
    void _log_in_with_token(const std::string& user);
    Task<> _log_in_to_simulation(bool plays_at_once);
    int _offered_realm(const std::string& name) const; // -1: none
    bool _tests_by_itself() const;                     // developers' --leistungstest
    void _offer_performance_test();

    bool _touch = false, _busy = false;
    MenuSettings _settings;
    LoginScreen* _login = nullptr;
    Scroll* _pages_area = nullptr;
    std::map<std::string, MenuPage*> _pages;
    CharsPage* _chars = nullptr;
    LegalPage* _legal = nullptr;
    PasswordPage* _password = nullptr;
    OfflinePage* _offline = nullptr;
    Label* _status = nullptr;
    Label* _balance = nullptr; // as high, above the panel: so that no page jumps when something is said below it
};
