#pragma once

#include "base/color.h"

#include <string>
#include <string_view>
#include <vector>

// One realm that the login screen offers.
struct RealmEntry {
    const char* name;
    std::string address;
    int port = 0;              // of the home map
    int battleground_port = 0; // 0, here and below: it has none
    int zeitreise_port = 0, dungeon_port = 0, zedivavezid_port = 0, bunker_port = 0;
    bool dtls = false;
    bool dtls_unsafe = false; // without a check of the certificate
    bool editor_only = false;
    bool simulation = false; // the game starts its servers itself
};

// What servers and clients agree on before they talk.
class NetConfig {
public:
    static constexpr int MAX_PLAYERS = 20;
    static constexpr int DEFAULT_PORT = 7777;
    static constexpr bool SELF_HOST_ENABLED = false;

    static constexpr const char* CHARACTER_DIR = "characters";
    static constexpr const char* FIGURE_SOLDIER = "soldier";
    static constexpr const char* FIGURE_VOXEL = "voxel";
    static constexpr const char* FIGURE_BIN = "abfalleimer";

    static const std::vector<RealmEntry>& realms();
    static int realm_count(bool developer_mode); // how many rows, from the top, are offered

    static std::string builtin_version();                         // of this program
    static std::string game_version();                            // of the content, which may be newer
    static std::string release_version(std::string_view version); // its first three numbers
    static int compare_versions(std::string_view a, std::string_view b);
    // Why a client of that version may not join this server; empty when it may.
    static std::string version_problem(std::string_view client_version);

    static Color player_color(int index);

    static bool hidden_figure_file(std::string_view file_name);
    static std::vector<std::string> custom_figures(); // paths in the content
};
