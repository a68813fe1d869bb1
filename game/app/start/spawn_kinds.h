#pragma once

#include "base/owned.h"

#include <string_view>

class Node;
class Record;

// Every machine builds an entity from the same record; its key "t" names the kind. One row a kind in spawn_kinds.cpp.
Owned<Node> build_entity(const Record& record);
bool is_entity(std::string_view kind); // has such a row
