#include "game/play/session/server_hooks.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "base/value.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/game_world.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/foe.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/weather_hooks.h"
#include "scene/tree.h"
#include "script/lua_script.h"
#include "system/command_line.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr std::string_view GHOST_EVENTS[] = {"hit", "down", "enemy", "enemy_hit"}; // told of bots too

bool concerns_a_ghost(const Array& arguments)
{
    for (const Value& argument : arguments)
        if (argument.record().flag("bot"))
            return true;
    return false;
}

Record switches_of(const CommandLine& args)
{
    Record switches;
    for (std::string_view word : args.game) {
        word.remove_prefix(word.starts_with("--") ? 2 : 0);
        std::size_t equals = std::min(word.find('='), word.size());
        switches.set(word.substr(0, equals), word.substr(std::min(equals + 1, word.size())));
    }
    return switches;
}

} // namespace

ServerHooks::ServerHooks() : Node("ServerHooks") {}
ServerHooks::~ServerHooks() = default;

void ServerHooks::ready()
{
    tree().keep<PlayerEvents>().happened.connect(*this, [this](const PlayerEvent& event) { _player_event(event); });
    RealmSession::of(*this).login_event.connect(
        *this, [this](int peer, std::string account, std::string address, std::string outcome) {
            notify("login", {peer, account, address, outcome});
        });
}

void ServerHooks::load_extension(const std::string& path, const CommandLine& args)
{
    if (_script || !file_exists(path))
        return;
    Owned<LuaScript> script = make<LuaScript>();
    script->set("args", switches_of(args));
    script->offer("print", [](const Array& arguments) {
        std::string line;
        for (const Value& argument : arguments)
            line += (line.empty() ? "" : " ") + argument.text();
        print("%s", line);
        return Value();
    });
    script->offer("players", [this](const Array&) {
        Array players;
        for (const PlayerCharacter& player : all(ALL_PLAYERS))
            players.append(describe(&player));
        return Value(players);
    });
    script->offer("say", [this](const Array& arguments) { // to one player, else to all
        ChatManager& chat = *world_of(*this).part<ChatManager>();
        const std::string text = ChatManager::cleaned(arguments[0].text());
        if (arguments.size() > 1)
            chat.server_tell(arguments[1].whole(), ChatKind::NOTICE, "", -1, text);
        else
            chat.server_announce(ChatKind::NOTICE, -1, text);
        return Value();
    });
    script->offer("kick", [this](const Array& arguments) {
        world_of(*this).part<Admission>()->kick_peer(arguments[0].whole(), arguments[1].text());
        return Value();
    });
    const std::string folder = args.text("data-dir", user_path("server_data"));
    make_folder(folder); // for the files that scripts keep
    script->set("data_folder", folder);
    offer_weather(*script, *this);
    if (!script->load(path))
        return;
    _script = std::move(script);
    if (_script->has("on_time"))
        call_every(2, [this] { _script->call("on_time", {unix_time()}); });
    print("Server-Erweiterung geladen: %s", path);
}

Value ServerHooks::describe(const PlayerCharacter* player)
{
    if (!player)
        return {};
    return Record{{"id", player->peer_id}, {"name", player->player_name}, {"team", player->team},
        {"alive", player->is_alive()}, {"health", player->state.health}, {"position", player->position},
        {"bot", player->ghost}};
}

Value ServerHooks::describe(const Foe& foe) { return Record{{"name", foe.title()}, {"position", foe.position}}; }

void ServerHooks::notify(const std::string& event, const Array& arguments)
{
    if (!_script)
        return;
    if (is_one_of(event, GHOST_EVENTS) || !concerns_a_ghost(arguments))
        _script->call("on_event", {event, arguments});
}

void ServerHooks::tell(const Node& node, const std::string& event, const Array& arguments)
{
    if (ServerHooks* hooks = node.is_server() ? world_of(node).part<ServerHooks>() : nullptr)
        hooks->notify(event, arguments);
}

void ServerHooks::_player_event(const PlayerEvent& event)
{
    if (!_script)
        return;
    std::string name = event.name;
    Value player = describe(&event.player), other = describe(event.other);
    if (name == "hit")
        notify(name, {player, other, event.number != 0});
    else if (name == "down" && event.foe)
        notify(name, {player, describe(*event.foe)});
    else if (name == "down" || name == "revive")
        notify(name, {player, other});
    else if (name == "enemy")
        notify(name, {player, event.text});
    else if (name == "cheat")
        notify(name, {player, event.text, event.number});
    else if (name == "level")
        notify(name, {player, static_cast<int>(event.number)});
    else if (name == "shot" || name == "respawn")
        notify(name, {player});
    else if (name == "grenade" || name == "smoke" || name == "socks" || name == "mine" || name == "glowstick")
        notify(name, {player, event.place});
    else if (name == "firework") // true: his faction has had one in this hour
        notify(name, {player, event.place, event.number != 0});
}

std::string ServerHooks::check_join(int peer, const Record& info, const std::string& address)
{
    return _script ? _script->call("check_join", {peer, info, address}).text() : "";
}
