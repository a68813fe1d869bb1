#pragma once

#include "game/core/start_settings.h"

#include <string>
#include <string_view>

class Node;

// Each map has a server of its own, so travelling is reconnecting: this program drops its connection, builds the other
// map and logs in there with the same character. What must outlive the change of scenes: journey(node).
struct Journey {
    LoginSettings home; // the last login to a realm, for every further one; in memory only
    LoginSettings next; // where the next world logs in by itself
    bool is_pending = false;
    std::string return_from_map;  // left for the home map
    int bunker_port_override = 0; // the switch --bunker-port: realms have no bunker that players know of
    bool ipv6_failed = false;     // then IPv4 is tried first, for as long as this program runs
    bool has_used_command_line = false;
    std::string cover_text; // of the next loading cover, which then stays until the player stands in the world
};

Journey& journey(const Node& node);

// The port of that map's server in the realm this program plays in; 0: it has none.
int map_port(const Node& node, std::string_view map);
// The realm that this login leads into; also of who joins another map's server by its address.
void remember_home(const Node& node, const LoginSettings& login);
// Where that map can't be reached from, the player reads so, and stays.
void change_map(const Node& node, const std::string& map);
// Whoever joins a server by its address may have built another map than the server's: he builds that one and logs in
// again. Without a change when it is the same.
void enter_map_of_server(const Node& node, const std::string& map, const LoginSettings& login);
void start_battleground(const Node& node, int realm_index, const std::string& char_id);
