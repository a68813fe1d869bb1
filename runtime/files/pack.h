#pragma once

#include <string>

// A whole folder in one file, for downloads: made by tools/make_pack.
//
// "WPACK 1\n", then for each file "LENGTH NAME\n" and its bytes.

// False when the pack is damaged or a name leads out of the folder; half of it may be there then.
bool unpack(const std::string& pack, const std::string& folder);
