#pragma once

#include "system/process.h"

#include <string>
#include <vector>

// A real server or client without display, with a folder of its own for all it stores.
class RealProgram {
public:
    explicit RealProgram(std::vector<std::string> game_switches);
    ~RealProgram(); // asks it to end

    // However busy the machine is.
    bool wait_for(const std::string& text, double seconds = 60); // on its console
    std::string output() const;
    int wait_for_end(double seconds = 60); // the exit code; -1: it still runs
    Process process;

private:
    std::string _folder;
};

int free_port();
