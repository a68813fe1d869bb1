#pragma once

#include "game/core/start_settings.h"
#include "scene/signal.h"
#include "scene/task.h"

// A client's way to its server: IPv6 first, IPv4 when nothing comes of it. Every failure and every end of the
// connection leads back to the menu, with a message.
class ServerConnection : public Node {
public:
    ServerConnection() : Node("Connection") {}

    Task<bool> connect(LoginSettings login); // false: the player is on the way back already

    Signal<const std::string&> status; // for the menu, while it waits

    // IPv6 before IPv4, one of each at most.
    static std::vector<std::string> choose_targets(
        const std::vector<std::string>& addresses, const std::string& test_ipv6, bool ipv6_failed);

private:
    void ready() override;
    void frame(double seconds) override;
    void _server_lost(std::string reason);
    bool _open(const LoginSettings& login, const std::string& ip);

    bool _is_waiting = false, _has_failed = false;
    std::string _failure; // as the transport calls it
};
