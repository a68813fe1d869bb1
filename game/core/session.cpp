#include "game/core/session.h"

#include "scene/node.h"
#include "scene/tree.h"

Session& session(const Node& node) { return node.tree().keep<Session>(); }
