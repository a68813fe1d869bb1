#pragma once

class PointLight;

// A light that somebody carries or has thrown away. From afar it is a lamp of this energy; close by it is never brighter
// than `most`, or it would burn out its bearer's face, and by day it hardly shows. `strength` from 0 to 1 lets it glow up
// and die down.
void shine_softly(PointLight& light, double energy, double strength, double most = 1.1);
