#include "game/play/session/realm_join.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/load_timer.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/realm_terms.h"
#include "game/play/session/leaving.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/server_connection.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

void RealmJoin::ready()
{
    RealmSession& realm = RealmSession::of(*this);
    realm.login.is_on_map.connect(*this, [this](std::string map) {
        if (!_login.address.empty()) // else somebody logs in without this
            enter_map_of_server(*this, map, _login);
    });
    realm.login.logged_in.connect(*this, &RealmJoin::_logged_in);
    realm.terms.required.connect(*this, &RealmJoin::_legal_required);
    realm.login.password_reset_required.connect(
        *this, [](std::string account) { print("Einmalpasswort fuer %s: neues Passwort noetig.", account); });
    realm.terms.accepted.connect(*this, [this] { _play(); });
    realm.characters.chars_changed.connect(*this, &RealmJoin::_chars_changed);
    realm.characters.message.connect(*this, &RealmJoin::_message);
}

Task<> RealmJoin::start_realm(LoginSettings login)
{
    Session& mode = session(*this);
    mode.realm = mode.battleground = false; // until the realm says otherwise
    _login = login;
    _has_updated = false;
    const CommandLine& line = tree().keep<CommandLine>();
    _sex.clear();
    for (const std::string& sex : line.texts("sex"))
        if (CharRules::valid_sex(sex))
            _sex = sex;
    if (line.has("bunker-port"))
        journey(*this).bunker_port_override = line.whole("bunker-port");
    remember_home(*this, login);
    bool is_connected = co_await world_of(*this).part<ServerConnection>()->connect(login);
    if (is_connected)
        RealmSession::of(*this).login.client_login(_login);
}

void RealmJoin::_logged_in(std::string account, Array characters)
{
    if (journey(*this).is_pending) // to the server's map first
        return;
    print("Angemeldet als %s, %d Charakter(e).", account, characters.size());
    LoadTimer::mark(*this, "Angemeldet (Antwort vom Server)");
    LoginSettings& home = journey(*this).home;
    if (map_profile(*this).is_home() || !_login.is_handover) { // how the other maps' servers will know this account
        home.user = account;
        home.register_account = home.logout_all = false;
        home.auto_char.clear();
    }
    _characters = characters;
    _play();
}

void RealmJoin::_chars_changed(Array characters)
{
    _characters = characters;
    _auto_play();
}

// Again when new legal texts are accepted: the realm refuses the first wish until then.
void RealmJoin::_play()
{
    if (!_login.char_id.empty())
        RealmSession::of(*this).characters.play_char(_login.char_id);
    else
        _auto_play();
}

void RealmJoin::_legal_required(Array texts)
{
    if (_login.accept_legal)
        return RealmSession::of(*this).terms.accept(texts, true);
    std::string keys;
    for (const Record& text : texts.records())
        keys += (keys.empty() ? "" : ", ") + text.text("key");
    if (!has_display())
        print("Realm verlangt die Bestaetigung der Rechtstexte %s (Kommandozeile: --accept-legal).", keys);
}

void RealmJoin::_message(std::string text)
{
    print("Realm: %s", text);
    if (!_login.is_handover)
        return;
    session(*this).last_message = text; // nobody could answer it on the way between two maps
    return_to_menu(*this);
}

void RealmJoin::_auto_play()
{
    if (_login.auto_char.empty())
        return;
    RealmCharacters& realm = RealmSession::of(*this).characters;
    bool has_team = _login.team >= 0 && _login.team < Teams::COUNT;
    for (const Record& character : _characters.records()) {
        if (character.text("name") != _login.auto_char)
            continue;
        std::string id = character.text("id");
        int faction = character.whole("faction");
        const std::string sex = character.text("sex").empty() ? _sex : ""; // it is chosen once
        bool differs
            = (has_team && faction != _login.team) || character.whole("uniform") != _login.uniform || !sex.empty();
        // Once, since the realm may refuse; a battleground wouldn't even answer.
        if (differs && !session(*this).battleground && !std::exchange(_has_updated, true))
            return realm.update_char(id, has_team ? _login.team : faction, _login.uniform, sex);
        return realm.play_char(id);
    }
    // A new character needs a sex, so one is chosen where nobody did.
    realm.create_char({.name = _login.auto_char,
        .figure = NetConfig::FIGURE_SOLDIER,
        .faction = std::max(_login.team, 0),
        .uniform = _login.uniform,
        .sex = _sex.empty() ? "w" : _sex});
}
