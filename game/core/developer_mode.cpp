#include "game/core/developer_mode.h"

#include "files/content.h"
#include "files/file.h"
#include "scene/tree.h"
#include "system/command_line.h"

std::string simulation_folder() { return folder_of(folder_of(content_path("data"))) + "/_lokal-sim"; }

bool developer_mode(const Node& node) { return node.tree().keep<CommandLine>().has("developer"); }
