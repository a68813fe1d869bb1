#include "game/app/frontend/menu_host.h"

#include "base/text.h"
#include "game/app/frontend/main_menu.h"
#include "game/app/start/server_start.h"
#include "game/core/game_world.h"
#include "game/core/load_timer.h"
#include "game/core/session.h"
#include "game/core/sound/sfx.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/realm_terms.h"
#include "game/play/session/admission.h"
#include "game/play/session/leaving.h"
#include "game/play/session/loading_cover.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/realm_join.h"
#include "game/play/session/server_connection.h"
#include "game/screen/sound/menu_music.h"
#include "gui/button.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

MenuHost::MenuHost() : Node("MenuHost"), _menu(add<MainMenu>()) {}

void MenuHost::ready()
{
    LoadTimer::mark(*this, "Menue aufgebaut");
    MenuMusic::of(*this).play_menu();
    SFX& sounds = SFX::of(*this);
    tree().keep<PressSound>().play = [&sounds] { sounds.play("ui_click"); };
    _connect_menu();
    _connect_realm();
    if (journey(*this).is_pending) // the login for it follows at once
        _menu.set_busy(true);
}

void MenuHost::frame(double)
{
    if (network().own_id() == 0 || !world_of(*this).players.child(std::to_string(network().own_id())))
        return;
    MenuMusic::of(*this).fade_out(); // it plays on where the menu is only built anew
    remove();
}

void MenuHost::_connect_realm()
{
    GameWorld& world = world_of(*this);
    RealmSession& realm = RealmSession::of(*this);
    world.part<ServerConnection>()->status.connect(*this, [this](const std::string& text) {
        _menu.set_busy(true);
        _menu.set_status(text);
    });
    realm.login.logged_in.connect(*this, [this, &world](const std::string& account, const Array& characters) {
        const LoginSettings& login = world.part<RealmJoin>()->login();
        if (login.char_id.empty() && login.auto_char.empty()) // else a character plays at once
            _menu.show_chars(account, characters);
    });
    realm.login.password_reset_required.connect(*this, [this](const std::string&) {
        LoadingCover::drop(tree());
        _menu.show_password_change(true);
    });
    realm.login.password_result.connect(
        *this, [this](bool done, const std::string& text) { _menu.password_result(done, text); });
    realm.terms.required.connect(*this, [this, &world](const Array& texts) {
        if (world.part<RealmJoin>()->login().accept_legal)
            return;
        LoadingCover::drop(tree()); // there may be new ones since the last map
        _menu.show_legal(texts);
    });
    realm.terms.accepted.connect(*this, [this] { _menu.legal_done(); });
    realm.characters.chars_changed.connect(*this, [this](const Array& characters) { _menu.update_chars(characters); });
    realm.characters.message.connect(*this, [this](const std::string& text) {
        _menu.set_busy(false);
        _menu.set_status(text);
    });
}

void MenuHost::_connect_menu()
{
    RealmSession& realm = RealmSession::of(*this);
    RealmCharacters& characters = realm.characters;
    _menu.login_requested.connect(
        *this, [this](const LoginSettings& login) { world_of(*this).part<RealmJoin>()->start_realm(login); });
    _menu.host_requested.connect(*this, &MenuHost::_host);
    _menu.join_requested.connect(*this, [this](const MenuSettings& settings) { _join(settings); });
    _menu.char_create_requested.connect(characters, &RealmCharacters::create_char);
    _menu.char_update_requested.connect(characters, &RealmCharacters::update_char);
    _menu.char_delete_requested.connect(characters, &RealmCharacters::delete_char);
    _menu.char_play_requested.connect(characters, &RealmCharacters::play_char);
    _menu.battleground_requested.connect(
        *this, [this](const std::string& id) { start_battleground(*this, _menu.realm_index(), id); });
    _menu.password_change_requested.connect(realm.login, &RealmLogin::client_set_password);
    _menu.legal_confirmed.connect(realm.terms, &RealmTerms::accept);
    _menu.legal_declined.connect(
        *this, [this] { _leave("Ohne Zustimmung zu den Nutzungsbedingungen (EULA) kannst du leider nicht spielen."); });
    _menu.logout_requested.connect(*this, [this] { _log_out(); });
    _menu.realm_switch_requested.connect(*this, [this] {
        journey(*this).home = {};
        _leave("");
    });
}

static Record player_info(const MenuSettings& settings)
{
    return {
        {"name", settings.name}, {"figure", settings.figure}, {"team", settings.team}, {"uniform", settings.uniform}};
}

// This program is the server then, and plays on it.
void MenuHost::_host(const MenuSettings& settings)
{
    static constexpr const char* DEATH_MODES[] = {"respawn", "revive", "both"};
    CommandLine switches;
    switches.game = {format("--port=%d", settings.host_port), format("--round-minutes=%.1f", settings.round_minutes),
        format("--friendly-fire=%s", settings.friendly_fire ? "on" : "off"),
        format("--death-mode=%s", DEATH_MODES[settings.death_mode])};
    GameWorld& world = world_of(*this);
    start_server(world, switches);
    if (network().is_online())
        world.part<Admission>()->server_add_player(network().own_id(), player_info(settings));
}

Task<> MenuHost::_join(MenuSettings settings)
{
    LoginSettings server;
    server.address = settings.address;
    server.port = settings.port;
    server.label = format("%s:%d", settings.address, settings.port);
    GameWorld& world = world_of(*this);
    const bool is_connected = co_await world.part<ServerConnection>()->connect(server);
    if (is_connected)
        world.part<Admission>()->join_open_server(player_info(settings));
}

Task<> MenuHost::_log_out()
{
    RealmSession::of(*this).login.client_logout();
    journey(*this).home = {};
    co_await after(0.3); // the request must be gone before the connection is
    _leave("Abgemeldet.");
}

void MenuHost::_leave(const std::string& message)
{
    session(*this).last_message = message;
    return_to_menu(*this);
    session(*this).return_to_realm = false;
}
