#pragma once

#include <string>

class Node;

// What this program takes part in. It outlives scenes: session(node).
struct Session {
    bool realm = false;        // accounts, characters, bags and experience; no rounds
    bool battleground = false; // login as in the realm, rounds, a copied bag, no experience and no quests

    double round_minutes = 20;
    bool drop_items = false; // what a leaving player carried lies where he stood
    bool show_radar = false;

    std::string last_message;  // why the game was left: the menu shows it
    std::string update_notice; // there is a newer version: the own player's display shows it

    bool return_to_realm = false; // the menu logs in again by itself and shows the characters

    bool has_accounts() const { return realm || battleground; }
};

Session& session(const Node& node);
