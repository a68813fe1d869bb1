#pragma once

#include "base/value.h"

#include <map>
#include <string>

// What people without a character have done in quests: a file in the data folder, that several servers may share. It
// holds a section for each of them. Here are only those who play on this server.
class QuestStore {
public:
    static constexpr const char* FILE_NAME = "quest_progress.cfg";
    static constexpr double SAVE_DELAY = 5; // seconds from the first change to the next writing

    void open(const std::string& folder); // without one nothing is kept
    const std::string& path() const { return _path; }

    // Change it in place and say so. Two programs of the same installation share one.
    Record take(const std::string& key);
    void changed(const std::string& key);
    void leave(const std::string& key); // nobody plays with it any more; its last changes are written

    void update(double seconds);
    bool save();

private:
    struct Entry {
        Record progress;
        bool is_here = true, has_changed = false;
    };
    Record _read() const;
    bool _has_changes() const;

    std::string _path;
    std::map<std::string, Entry> _entries;
    double _save_left = 0;
};
