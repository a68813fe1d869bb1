#include "render/light.h"

Light::Light(std::string name) : Node3D(std::move(name)) { join(LIGHTS); }
