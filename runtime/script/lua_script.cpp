#include "script/lua_script.h"

#include "base/text.h"
#include "files/file.h"
#include "math/vector3.h"

#include <lua.hpp>

namespace {

constexpr int DEEPEST = 12;          // of tables in tables
constexpr int MOST_STEPS = 20000000; // of one call: a loop without an end must not stop the server

constexpr int ROOM = 4; // on its stack for each table in a table; by itself it has some for ten

void push(lua_State* lua, const Value& value)
{
    lua_checkstack(lua, ROOM);
    switch (value.type()) {
    case Value::NOTHING: lua_pushnil(lua); break;
    case Value::FLAG: lua_pushboolean(lua, value.flag()); break;
    case Value::WHOLE: lua_pushinteger(lua, value.long_whole()); break;
    case Value::REAL: lua_pushnumber(lua, value.number()); break;
    case Value::VECTOR: {
        Vector3 point = value.vector();
        lua_createtable(lua, 0, 3);
        for (auto [name, part] : {std::pair{"x", point.x}, {"y", point.y}, {"z", point.z}}) {
            lua_pushnumber(lua, static_cast<double>(part));
            lua_setfield(lua, -2, name);
        }
        break;
    }
    case Value::ARRAY: {
        lua_newtable(lua);
        lua_Integer index = 0;
        for (const Value& entry : value.array()) {
            push(lua, entry);
            lua_rawseti(lua, -2, ++index);
        }
        break;
    }
    case Value::RECORD:
        lua_newtable(lua);
        for (auto [key, entry] : value.record()) {
            push(lua, entry);
            lua_setfield(lua, -2, key.c_str());
        }
        break;
    default: {
        std::string text = value.text();
        lua_pushlstring(lua, text.data(), text.size());
    }
    }
}

Value read(lua_State* lua, int place, int depth = 0)
{
    lua_checkstack(lua, ROOM);
    place = lua_absindex(lua, place);
    switch (lua_type(lua, place)) {
    case LUA_TBOOLEAN: return static_cast<bool>(lua_toboolean(lua, place));
    case LUA_TNUMBER:
        if (lua_isinteger(lua, place))
            return static_cast<std::int64_t>(lua_tointeger(lua, place));
        return lua_tonumber(lua, place);
    case LUA_TSTRING: {
        std::size_t size = 0;
        const char* text = lua_tolstring(lua, place, &size);
        return std::string_view(text, size);
    }
    case LUA_TTABLE: {
        if (depth >= DEEPEST)
            return {};
        if (lua_rawlen(lua, place) > 0) {
            Array list;
            for (lua_Unsigned i = 1; i <= lua_rawlen(lua, place); ++i) {
                lua_rawgeti(lua, place, static_cast<lua_Integer>(i));
                list.append(read(lua, -1, depth + 1));
                lua_pop(lua, 1);
            }
            return list;
        }
        Record record;
        for (lua_pushnil(lua); lua_next(lua, place); lua_pop(lua, 1))
            if (lua_type(lua, -2) == LUA_TSTRING)
                record.set(lua_tostring(lua, -2), read(lua, -1, depth + 1));
        return record;
    }
    default: return {};
    }
}

void stop(lua_State* lua, lua_Debug*) { luaL_error(lua, "rechnet zu lange"); }

} // namespace

LuaScript::LuaScript() : _lua(luaL_newstate()) { luaL_openlibs(_lua); }

LuaScript::~LuaScript()
{
    lua_close(_lua);
    for (Offer* offer : _offers)
        delete offer;
}

void LuaScript::offer(const std::string& name, Function<Value(const Array&)> call)
{
    _offers.push_back(new Offer{std::move(call)});
    lua_pushlightuserdata(_lua, _offers.back());
    lua_pushcclosure(
        _lua,
        [](lua_State* lua) {
            Array arguments;
            for (int i = 1; i <= lua_gettop(lua); ++i)
                arguments.append(read(lua, i));
            push(lua, static_cast<Offer*>(lua_touserdata(lua, lua_upvalueindex(1)))->call(arguments));
            return 1;
        },
        1);
    lua_setglobal(_lua, name.c_str());
}

void LuaScript::set(const std::string& name, const Value& value)
{
    push(_lua, value);
    lua_setglobal(_lua, name.c_str());
}

void LuaScript::_complain()
{
    const char* problem = lua_tostring(_lua, -1);
    warn("Skript: %s", problem ? problem : "unbekannter Fehler");
    lua_pop(_lua, 1);
}

bool LuaScript::load(const std::string& path)
{
    lua_sethook(_lua, stop, LUA_MASKCOUNT, MOST_STEPS);
    lua_getglobal(_lua, "package"); // "require" finds what lies beside the script
    lua_pushstring(_lua, (folder_of(path) + "/?.lua").c_str());
    lua_setfield(_lua, -2, "path");
    lua_pop(_lua, 1);
    bool is_fine = luaL_loadfile(_lua, path.c_str()) == LUA_OK && lua_pcall(_lua, 0, 0, 0) == LUA_OK;
    if (!is_fine)
        _complain();
    return is_fine;
}

bool LuaScript::has(const std::string& function) const
{
    bool is_function = lua_getglobal(_lua, function.c_str()) == LUA_TFUNCTION;
    lua_pop(_lua, 1);
    return is_function;
}

Value LuaScript::call(const std::string& function, const Array& arguments)
{
    if (!has(function))
        return {};
    lua_getglobal(_lua, function.c_str());
    for (const Value& argument : arguments)
        push(_lua, argument);
    lua_sethook(_lua, stop, LUA_MASKCOUNT, MOST_STEPS);
    if (lua_pcall(_lua, arguments.size(), 1, 0) != LUA_OK) {
        _complain();
        return {};
    }
    Value result = read(_lua, -1);
    lua_pop(_lua, 1);
    return result;
}
