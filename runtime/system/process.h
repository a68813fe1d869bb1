#pragma once

#include <string>
#include <vector>

// Another program that this one started. It goes on when this object goes, unless end() was called.
class Process {
public:
    struct Start {
        std::vector<std::string> words;         // the program's path and its arguments
        std::vector<std::string> environment{}; // "NAME=value", beside that of this program
        std::string output{};                   // a file for all it prints; empty: where this program prints
    };

    bool start(const Start& how); // false when there is no such program
    int id() const { return _id; }
    bool is_running();
    int exit_code(); // -1 while it runs, or when a signal ended it

    void ask_to_end();         // in order, as Ctrl-C does
    void kill();               // at once
    bool wait(double seconds); // blocks; false when it still runs then

private:
    int _id = 0;
    int _exit_code = -1;
};

bool process_is_alive(int id); // any process of this machine
void end_process(int id);      // asks it to
int own_process_id();
void open_web_page(const std::string& address); // in the user's browser; only http and https
