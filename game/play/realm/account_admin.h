#pragma once

#include "base/calendar.h"
#include "scene/signal.h"
#include "scene/task.h"

#include "base/value.h"

#include <vector>

class RealmSession;

// Administration while the server runs. Tools append lines to "accounts.cmd" in the log folder,
// "17<tab>kick<tab>Anna#4711", and read the answers in "accounts.res". The web panel's commands go the same way.
class AccountAdmin : public Node {
public:
    explicit AccountAdmin(RealmSession& realm) : Node("AccountAdmin"), _realm(realm) {}
    void setup(const std::string& log_folder);

    void add_web(std::int64_t id, const std::vector<std::string>& fields);

    struct WebResult {
        std::int64_t id;
        bool is_done;
        std::string message;
    };
    std::vector<WebResult> web_results; // until the panel has them
    std::vector<std::int64_t> open_web_commands() const;
    Signal<> web_command_done;

private:
    struct Command {
        std::string id;
        std::vector<std::string> fields;
        bool is_from_web = false;
        double since = unix_time();
    };

    void frame(double seconds) override;
    void _read_commands();
    void _write_lists();
    Task<> _run_all();
    void _finish(const Command& command, const std::string& problem);

    RealmSession& _realm;
    std::string _folder;
    std::vector<Command> _waiting;
    bool _is_running = false;
    int _items_written = -1;
};
