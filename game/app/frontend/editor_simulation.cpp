#include "game/app/frontend/editor_simulation.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/developer_mode.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/play/realm/account_rules.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/crypto.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace {

constexpr double TIMEOUT_SECONDS = 150, POLL_SECONDS = 0.5;
constexpr const char* READY_TEXT = "Server laeuft auf Port";

const RealmEntry& realm() { return *std::ranges::find(NetConfig::realms(), true, &RealmEntry::simulation); }

struct MapServer {
    std::string map;
    int port = MapProfile::port(map, realm());
    // In the names of its files, without "Operation_".
    std::string mark = map == MapProfile::HOME ? "" : "-" + lower_case(map.substr(map.rfind('_') + 1));

    std::string log() const { return "server" + mark + "-konsole.log"; }
};

const std::vector<MapServer>& map_servers()
{
    static const std::vector<MapServer> SERVERS = [] {
        std::vector<MapServer> servers;
        for (const std::string& map : MapProfile::names())
            if (MapProfile::port(map, realm()) > 0)
                servers.push_back({map});
        return servers;
    }();
    return SERVERS;
}

// The number may belong to any other program by now.
bool is_our_server(int process)
{
    std::string line = process_is_alive(process) ? read_file(format("/proc/%d/cmdline", process)) : "";
    std::ranges::replace(line, '\0', ' ');
    return line.find("--realm ") != line.npos && std::ranges::any_of(map_servers(), [&line](const MapServer& server) {
        return line.find(format("--port=%d ", server.port)) != line.npos;
    });
}

// Made once for each machine, so that nobody else can be game master on it.
std::string password(const std::string& folder)
{
    const std::string file = folder + "/kennwort.txt";
    if (!file_exists(file))
        write_file(file, random_hex(16), Readers::ONLY_OWNER);
    return read_file(file);
}

} // namespace

EditorSimulation& EditorSimulation::of(const Node& node) { return node.tree().keep_node<EditorSimulation>(); }

EditorSimulation::EditorSimulation() : Node("SimulationGuard"), _folder(simulation_folder()) {}

std::string EditorSimulation::log_path() const { return _folder + "/" + map_servers()[0].log(); }

bool EditorSimulation::is_running()
{
    return !_servers.empty() && std::ranges::all_of(_servers, [](Process& server) { return server.is_running(); });
}

std::string EditorSimulation::start()
{
    if (!developer_mode(*this))
        return "Die Simulation gibt es nur, wenn das Spiel mit --developer gestartet wird.";
    if (is_running())
        return "";
    _end_leftovers(); // of an earlier start, too
    _servers.clear();
    std::string numbers;
    for (const MapServer& server : map_servers()) {
        const std::string logs = _folder + "/logs" + server.mark;
        make_folder(logs);
        std::vector<std::string> words{program_path(), "--headless", "--", "--server", "--realm", "--test-user",
            "--developer", "--data-dir=" + _folder + "/data", "--log-dir=" + logs, format("--port=%d", server.port),
            format("--parent-pid=%d", own_process_id())};
        if (server.map != MapProfile::HOME)
            words.push_back("--map=" + server.map);
        if (server.map == MapProfile::ZEDIVAVEZID)
            words.insert(words.end(), {"--round-minutes=25", "--daylight-time=19:00"});
        if (const std::string content = tree().keep<CommandLine>().text("content-dir"); !content.empty())
            words.push_back("--content-dir=" + absolute_path(content));
        const std::string secret = "WENDELMOOR_TEST_PASSWORD=" + password(_folder);
        if (!_servers.emplace_back().start({words, {secret}, _folder + "/" + server.log()})) {
            stop();
            return "Die lokalen Server konnten nicht gestartet werden.";
        }
        numbers += format("%d\n", _servers.back().id());
    }
    write_file(_folder + "/server.pid", numbers);
    return "";
}

void EditorSimulation::_end_leftovers() const
{
    bool has_ended_any = false;
    for (const std::string& number : split(read_file(_folder + "/server.pid"), '\n'))
        if (const int process = std::atoi(number.c_str()); is_our_server(process)) {
            end_process(process);
            has_ended_any = true;
        }
    if (has_ended_any)
        std::this_thread::sleep_for(std::chrono::milliseconds(800)); // until their ports are free
}

Task<bool> EditorSimulation::wait_ready()
{
    for (double passed = 0; passed < TIMEOUT_SECONDS; passed += POLL_SECONDS) {
        if (std::ranges::all_of(map_servers(), [this](const MapServer& server) {
                return read_file(_folder + "/" + server.log()).find(READY_TEXT) != std::string::npos;
            }))
            co_return true;
        if (!is_running())
            co_return false;
        co_await after(POLL_SECONDS);
    }
    co_return false;
}

void EditorSimulation::stop()
{
    if (_servers.empty())
        return;
    for (Process& server : _servers)
        server.ask_to_end();
    _servers.clear();
    delete_file(_folder + "/server.pid");
}

LoginSettings EditorSimulation::login_settings(bool plays_at_once) const
{
    LoginSettings login;
    login.address = realm().address;
    login.port = realm().port;
    login.label = realm().name;
    login.user = AccountRules::TEST_USER;
    login.password = password(_folder);
    if (plays_at_once)
        login.auto_char = PLAY_CHAR;
    return login;
}
