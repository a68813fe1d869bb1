#pragma once

#include "base/owned.h"

class Node;

// Any window without the game around it: --scene interface -- --window=settings
Owned<Node> build_interface_preview();
