#include "game/core/developer_mode.h"

#include "scene/tree.h"
#include "system/command_line.h"

bool developer_mode(const Node& node) { return node.tree().keep<CommandLine>().has("developer"); }
