#pragma once

class CommandLine;
class GameWorld;

// Opens the port and the session. Other programs wait for its lines on the console. Without a port the program ends.
void start_server(GameWorld& world, const CommandLine& args);
