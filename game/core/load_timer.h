#pragma once

#include <string>
#include <string_view>

class Node;

// Writes the stages of a start, and for a while after connecting also every long frame, into "ladezeit.log" in the
// user's folder. A log that can't be written is left out silently.
class LoadTimer {
public:
    static void mark(const Node& node, std::string_view label);
    static void frame(const Node& node, double seconds);

    // What stays of a log that has grown too long: whole runs from the end.
    static std::string trimmed(const std::string& log);

private:
    void _mark(const Node& node, std::string_view label);
    bool _has_begun = false;
    long long _last = 0; // milliseconds since the program's start
    long long _watch_until = 0;
};
