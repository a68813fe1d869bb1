#pragma once

#include "game/core/match_rules.h"

#include <string>

class CommandLine;

// What the switches say about a server's session.
struct StartSettings {
    int port = 0; // outside of 1 to 65535 no server can start
    MatchRules rules;
    double round_minutes = 20;
    bool drop_items = false;

    explicit StartSettings(const CommandLine& line);
};

// What it takes to enter a realm: from the login screen, the command line or a change of maps.
struct LoginSettings {
    std::string address;
    int port = 0;
    std::string label; // the realm's name; empty: the address
    std::string place; // which of its servers, where messages name another than the home map's
    bool dtls = false;
    bool dtls_unsafe = false; // without a check of the certificate
    std::string test_ipv6;    // tried instead of the address that was looked up

    std::string user;     // "Name#1234" or an e-mail address
    std::string password; // empty: by a saved token
    std::string email;
    bool register_account = false;
    bool remember = false;
    bool logout_all = false;
    bool accept_legal = false;

    bool is_handover = false; // from another map or to the battleground: plays char_id at once
    std::string char_id;
    std::string auto_char; // name of the character to play without a menu, made when missing
    int team = -1;
    int uniform = 0;

    const std::string& realm_name() const { return label.empty() ? address : label; }
    const std::string& server_name() const { return place.empty() ? realm_name() : place; }
    static LoginSettings read(const CommandLine& line);
};
