#pragma once

#include <map>
#include <set>
#include <string>

// Series of ten shots at ring targets, by the names of those who shoot: the best of them, and who has cheated. It lasts
// as long as the server.
class RangeScores {
public:
    static constexpr int SERIES = 10, LINES = 5;
    static constexpr double CENTRE_HEIGHT = 1.1, RING_WIDTH = 0.06;

    static int ring_at(double from_centre); // metres; 10 in the middle, 1 at the rim, 0 beside

    struct Target {
        int distance = 10; // metres
        int bonus = 0;     // points for being so far away
    };
    struct Shot {
        int ring = 0, bonus = 0, penalty = 0;
        int number = 0, points = 0;  // in its series, as the shooter is told
        bool is_first_cheat = false; // of this series
        bool is_last = false;        // what follows holds only then
        bool is_dishonest = false;   // this time or before
        bool has_cheated = false;    // this time
        int result = 0;
        int distance = 0; // of all its targets; 0: they differed
        bool is_best = false;
    };
    Shot shoot(const std::string& name, int ring, Target target, bool is_before_line);

    int rank(const std::string& name) const; // by the best series, from 1; 0: none yet
    bool is_dishonest(const std::string& name) const { return _dishonest.count(name); }
    void dishonour(const std::string& name) { _dishonest.insert(name); }
    void forgive(const std::string& name);

    std::string board() const;
    std::string dishonest() const; // names, each in a line

private:
    struct Series {
        int shots = 0, honest_points = 0, shown_points = 0, distance = 0;
        bool has_cheated = false;
    };
    std::map<std::string, Series> _series;
    std::map<std::string, int> _best;
    std::set<std::string> _dishonest;
};
