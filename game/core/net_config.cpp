#include "game/core/net_config.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"

#include <algorithm>
#include <cstdlib>

// Where the public realms are. Whoever opens a realm of his own leads his game there, whatever it was built for.
static std::string server()
{
    const char* own = std::getenv("WENDELMOOR_SERVER");
    return own ? own : WENDELMOOR_SERVER;
}

const std::vector<RealmEntry>& NetConfig::realms()
{
    static const std::vector<RealmEntry> REALMS = {
        {.name = "Wendelmoor",
            .address = server(),
            .port = DEFAULT_PORT,
            .battleground_port = 7778,
            .zeitreise_port = 7779,
            .dungeon_port = 7780,
            .zedivavezid_port = 7781,
            .dtls = true},
        {.name = "Beta (Test)",
            .address = server(),
            .port = 7877,
            .battleground_port = 7878,
            .zeitreise_port = 7879,
            .dungeon_port = 7880,
            .zedivavezid_port = 7881,
            .dtls = true},
        {.name = "Lokal (Test)", .address = "127.0.0.1", .port = 7790, .bunker_port = 7792, .editor_only = true},
        {.name = "Simulation (Editor)",
            .address = "127.0.0.1",
            .port = 7795,
            .zeitreise_port = 7796,
            .dungeon_port = 7797,
            .zedivavezid_port = 7798,
            .editor_only = true,
            .simulation = true},
    };
    return REALMS;
}

int NetConfig::realm_count(bool developer_mode)
{
    int count = 0;
    for (const RealmEntry& realm : realms()) {
        if (realm.editor_only && !developer_mode)
            break;
        ++count;
    }
    return count;
}

std::string NetConfig::builtin_version() { return WENDELMOOR_VERSION; }

std::string NetConfig::game_version()
{
    const std::string packed(trimmed(read_content("pack_version.txt")));
    return packed.empty() ? builtin_version() : packed;
}

std::string NetConfig::release_version(std::string_view version)
{
    if (version.empty())
        return "";
    std::vector<std::string> parts = split(version, '.');
    parts.resize(3, "0");
    return joined(parts, ".");
}

int NetConfig::compare_versions(std::string_view a, std::string_view b)
{
    std::vector<std::string> left = split(a, '.'), right = split(b, '.');
    for (std::size_t i = 0; i < left.size() || i < right.size(); ++i) {
        int one = i < left.size() ? std::atoi(left[i].c_str()) : 0;
        int other = i < right.size() ? std::atoi(right[i].c_str()) : 0;
        if (one != other)
            return one < other ? -1 : 1;
    }
    return 0;
}

std::string NetConfig::version_problem(std::string_view client_version)
{
    std::string own = release_version(game_version()), clients = release_version(client_version);
    int order = clients.empty() ? -1 : compare_versions(clients, own);
    if (order == 0)
        return "";
    if (order < 0)
        return format("Update nötig: Der Server hat Version %s, du hast %s.\nBitte das Spiel aktualisieren.", own,
            clients.empty() ? "eine alte Version" : clients);
    return format("Der Server ist noch nicht aktualisiert (Server %s, du hast %s). Bitte später nochmal versuchen.",
        own, clients);
}

Color NetConfig::player_color(int index)
{
    static constexpr Color PLAYER_COLORS[16] = {{0.2, 0.55, 1.0}, {1.0, 0.8, 0.15}, {0.7, 0.3, 1.0}, {1.0, 0.5, 0.1},
        {0.1, 0.85, 0.85}, {1.0, 0.35, 0.7}, {0.55, 0.9, 0.2}, {0.95, 0.95, 0.95}, {0.35, 0.35, 0.9}, {0.9, 0.65, 0.45},
        {0.2, 0.6, 0.4}, {0.85, 0.2, 0.25}, {0.5, 0.75, 1.0}, {0.75, 0.6, 0.2}, {0.6, 0.45, 0.75}, {0.4, 0.4, 0.4}};
    return PLAYER_COLORS[(index % 16 + 16) % 16];
}

bool NetConfig::hidden_figure_file(std::string_view file_name)
{
    std::string name = base_name(file_name);
    return name.ends_with("_lowres") || name == "soldat" || name == "abfalleimer";
}

std::vector<std::string> NetConfig::custom_figures()
{
    std::vector<std::string> figures;
    for (const std::string& file : content_files(CHARACTER_DIR)) {
        std::string ending = lower_case(file.substr(std::min(file.rfind('.'), file.size())));
        bool is_figure = ending == ".glb" || ending == ".gltf" || ending == ".obj";
        if (is_figure && !hidden_figure_file(file))
            figures.push_back(std::string(CHARACTER_DIR) + "/" + file);
    }
    return figures;
}
