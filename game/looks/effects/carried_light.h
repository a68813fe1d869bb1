#pragma once

class PointLight;

// A light that somebody carries or has just thrown away. From afar it is a lamp of this energy; close by it never burns
// out its bearer's face, and by day it hardly shows. `strength` from 0 to 1 lets it glow up and die down.
void shine_softly(PointLight& light, double energy, double strength = 1);
