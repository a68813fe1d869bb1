#include "game/app/frontend/main_menu.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/app/frontend/chars_pages.h"
#include "game/app/frontend/editor_simulation.h"
#include "game/app/frontend/legal_page.h"
#include "game/app/frontend/login_screen.h"
#include "game/app/frontend/offline_page.h"
#include "game/app/frontend/performance_test.h"
#include "game/app/frontend/start_pages.h"
#include "game/core/developer_mode.h"
#include "game/core/graphics_settings.h"
#include "game/core/input/touch_settings.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/core/themes.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/saved_logins.h"
#include "game/play/session/map_travel.h"
#include "game/screen/input/settings_dialog.h"
#include "gui/gui.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"

#include <algorithm>
#include <utility>

MainMenu::MainMenu() : Layer(10, "MainMenu") { steered_by_keys(); }

MenuMemory& MainMenu::memory() const { return tree().keep<MenuMemory>(); }

void MainMenu::enter_world()
{
    if (!_login)
        _build();
}

void MainMenu::_build()
{
    _touch = tree().keep<TouchSettings>().active();
    theme(menu_theme(_touch));

    std::vector<std::string> realms;
    for (int i = 0; i < NetConfig::realm_count(developer_mode(*this)); ++i)
        realms.push_back(NetConfig::realms()[std::size_t(i)].name);
    add(_login, _touch, realms);
    _login->realm_option->on_change([this](int index) { _choose_realm(index); });
    _login->login_requested.connect(*this, [this] { log_in(false); });
    const auto to_page = [this](const char* page) {
        return [this, page] {
            set_status("");
            show_page(page);
        };
    };
    _login->menu_requested.connect(*this, to_page("menu"));
    _login->register_requested.connect(*this, to_page("register"));
    _login->quit_requested.connect(*this, [this] { MainLoop::quit(tree()); });

    add(_pages_area, 10).fill().pack(Align::CENTRE);
    const double width = _touch ? 760 : 608, margin = 24;
    _pages_area->add(_balance).wrap().visible(false).opacity(0).width(width - 2 * margin).align(Align::CENTRE);
    Panel& panel = _pages_area->add<Panel>(10).width(width).align(Align::CENTRE);
    panel.look(Look::plain({0.06, 0.07, 0.09, 0.92}, theme()[Theme::BUTTON].normal.border, 2, 8, margin));
    panel.add<Label>("WENDELMOOR DUSTERFALL").centre().font(_touch ? 40 : 34).bold().color({1, 0.95, 0.86});
    panel.add<Label>(format("Version %s", NetConfig::game_version())).centre().font(14).color(theme().dim);
    _add_page<OptionsPage>(panel, "menu");
    _add_page<RegisterPage>(panel, "register");
    _add_page<EmailPage>(panel, "email");
    _add_page<CreditsPage>(panel, "credits");
    _chars = &_add_page<CharsPage>(panel, "chars");
    _add_page<CreatePage>(panel, "create");
    _password = &_add_page<PasswordPage>(panel, "password");
    _legal = &_add_page<LegalPage>(panel, "legal");
    _offline = &_add_page<OfflinePage>(panel, "offline");
    panel.add(_status).wrap().centre().visible(false).color({1.0, 0.62, 0.45});
}

template<class Page>
Page& MainMenu::_add_page(Control& panel, const char* name)
{
    Page& page = panel.add<Page>(*this);
    _pages[name] = &page;
    return page;
}

void MainMenu::ready()
{
    tree().keep<Input>().capture_mouse(false);
    _settings = MenuSettings::load(_touch);
    if (memory().last_page != "start") // not the first one: a key may have switched it since
        _settings.show_radar = session(*this).show_radar;
    _show_settings();
    set_status(std::exchange(session(*this).last_message, ""));
    const std::string& page = memory().last_page;
    show_page(page == "offline" && NetConfig::SELF_HOST_ENABLED ? page : "login");
    call_at_frame_end([this] {
        _start_by_itself();
        _offer_performance_test();
    });
}

void MainMenu::_show_settings()
{
    _offline->show_settings(_settings);
    const int last = NetConfig::realm_count(developer_mode(*this)) - 1;
    _login->realm_option->select(std::clamp(_settings.realm, 0, last));
    _login->user_edit->text(_settings.user);
    _login->remember_check->checked(_settings.remember);
}

// Pages

void MainMenu::show_page(const std::string& name)
{
    const auto wanted = _pages.find(name);
    const bool is_form = wanted == _pages.end();
    _login->show_form(is_form);
    _pages_area->visible(!is_form);
    for (const auto& [page_name, page] : _pages)
        page->visible(page_name == name);
    const bool stays = name == "chars" || name == "create" || name == "legal" || name == "offline";
    memory().last_page = !is_form && stays ? name : "login";
    if (!is_form) {
        _pages_area->scroll_to(0);
        wanted->second->shown();
    } else if (_login->user_edit->text().empty()) {
        call_at_frame_end([this] { _login->user_edit->grab_focus(); });
    }
}

bool MainMenu::is_page_shown(const std::string& name) const
{
    const auto page = _pages.find(name);
    return page == _pages.end() ? !_pages_area->is_visible() : page->second->is_visible();
}

void MainMenu::set_status(const std::string& text)
{
    _status->text(text).visible(!text.empty());
    _balance->text(text).visible(!text.empty());
    if (!text.empty()) // on small screens it would lie below the edge
        _status->call_after(0.05, [this] { _pages_area->show(*_status); });
    _login->status_label->text(text).visible(!text.empty());
}

void MainMenu::set_busy(bool busy)
{
    _busy = busy;
    each_below<Pressable>([busy](Pressable& button) { button.enabled(!busy); });
    if (!busy)
        for (const auto& [name, page] : _pages)
            page->apply_rules();
}

void MainMenu::open_settings()
{
    SettingsDialog& settings = add<SettingsDialog>();
    settings.test_performance = [&program = tree()] { return PerformanceTest::start(program); };
    settings.closed.connect(*this, [this] {
        if (_touch == tree().keep<TouchSettings>().active())
            return;
        remove_children(); // everything has another size now
        _pages.clear();
        _build();
        _show_settings();
        show_page("menu");
    });
}

bool MainMenu::key(const Key& key)
{
    if (key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    if (_busy)
        return true;
    if (is_page_shown("credits")) {
        show_page("menu");
    } else if ((is_page_shown("password") && !_password->is_forced())
        || (is_page_shown("create") && has_characters())) {
        set_status("");
        show_page("chars");
    } else if (is_page_shown("menu") || is_page_shown("register") || is_page_shown("email")) {
        set_status("");
        show_page("login");
    } else if (key.code == Keys::BACK) {
        MainLoop::quit(tree());
    }
    return true;
}

// Login

int MainMenu::realm_index() const { return std::max(_login->realm_option->selected(), 0); }

void MainMenu::save_settings()
{
    _offline->collect(_settings);
    _settings.realm = realm_index();
    _settings.user = trimmed(_login->user_edit->text());
    _settings.remember = _login->remember_check->is_checked();
    _settings.save();
}

void MainMenu::log_in(bool registering)
{
    if (_busy)
        return; // Enter was pressed again
    const RealmEntry& realm = NetConfig::realms()[std::size_t(realm_index())];
    if (realm.simulation) {
        _log_in_to_simulation(false);
        return;
    }
    LoginSettings login;
    login.user = trimmed(_login->user_edit->text());
    login.password = _login->password_edit->text();
    login.email = trimmed(email);

    std::string problem;
    if (registering)
        problem = AccountRules::check_account_name(login.user);
    else if (login.user.empty())
        problem = "Bitte Rufmark (Name#1234) oder E-Mail eingeben.";
    if (problem.empty() && !login.email.empty())
        problem = AccountRules::check_email(login.email);
    // How long a password must be is asked only when it is chosen.
    const SavedLogins::Saved saved = SavedLogins::find(realm.name);
    const bool has_token = !saved.token.empty() && same_ignoring_case(saved.user, login.user);
    if (problem.empty() && (registering || (login.password.empty() && !has_token)))
        problem = AccountRules::check_password(login.password);
    if (!problem.empty())
        return set_status(problem);

    save_settings();
    login.address = realm.address;
    login.port = realm.port;
    login.label = realm.name;
    login.dtls = realm.dtls;
    login.dtls_unsafe = realm.dtls_unsafe;
    login.register_account = registering;
    login.remember = _login->remember_check->is_checked();
    set_busy(true);
    login_requested(login);
}

void MainMenu::_log_in_with_token(const std::string& user)
{
    _login->user_edit->text(user);
    _login->password_edit->text("");
    set_status(format("Melde an als %s ...", user));
    log_in(false);
}

Task<> MainMenu::_log_in_to_simulation(bool plays_at_once)
{
    EditorSimulation& simulation = EditorSimulation::of(*this);
    const LoginSettings login = simulation.login_settings(plays_at_once);
    _login->user_edit->text(login.user);
    _login->password_edit->text(login.password);
    save_settings();
    set_busy(true);
    set_status("Simulation: lokaler Server startet (kann beim ersten Mal 1 bis 2 Minuten dauern) ...");
    std::string problem = simulation.start();
    if (problem.empty()) {
        Task<bool> waiting = simulation.wait_ready();
        const bool is_ready = co_await waiting;
        if (!is_ready)
            problem = format("Der lokale Server ist nicht angesprungen. Siehe %s", simulation.log_path());
    }
    if (!problem.empty()) {
        set_busy(false);
        set_status(problem);
        co_return;
    }
    set_status("Simulation: Server bereit, melde Testkonto an ...");
    login_requested(login);
}

void MainMenu::_choose_realm(int index)
{
    if (NetConfig::realms()[std::size_t(index)].simulation) {
        _log_in_to_simulation(true);
        return;
    }
    const SavedLogins::Saved saved = SavedLogins::find(NetConfig::realms()[std::size_t(index)].name);
    _login->user_edit->text(saved.user);
    _login->password_edit->text("");
    if (saved.user.empty())
        set_status("");
    else if (!saved.token.empty())
        _log_in_with_token(saved.user);
}

void MainMenu::allow_auto_login_again() { memory().has_logged_in_by_itself = false; }

// After a game the last login is sent again; else a saved one, once in each run of the program.
void MainMenu::_start_by_itself()
{
    if (_tests_by_itself())
        return;
    MenuMemory& m = memory();
    m.return_notice.clear(); // the login that was to show it has failed
    const bool returns = std::exchange(session(*this).return_to_realm, false);
    const LoginSettings& last = journey(*this).home;
    if (const int realm = _offered_realm(last.label); returns && realm >= 0) {
        m.has_logged_in_by_itself = true;
        m.return_notice = _status->text();
        _login->realm_option->select(realm);
        _login->user_edit->text(last.user);
        _login->password_edit->text(last.password);
        show_page("login");
        return log_in(false);
    }
    const CommandLine& line = tree().keep<CommandLine>();
    const bool is_told_who = line.has("join") && line.has("user"); // that login runs already
    if (std::exchange(m.has_logged_in_by_itself, true) || is_told_who || !_status->text().empty())
        return;
    if (developer_mode(*this) && line.has("simulation"))
        _login->realm_option->select(
            int(std::ranges::find(NetConfig::realms(), true, &RealmEntry::simulation) - NetConfig::realms().begin()));
    if (NetConfig::realms()[std::size_t(realm_index())].simulation) {
        _log_in_to_simulation(true);
        return;
    }
    const SavedLogins::Saved saved = SavedLogins::find();
    const int realm = _offered_realm(saved.realm);
    if (saved.token.empty() || realm < 0)
        return;
    _login->realm_option->select(realm);
    _login->user_edit->text(saved.user);
    _login->password_edit->text("");
    show_page("login");
    if (!NetConfig::realms()[std::size_t(realm)].editor_only)
        _log_in_with_token(saved.user);
}

int MainMenu::_offered_realm(const std::string& name) const
{
    const int count = NetConfig::realm_count(developer_mode(*this));
    const auto begin = NetConfig::realms().begin(), end = begin + count;
    const auto found = std::find_if(begin, end, [&](const RealmEntry& realm) { return realm.name == name; });
    return found == end ? -1 : int(found - begin);
}

// In the realm

void MainMenu::show_chars(const std::string& account, const Array& characters)
{
    const bool is_address = _login->user_edit->text().find('@') != std::string::npos;
    if (!is_address || _login->remember_check->is_checked()) { // a saved login is found by the name
        _login->user_edit->text(account);                      // with the number that a new account was given
        save_settings();
    }
    set_status(std::exchange(memory().return_notice, ""));
    _chars->account(account);
    _chars->update(characters);
    set_busy(false);
    show_page(_chars->is_empty() ? "create" : "chars");
}

void MainMenu::update_chars(const Array& characters)
{
    _chars->update(characters);
    if (_busy) // else a refusal came before the list, and is still to be read
        set_status("");
    set_busy(false);
    if (is_page_shown("create") && !_chars->is_empty())
        show_page("chars");
}

bool MainMenu::has_characters() const { return !_chars->is_empty(); }

void MainMenu::show_legal(const Array& texts)
{
    if (_busy) // else a refusal came before the texts, and is still to be read
        set_status("");
    set_busy(false);
    _legal->open(texts);
    show_page("legal");
}

void MainMenu::legal_done()
{
    set_busy(false);
    set_status("");
    show_page(_chars->is_empty() ? "create" : "chars");
}

void MainMenu::show_password_change(bool forced)
{
    set_busy(false);
    _password->open(forced);
}

void MainMenu::password_result(bool done, const std::string& text)
{
    set_busy(false);
    if (done && !_password->is_forced())
        show_page("chars");
    set_status(text);
}

bool MainMenu::_tests_by_itself() const
{
    return developer_mode(*this) && tree().keep<CommandLine>().has("leistungstest");
}

// Weak devices are asked once whether the game shall find out what they can show.
void MainMenu::_offer_performance_test()
{
    GraphicsSettings& graphics = tree().keep<GraphicsSettings>();
    const bool asks = !_tests_by_itself();
    if (asks && (graphics.test_state != GraphicsSettings::UNDECIDED || !graphics.is_weak_device()))
        return;
    call_after(1.5, [this, &graphics, asks] {
        if (!PerformanceTest::can_run(tree()))
            return;
        if (!asks) {
            PerformanceTest::start(tree());
            return;
        }
        add<Dialog>("Leistung prüfen?",
            "Soll das Spiel kurz prüfen (etwa eine Minute), welche Grafikstufe dein Gerät schafft?\n"
            "Du entscheidest danach, ob sie übernommen wird. Du findest den Test auch in den Einstellungen.")
            .choice("Jetzt prüfen", [this] { PerformanceTest::start(tree()); })
            .cancel("Später")
            .choice("Nicht mehr fragen",
                [&graphics] {
                    graphics.test_state = GraphicsSettings::NEVER_ASK;
                    graphics.save_settings();
                })
            .theme(theme());
    });
}
