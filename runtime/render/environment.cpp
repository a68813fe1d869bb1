#include "render/environment.h"

Environment::Environment(std::string name) : Node(std::move(name)) { join(ENVIRONMENTS); }
