#include "game/core/start_settings.h"

#include "game/core/net_config.h"
#include "game/core/teams.h"
#include "system/command_line.h"

#include <algorithm>

namespace {

int read_port(const CommandLine& line) { return line.has("port") ? line.whole("port") : NetConfig::DEFAULT_PORT; }

DeathMode read_death_mode(const std::string& word)
{
    return word == "respawn" ? DeathMode::RESPAWN : word == "revive" ? DeathMode::REVIVE : DeathMode::BOTH;
}

} // namespace

StartSettings::StartSettings(const CommandLine& line)
    : port(read_port(line))
    , round_minutes(line.has("round-minutes") ? line.number("round-minutes") : 20)
    , drop_items(line.text("drop-items") == "on")
{
    rules.friendly_fire = line.has("friendly-fire") ? line.text("friendly-fire") == "on" : line.has("battleground");
    if (line.has("ff-penalty"))
        rules.friendly_fire_penalty = std::max(line.whole("ff-penalty"), 0);
    rules.death_mode = read_death_mode(line.text("death-mode"));
}

LoginSettings LoginSettings::read(const CommandLine& line)
{
    LoginSettings login;
    login.address = login.label = line.text("join");
    login.port = read_port(line);
    login.dtls = line.has("dtls");
    login.dtls_unsafe = line.has("dtls-unsafe");
    login.test_ipv6 = line.text("test-ipv6");
    login.user = line.text("user");
    login.password = line.text("password");
    login.email = line.text("email");
    login.register_account = line.has("register");
    login.remember = line.has("remember");
    login.accept_legal = line.has("accept-legal");
    login.auto_char = line.text("char");
    login.team = Teams::from_arg(line.text("team"));
    login.uniform = std::clamp(line.whole("uniform"), 0, 2);
    return login;
}
