#pragma once

#include "game/core/start_settings.h"
#include "scene/node.h"
#include "scene/task.h"
#include "system/process.h"

#include <vector>

// A realm on the developer's own machine, for trying things out with --developer: a server for each map, all on the
// folder "_lokal-sim" beside the content, and a test account with all rights. Its servers end with the game.
class EditorSimulation : public Node {
public:
    static EditorSimulation& of(const Node& node); // one for the program; it outlives scenes
    EditorSimulation();
    ~EditorSimulation() override { stop(); }

    static constexpr const char* PLAY_CHAR = "Test";

    std::string start(); // what went wrong, or nothing; servers that run already stay
    Task<bool> wait_ready();
    bool is_running();
    void stop();

    std::string log_path() const; // what the home map's server says
    LoginSettings login_settings(bool plays_at_once = false) const;

private:
    void _end_leftovers() const;

    std::string _folder;
    std::vector<Process> _servers;
};
