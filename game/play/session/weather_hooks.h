#pragma once

class LuaScript;
class Node;

// What an operator's script can do with the weather: see it, set it, ask a plan, and ask how it really is outside.
// `owner` stands in the world and lives as long as the script.
void offer_weather(LuaScript& script, Node& owner);
