#pragma once

#include <string>
#include <vector>

class CommandLine;

// Experience: what a level costs and what an enemy gives. The built-in table ends with level 60.
class LevelTable {
public:
    LevelTable(); // the built-in one
    void load(const CommandLine& line);

    int top_level() const { return static_cast<int>(_steps.size()); }
    int needed(int level) const; // to rise from that level; 0 at the top

    struct Standing {
        int level = 1, xp = 0, gained = 0;
    };
    Standing after(int level, int xp, int amount) const;

    int kill_value(const std::string& enemy_kind, bool as_helper) const;

private:
    std::vector<int> _steps; // by level, the first belongs to none
    struct Enemy {
        std::string kind;
        int value;
    };
    std::vector<Enemy> _enemies;
    double _helper_share = 0.5;
};
