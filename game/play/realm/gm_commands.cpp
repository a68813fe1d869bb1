#include "game/play/realm/gm_commands.h"

#include "base/text.h"
#include "files/json.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <set>

// Accounts that can't be hurt, as long as the server runs. Kept by the tree.
struct GodAccounts {
    std::set<std::string> names;
};

GmCommands::GmCommands(PlayerCharacter& player) : PlayerPart(player, "Gm")
{
    static const RemoteCalls CALLS = {
        {"_gm_ghosts", &GmCommands::_gm_ghosts, SERVER},
        {"_gm_info", &GmCommands::_gm_info, SERVER},
        {"request_gm", &GmCommands::request_gm, OWNER, {.most_per_second = 5}},
    };
    answers(CALLS);
}

void GmCommands::ready()
{
    if (!is_server())
        return;
    const RealmSession& realm = RealmSession::of(*this);
    player.health.is_invulnerable = realm.gm_level(player.peer_id) > GmMode::OFF
        && tree().keep<GodAccounts>().names.contains(realm.account_name_of(player.peer_id));
}

void GmCommands::ask(const std::string& command, const Array& arguments)
{
    to_server(&GmCommands::request_gm, command, arguments);
}

void GmCommands::request_gm(Text<32> name, Array arguments)
{
    const RealmSession& realm = RealmSession::of(*this);
    player.admin_level = realm.gm_level(player.peer_id);
    if (name == "info")
        return _inform();
    const std::string account = realm.account_name_of(player.peer_id), level = GmMode::NAMES[player.admin_level];
    const GmCommand* command = GmCommand::find(name);
    if (!command || player.admin_level < command->level)
        return print("GM-Aktion ABGELEHNT: Konto %s (Stufe %s) Befehl %s", account, level, name);
    if (name != "ghost_list")
        print("GM-Aktion: Konto %s (Stufe %s) Befehl %s %s", account, level, name, to_json(Value(arguments)));
    command->run(player, *this, arguments);
}

void GmCommands::set_god(bool on)
{
    player.health.is_invulnerable = on;
    const std::string account = RealmSession::of(*this).account_name_of(player.peer_id);
    std::set<std::string>& gods = tree().keep<GodAccounts>().names;
    if (on)
        gods.insert(account);
    else
        gods.erase(account);
    _inform();
}

void GmCommands::tell_ghosts(const Array& list) { to_owner(&GmCommands::_gm_ghosts, list); }

void GmCommands::_inform() { to_owner(&GmCommands::_gm_info, player.admin_level, player.health.is_invulnerable); }

void GmCommands::_gm_info(int level, bool is_god)
{
    player.admin_level = level;
    player.health.is_invulnerable = is_god && level > 0;
    informed();
}

void GmCommands::_gm_ghosts(Array list) { ghosts_listed(list); }
