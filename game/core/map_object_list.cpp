#include "game/core/map_object_list.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/json.h"
#include "game/core/map_profile.h"
#include "scene/tree.h"

#include <map>

static constexpr std::string_view SERVER_TYPES[] = {"area", "ctf", "glitter", "light_chains", "silvester"};

bool MapObjectList::is_server_type(std::string_view type)
{
    for (std::string_view name : SERVER_TYPES)
        if (name == type)
            return true;
    return false;
}

static bool is_placed(const Record& object) { return object.has("type") && object.has("x") && object.has("z"); }

std::vector<Record> MapObjectList::load_program_objects(std::string_view path)
{
    // Frozen, so all worlds of this process may share it: tests have many of them, and who comes home from another map
    // finds the town's, which take 0.1 s to read.
    static std::map<std::string, std::vector<Record>, std::less<>> known;
    auto found = known.find(path);
    if (found == known.end())
        found = known.emplace(path, _read_program_objects(path)).first;
    return found->second;
}

std::vector<Record> MapObjectList::_read_program_objects(std::string_view path)
{
    std::vector<Record> objects;
    if (!has_content(path)) {
        warn("Kartenobjekte: %s fehlt.", path);
        return objects;
    }
    Record file = parse_json(read_content(path)).record();
    if (!file["objects"].is(Value::ARRAY)) {
        warn("Kartenobjekte: %s ist kein gueltiges JSON.", path);
        return objects;
    }
    std::map<std::string, Value> models; // thousands name the same one
    for (Record& object : file.array("objects").records())
        if (is_placed(object)) {
            if (object.has("model"))
                object.set("model", models.try_emplace(object.text("model"), object["model"]).first->second);
            object.freeze();
            objects.push_back(std::move(object));
        }
    return objects;
}

const std::vector<Record>& MapObjectList::program_objects(const std::string& path)
{
    if (_path != path) { // also a missing file is looked for only once
        _path = path;
        _program = load_program_objects(path);
        _merged_at = -1;
    }
    return _program;
}

const std::vector<Record>& MapObjectList::shared_objects(const std::string& path)
{
    program_objects(path);
    if (!_is_active)
        return _program;
    if (_merged_at != _revision) {
        _merged_at = _revision;
        _merged.clear();
        for (const Record& object : _program)
            if (!is_server_type(object.text("type")))
                _merged.push_back(object);
        _merged.insert(_merged.end(), _server.begin(), _server.end());
    }
    return _merged;
}

bool MapObjectList::load_server_file(const std::string& folder, std::string_view map_name)
{
    std::string path = folder + '/' + std::string(map_name) + "/map_objects.json", text;
    if (folder.empty() || !read_file(path, text))
        return false;
    Record file = parse_json(text).record();
    if (!file["objects"].is(Value::ARRAY)) {
        warn("Kartenobjekte: %s ist kein gueltiges JSON, Bereiche bleiben wie im Programm.", path);
        return false;
    }
    const std::vector<Record> objects = file.array("objects").records();
    set_server_objects(objects);
    if (const std::size_t lost = objects.size() - _server.size())
        warn("Kartenobjekte: %s: %d ohne Wirkung, hier gelten nur %s mit x und z.", path, lost,
            joined({std::begin(SERVER_TYPES), std::end(SERVER_TYPES)}, ", "));
    return true;
}

void MapObjectList::set_server_objects(std::vector<Record> objects)
{
    // A client gets them from a server it doesn't know: only the five kinds, and only with a place.
    std::erase_if(
        objects, [](const Record& object) { return !is_placed(object) || !is_server_type(object.text("type")); });
    _server = std::move(objects);
    _is_active = true;
    ++_revision;
    changed();
}

void MapObjectList::follow(Node& follower, Function<void()> look)
{
    look();
    changed.connect(follower, std::move(look));
}

void MapObjectList::clear_server_objects()
{
    if (!_is_active)
        return;
    _server.clear();
    _is_active = false;
    ++_revision;
}

MapObjectList& map_object_list(const Node& node) { return node.tree().keep<MapObjectList>(); }

const std::vector<Record>& map_objects(const Node& node)
{
    return map_object_list(node).shared_objects(map_profile(node).data_path());
}
