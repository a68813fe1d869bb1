#pragma once

#include "base/value.h"
#include "scene/signal.h"

// What stands on the current map, as its packaged file tells it. A server's own file may replace five kinds of it for
// everybody who plays there. It outlives scenes: map_object_list(node).
class MapObjectList {
public:
    static bool is_server_type(std::string_view type);
    // Each with "type", "x" and "z"; others are left out.
    static std::vector<Record> load_program_objects(std::string_view path);

    // What is packaged, whatever a server says. For reading only; read once and kept.
    const std::vector<Record>& program_objects(const std::string& path);
    // Everything on the map, in the order of the files. For reading only; read once and kept.
    const std::vector<Record>& shared_objects(const std::string& path);

    // False, and nothing changes, when the operator has no such file or it is damaged.
    bool load_server_file(const std::string& folder, std::string_view map_name);
    void set_server_objects(std::vector<Record> objects); // an empty list, too, replaces the packaged ones
    void clear_server_objects(); // at the end of each session: nobody is told, since the world ends with it
    const std::vector<Record>& server_objects() const { return _server; }
    bool has_server_objects() const { return _is_active; }

    Signal<> changed; // by a server: whoever derives something from the objects does it again
    void follow(Node& follower, Function<void()> look); // looks now and whenever they change
    int server_revision() const { return _revision; }   // grows with every change

private:
    static std::vector<Record> _read_program_objects(std::string_view path);

    std::string _path; // of what _program holds
    std::vector<Record> _program, _server, _merged;
    bool _is_active = false;
    int _revision = 0, _merged_at = -1;
};

MapObjectList& map_object_list(const Node& node);
// The current map's objects.
const std::vector<Record>& map_objects(const Node& node);
