#include "game/core/map_content.h"

#include "base/letters.h"
#include "files/content.h"
#include "files/file.h"
#include "system/command_line.h"

#include <algorithm>
#include <map>

std::string server_content_folder(const CommandLine& line)
{
    std::string named = line.text("content-dir");
    return named.empty() ? folder_of(program_path()) + "/maps" : absolute_path(named);
}

std::vector<MapFile> map_files(const CommandLine& line, std::string_view folder, std::string_view map)
{
    std::string place = std::string(map) + '/' + std::string(folder), packaged = "maps/" + place;
    std::map<std::string, std::string> paths;
    for (const std::string& name : content_files(packaged, ".cfg"))
        paths[base_name(name)] = content_path(packaged + '/' + name);
    std::string own = server_content_folder(line) + '/' + place;
    for (const std::string& name : files_in(own, ".cfg"))
        paths[base_name(name)] = own + '/' + name;

    std::vector<MapFile> files;
    for (auto& [id, path] : paths)
        files.push_back({id, path});
    return files;
}

std::vector<std::string> map_file_layers(const CommandLine& line, std::string_view name, std::string_view map)
{
    std::string place = std::string(map) + '/' + std::string(name);
    std::vector<std::string> paths;
    for (const std::string& path : {content_path("maps/" + place), server_content_folder(line) + '/' + place})
        if (file_exists(path))
            paths.push_back(path);
    return paths;
}

std::vector<std::string> unknown_keys(const Record& section, std::string_view known)
{
    const std::vector<std::string> words = split_list(known, ' ');
    std::vector<std::string> found;
    for (const auto& [key, value] : section)
        if (std::find(words.begin(), words.end(), key) == words.end())
            found.push_back(key);
    return found;
}
