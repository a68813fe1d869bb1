#pragma once

#include <string>
#include <string_view>
#include <vector>

// What is packaged with the game, by name: "objects/laterne.glb", "maps/Wendelmoor/npc".
//
// It is found from the place of the program or by WENDELMOOR_CONTENT, never from the working folder.
// Names may come from other machines: one that leads out of the content finds nothing.

// The file to open. Of a missing one the place where it should be, for messages.
std::string content_path(std::string_view name);
bool has_content(std::string_view name);
bool is_content_name(std::string_view name);     // doesn't lead out of the content
std::string read_content(std::string_view name); // empty when missing
// Names without the folder, sorted by character code, of all layers together.
std::vector<std::string> content_files(std::string_view folder, std::string_view ending = "");

// A folder whose files stand in for packaged ones of the same name. Only at the start, before threads read.
void add_content_layer(const std::string& folder);
// A folder that has all of it. Nothing that it left out comes back.
void replace_content(const std::string& folder);

// Settings and state of this user. WENDELMOOR_HOME moves the folder, which tests do.
std::string user_folder();
std::string user_path(std::string_view name);

std::string program_path();
