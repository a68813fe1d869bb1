#pragma once

#include "models/clip.h"

// The right hand strokes the hair twice while the body goes on breathing as in `idle`: the clip "Haare".
Shared<const Clip> hair_stroke(const Shared<const Rig>& rig, const Clip& idle);
