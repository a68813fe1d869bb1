#pragma once

#include "files/ini.h"

#include <vector>

class CommandLine;

// Content that belongs to a map: what is packaged in "maps/<map>", and over it the server operator's own folder
// (switch "content-dir", else "maps" beside the program).

inline constexpr const char* HOME_MAP = "Wendelmoor";

struct MapFile {
    std::string id; // the file's name without ".cfg"
    std::string path;
};

// The settings files in a folder, in ascending order of their ids. The operator's file replaces the packaged one.
std::vector<MapFile> map_files(const CommandLine& line, std::string_view folder, std::string_view map = HOME_MAP);

// All files of that name that exist, the packaged one first: for settings that the operator changes key by key.
std::vector<std::string> map_file_layers(
    const CommandLine& line, std::string_view name, std::string_view map = HOME_MAP);

// Of a section that people write: what isn't among the known words has no effect, and was probably mistyped.
std::vector<std::string> unknown_keys(const Record& section, std::string_view known);

std::string server_content_folder(const CommandLine& line); // of all maps; may be missing
