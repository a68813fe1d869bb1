#pragma once

#include "models/mesh.h"

// Of a shirt: turned down over its edge, open at the throat.
Surface make_collar(const Surface& shirt);
