#pragma once

#include "base/function.h"
#include "base/value.h"

struct lua_State;

// A script in Lua, for what operators add to a server. Values go in and out as copies: Arrays are lists from 1 on,
// Records are tables. An error in the script becomes a warning, and nothing else stops.
//
//     LuaScript script;
//     script.offer("kick", [&](const Array& arguments) { ...; return Value(); });
//     script.load(path);
//     script.call("on_event", {"join", Array{5, "Anna"}});
class LuaScript {
public:
    LuaScript();
    ~LuaScript();
    LuaScript(const LuaScript&) = delete;
    LuaScript& operator=(const LuaScript&) = delete;

    void offer(const std::string& name, Function<Value(const Array& arguments)> call);
    void set(const std::string& name, const Value& value);
    bool load(const std::string& path);
    bool has(const std::string& function) const;
    Value call(const std::string& function, const Array& arguments); // nothing after an error

private:
    void _complain();

    lua_State* _lua;
    struct Offer {
        Function<Value(const Array&)> call;
    };
    std::vector<Offer*> _offers;
};
