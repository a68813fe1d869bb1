#pragma once

#include "models/model.h"

// Writes a model as a binary glTF file: names, places, materials, far versions, joints and skins come back as they were
// when it is read again. Pictures from files are named relative to `path`, which is a whole one; others are left out.
bool write_model(const std::string& path, const Model& model);
