#pragma once

#include <string>
#include <string_view>
#include <vector>

// Plain files. Paths are UTF-8 and absolute; whoever has a name in the packaged content asks content.h.

// False when there is no such file or it can't be read to its end.
bool read_file(const std::string& path, std::string& data);
std::string read_file(const std::string& path); // empty when it can't be read

// Replaces the file as a whole or not at all: a full disk or a crash leaves the old one. The folder is made if missing.
// `only_owner` keeps other users of the machine from reading it.
enum class Readers { ALL, ONLY_OWNER };
bool write_file(const std::string& path, std::string_view data, Readers readers = Readers::ALL);
bool append_file(const std::string& path, std::string_view data, Readers readers = Readers::ALL); // of a new file

bool file_exists(const std::string& path);
bool folder_exists(const std::string& path);
long long file_size(const std::string& path);                     // -1 when missing
double file_changed(const std::string& path);                     // unix time, 0 when missing
void touch_file(const std::string& path);                         // as if it had been changed now
std::string file_stamp(const std::string& path);                  // another text after each change; empty when missing
double free_space(const std::string& folder);                     // bytes on its disk
bool make_folder(const std::string& path);                        // with its parents; true when it is there afterwards
bool rename_file(const std::string& from, const std::string& to); // replaces
bool copy_file(const std::string& from, const std::string& to, Readers readers = Readers::ALL); // replaces
bool delete_file(const std::string& path);
bool delete_folder(const std::string& path); // with all that is in it

// Names without the folder, sorted by character code. An ending such as ".cfg" chooses among the files.
std::vector<std::string> files_in(const std::string& folder, std::string_view ending = "");

std::string absolute_path(const std::string& path);
std::string file_name(std::string_view path); // "Anna.json" of "konten/Anna.json"
std::string base_name(std::string_view path); // "Anna"
std::string folder_of(std::string_view path); // "konten"
