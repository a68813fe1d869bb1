#pragma once

#include "base/value.h"
#include "scene/signal.h"
#include "scene/task.h"

#include <string>

class CommandLine;

// What decides how this installation is kept up to date.
struct UpdateSetup {
    std::vector<std::string> urls; // download bases, tried in this order
    std::string launcher_page;
    std::string builtin_version;   // of the program itself
    std::string current_version;   // with the pack that runs
    std::string platform;          // "linux", "windows", "arm64" or "android"
    bool from_loader = false;      // the launcher has looked already
    bool is_split_install = false; // the launcher keeps it up to date
    bool runs_pack = false;
    double retry_delay = 5;

    static UpdateSetup read(const CommandLine& line);
};

// Asks the download server for newer content before the game loads. A pack is tried only after its length and digest
// were right, and whatever fails, a game that starts is left.
class UpdateCheck : public Node {
public:
    explicit UpdateCheck(UpdateSetup setup) : Node("UpdateCheck"), _setup(std::move(setup)) {}

    Task<> start_update();
    const std::string& builtin_version() const { return _setup.builtin_version; }

    // For who shows it
    Signal<std::string> status;
    Signal<double> progress; // 0 to 1
    using Choices = std::vector<std::string>;
    Signal<const std::string&, const Choices&> asked; // an empty text: no question any more
    void answer(int choice);

    Signal<> game_may_start;
    Signal<std::string> restart_wanted; // with this pack
    Signal<> quit_wanted;

    static std::string update_folder();
    // Content of a pack, ready to stand in for the packaged one; empty when it is damaged.
    static std::string unpacked(const std::string& pack);

private:
    bool _is_mobile() const { return _setup.platform == "android"; }
    bool _use_installed_pack();
    void _mount(const std::string& pack);
    Task<bool> _find_manifest();
    Task<int> _ask(std::string text, Choices choices);
    Task<> _need_new_binary();
    Task<bool> _download(Record pack);
    std::string _missing_room(const Record& pack) const;
    Task<std::string> _try_download(Record pack); // what went wrong, or nothing
    std::string _install(const Record& pack);

    UpdateSetup _setup;
    Record _manifest;
    std::size_t _base = 0; // that answered
    Owned<Answer<int>> _answer;
};
