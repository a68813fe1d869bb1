#include "game/play/session/map_travel.h"

#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/notices.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/leaving.h"
#include "scene/node.h"
#include "scene/tree.h"

Journey& journey(const Node& node) { return node.tree().keep<Journey>(); }

int map_port(const Node& node, std::string_view map)
{
    const Journey& travel = journey(node);
    if (map == MapProfile::HOME)
        return travel.home.port;
    if (map == MapProfile::BUNKER && travel.bunker_port_override > 0)
        return travel.bunker_port_override;
    for (const RealmEntry& realm : NetConfig::realms())
        if (realm.address == travel.home.address && realm.port == travel.home.port)
            return MapProfile::port(map, realm);
    return 0;
}

void remember_home(const Node& node, const LoginSettings& login)
{
    const MapProfile& map = map_profile(node);
    LoginSettings& home = journey(node).home;
    if (map.is_home())
        home = login;
    if (map.is_home() || home.port > 0)
        return;
    for (const RealmEntry& realm : NetConfig::realms())
        if (login.port > 0 && MapProfile::port(map.current, realm) == login.port) {
            home = login;
            home.port = realm.port;
            return;
        }
}

void change_map(const Node& node, const std::string& map)
{
    int port = map_port(node, map);
    if (port <= 0)
        return show_notice(node.tree(), "Diese Welt ist auf diesem Server nicht erreichbar.", 6);
    Journey& travel = journey(node);
    travel.next = travel.home;
    travel.next.port = port;
    // Wishes for one login: repeated, they would log out the player's other devices and send him mail after mail.
    travel.next.remember = travel.next.logout_all = false;
    travel.next.email.clear();
    travel.next.char_id = RealmSession::of(node).characters.played_char_id;
    travel.next.is_handover = travel.is_pending = travel.has_used_command_line = true;
    MapProfile& profile = map_profile(node);
    if (map == MapProfile::HOME)
        travel.return_from_map = profile.current;
    else
        travel.next.place = MapProfile::title(map);
    profile.current = map;
    travel.cover_text = format("%s wird geladen ...", MapProfile::title(map));
    return_to_menu(node);
}

void enter_map_of_server(const Node& node, const std::string& map, const LoginSettings& login)
{
    if (map_profile(node).current == map || !MapProfile::is_map(map))
        return;
    Journey& travel = journey(node);
    travel.home = {}; // that server isn't the home map's
    travel.next = login;
    travel.next.register_account = travel.next.remember = travel.next.logout_all = false; // done by the first login
    travel.next.email.clear();
    travel.is_pending = true;
    travel.has_used_command_line = false; // nothing has been played yet
    travel.cover_text = format("%s wird geladen ...", MapProfile::title(map));
    map_profile(node).current = map;
    return_to_menu(node);
}

void start_battleground(const Node& node, int realm_index, const std::string& char_id)
{
    const RealmEntry& realm = NetConfig::realms().at(static_cast<std::size_t>(realm_index));
    Journey& travel = journey(node);
    travel.next = {};
    travel.next.address = realm.address;
    travel.next.port = realm.battleground_port;
    travel.next.label = realm.name;
    travel.next.place = std::string("Battleground ") + realm.name;
    travel.next.dtls = realm.dtls;
    travel.next.dtls_unsafe = realm.dtls_unsafe;
    travel.next.user = travel.home.user;
    travel.next.password = travel.home.password;
    travel.next.char_id = char_id;
    travel.next.is_handover = travel.is_pending = travel.has_used_command_line = true;
    return_to_menu(node);
}
