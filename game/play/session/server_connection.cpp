#include "game/play/session/server_connection.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/load_timer.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/play/player/player_character.h"
#include "game/play/session/leaving.h"
#include "game/play/session/map_travel.h"
#include "net/name_lookup.h"
#include "net/network.h"
#include "net/spawn_root.h"
#include "net/udp_socket.h"
#include "net/udp_transport.h"
#include "scene/tree.h"
#include "system/command_line.h"

constexpr double IPV6_WAIT = 5;

static bool is_ipv6(const std::string& ip) { return ip.find(':') != std::string::npos; }

void ServerConnection::ready() { network().server_lost.connect(*this, &ServerConnection::_server_lost); }

void ServerConnection::frame(double seconds) { LoadTimer::frame(*this, seconds); }

// What the player or his server's operator can do something about.
static std::string failure_text(const std::string& realm, const std::string& reason)
{
    static constexpr const char *FOREIGN
        = "Das Zertifikat von %s gehört zu einem anderen Server. Die Verbindung wurde vorsichtshalber abgebrochen.",
        *UNKNOWN = "Dein Gerät kennt das Zertifikat von %s nicht. Die Verbindung wurde vorsichtshalber abgebrochen.";
    static constexpr struct {
        std::string_view reason;
        const char* text;
    } REASONS[] = {
        {"certificate has expired", "Das Zertifikat von %s ist abgelaufen. Bitte sag dem Betreiber Bescheid."},
        {"certificate is not yet valid", "Das Zertifikat von %s gilt noch nicht. Stimmt das Datum auf deinem Gerät?"},
        {"hostname mismatch", FOREIGN},
        {"IP address mismatch", FOREIGN},
        {"self-signed certificate", UNKNOWN},
        {"unable to get local issuer certificate", UNKNOWN},
        {"full", "Server %s ist gerade voll. Versuch es bitte in ein paar Minuten noch einmal."},
        {"household full", "Auf dem Server %s sind schon so viele aus deinem Netz, wie er zulässt."},
    };
    for (const auto& row : REASONS)
        if (row.reason == reason)
            return fill(row.text, {realm});
    return format("Server %s antwortet nicht.", realm);
}

std::vector<std::string> ServerConnection::choose_targets(
    const std::vector<std::string>& addresses, const std::string& test_ipv6, bool ipv6_failed)
{
    std::string v6 = test_ipv6, v4;
    for (const std::string& ip : addresses) {
        std::string& place = is_ipv6(ip) ? v6 : v4;
        if (place.empty())
            place = ip;
    }
    std::vector<std::string> targets;
    if (!v6.empty() && (v4.empty() || !ipv6_failed))
        targets.push_back(v6);
    if (!v4.empty())
        targets.push_back(v4);
    return targets;
}

Task<bool> ServerConnection::connect(LoginSettings login)
{
    std::vector<std::string> addresses = co_await find_addresses(*this, login.address);
    bool& ipv6_failed = journey(*this).ipv6_failed;
    std::vector<std::string> targets = addresses == std::vector<std::string>{login.address}
        ? addresses
        : choose_targets(addresses, login.test_ipv6, ipv6_failed);
    if (targets.empty()) {
        fail(*this, format("Adresse %s nicht gefunden (keine Internetverbindung?).", login.server_name()));
        co_return false;
    }
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const std::string family = is_ipv6(targets[i]) ? "IPv6" : "IPv4";
        bool may_fall_back = i + 1 < targets.size();
        std::string problem;
        if (_open(login, targets[i])) {
            print("Verbinde mit %s ueber %s (%s) ...", login.address, family, targets[i]);
            LoadTimer::mark(*this, "Verbindung zum Server wird aufgebaut");
            status(format("Verbinde mit %s über %s ...", login.server_name(), family));
            double deadline = may_fall_back ? tree().seconds() + IPV6_WAIT : 1e18;
            while (!_has_failed && network().own_id() == 0 && tree().seconds() < deadline)
                co_await after_frames(1);
            if (network().own_id() != 0 && !_has_failed) {
                _is_waiting = false;
                print("Verbunden mit %s ueber %s (%s).", login.address, family, targets[i]);
                LoadTimer::mark(*this, "Verbunden (Handschlag mit dem Server fertig)");
                co_return true;
            }
            problem = _has_failed ? "Verbindung fehlgeschlagen"
                                  : format("keine Antwort nach %d s", static_cast<int>(IPV6_WAIT));
        } else if (!may_fall_back) {
            fail(*this, format("Verbindung zu %s nicht moeglich.", login.server_name()));
            co_return false;
        } else {
            problem = "kein Verbindungsaufbau";
        }
        if (may_fall_back) {
            ipv6_failed = true;
            print("IPv6 nicht erreichbar (%s), versuche IPv4 ...", problem);
            status("IPv6 nicht erreichbar, versuche IPv4 ...");
            network().stop();
        }
    }
    fail(*this, failure_text(login.server_name(), _failure));
    co_return false;
}

bool ServerConnection::_open(const LoginSettings& login, const std::string& ip)
{
    auto udp = make<UdpTransport>();
    udp->set_quality(LineQuality::parse(tree().keep<CommandLine>().text("bad-line")));
    UdpTransport::Problem problem = login.dtls
        ? udp->connect(ip, login.port, ServerCheck{login.address, !login.dtls_unsafe, ""})
        : udp->connect(ip, login.port);
    if (problem != UdpTransport::NONE)
        return false;
    _is_waiting = true;
    _has_failed = false;
    _failure.clear();
    network().start(std::move(udp));
    return true;
}

void ServerConnection::_server_lost(std::string reason)
{
    if (_is_waiting) {
        _has_failed = true;
        _failure = reason;
        return;
    }
    std::string& message = session(*this).last_message;
    if (!message.empty())
        return; // a refusal has told more, and leads to the menu already
    // Whoever sees his characters has been let in, so his version is no reason.
    const bool was_inside
        = session(*this).has_accounts() || world_of(*this).players.child(std::to_string(network().own_id()));
    message = was_inside
        ? "Verbindung zum Server verloren."
        : format("Der Server hat die Verbindung beendet, bevor du im Spiel warst.\nMeist passt deine Spielversion "
                 "(%s) nicht zum Server.\nBitte das Spiel aktualisieren oder später nochmal versuchen.",
            NetConfig::game_version());
    return_to_menu(*this);
}
