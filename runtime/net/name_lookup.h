#pragma once

#include "scene/task.h"

#include <string>
#include <vector>

// The addresses of a host, as the system orders them. Asked beside the main loop: a slow name server must not stop the
// game. Empty when there is none. A host that is an address already is its own answer.
Task<std::vector<std::string>> find_addresses(const Node& asker, std::string host);
