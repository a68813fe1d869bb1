#pragma once

#include "files/file_lock.h"

#include <string>
#include <vector>

// Which server plays with which account. All servers of a realm write it down in one file; only the holder of an
// account may save its character. A server that ended, however it ended, holds nothing any more.
// The caller holds the realm's lock, except for wanted().
class AccountLeases {
public:
    explicit AccountLeases(const std::string& realm_folder);
    ~AccountLeases();

    // False: another server plays with it, and has been asked to give it back. The reason is for its player.
    bool take(const std::string& account, const std::string& reason);
    bool has(const std::string& account) const;
    void give_back(const std::string& account);

    struct Wanted {
        std::string account, reason;
    };
    std::vector<Wanted> wanted() const; // accounts held here that another server asks for

    // The main loop says that it still turns: whoever hangs for long loses what it holds.
    void show_life() const;

private:
    bool _is_alive(const std::string& server) const;

    std::string _file, _servers, _own_id;
    FileLock _life;
};
