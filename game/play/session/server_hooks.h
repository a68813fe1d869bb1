#pragma once

#include "scene/node.h"

#include <initializer_list>
#include <string>

class Array;
class CommandLine;
class Foe;
class LuaScript;
class PlayerCharacter;
class Value;
struct PlayerEvent;

// Tells the operator's script, if there is one, what happens on this server, and asks it before each join. The script
// must answer at once.
class ServerHooks : public Node {
public:
    ServerHooks();
    ~ServerHooks() override;

    void load_extension(const std::string& path, const CommandLine& args); // one at most; none is the normal case
    bool is_loaded() const { return static_cast<bool>(_script); }

    // Of players, describe() gives what a script may know.
    void notify(const std::string& event, const Array& arguments);
    static void tell(const Node& node, const std::string& event, const Array& arguments); // those of its world
    static Value describe(const PlayerCharacter* player);
    static Value describe(const Foe& foe);
    // Why this join is refused, or nothing.
    std::string check_join(int peer, const Record& info, const std::string& address);

private:
    void ready() override;
    void _player_event(const PlayerEvent& event);

    Owned<LuaScript> _script;
};
