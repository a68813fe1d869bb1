#pragma once

#include <string>

// Sixteen digits that stand for the lists of what is kept equal between machines. Two builds with different lists can't
// play together, even when their version is the same.
std::string sync_signature();
