#pragma once

#include "models/material.h"

// Draws the sky for each direction: gradient and sun, stars, Milky Way, planets, the moon in its phase, a comet,
// clouds. What it reads is written by SkyLight ten times a second.
Shared<Material> make_sky_material();
