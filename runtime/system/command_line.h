#pragma once

#include <string>
#include <string_view>
#include <vector>

// The words the program was started with: tree().keep<CommandLine>().
//
//     wendelmoor --scene town -- --server --port=7777
//
// What stands before the lone "--" is for the runtime, what follows is the game's.
class CommandLine {
public:
    void read(int count, char** words);

    bool has(std::string_view key) const; // "--server", "--server=..." or the same without "--"
    std::string text(std::string_view key, std::string_view otherwise = "") const;
    std::vector<std::string> texts(std::string_view key) const; // of one that may stand there several times
    int whole(std::string_view key, int otherwise = 0) const;
    double number(std::string_view key, double otherwise = 0) const;
    std::vector<std::string> unread() const; // the game's "--" words that nobody has asked for yet: typing mistakes

    std::string program;                    // the path it was started by
    std::vector<std::string> game;          // as written behind the "--", and what is said of the device
    bool headless = false;                  // --headless
    bool asks_help = false;                 // --help or -h, on either side of the "--"
    bool asks_version = false;              // --version, likewise
    std::string scene;                      // --scene NAME
    std::string main_pack;                  // --main-pack FILE: content that stands in for the packaged one
    mutable std::vector<std::string> known; // those that somebody has asked for

private:
    const std::string* _find(std::string_view key) const;
};
