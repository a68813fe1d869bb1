#pragma once

#include "base/owned.h"

class Node;

Owned<Node> build_ghost_preview();
