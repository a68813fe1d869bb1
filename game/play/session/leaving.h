#pragma once

#include <string>

class Node;

// Every game ends the same way: the connection is dropped and the map is built anew. What must survive travels in
// session(node) and journey(node).

void leave_game(const Node& node); // because the player wants to
// session(node).last_message tells why. A program without a display ends with an error instead.
void return_to_menu(const Node& node);
// Tells the log and, on the menu, the player. A dedicated server can't go on without its port, so it ends.
void fail(const Node& node, const std::string& message, bool ends_program = false);
