#pragma once

class Node;
class PointLight;

double darkness_around(const Node& node); // from 0 by day to 1 by night, underground, and where no world runs

// A light that one comes close to: carried, thrown away or grown. From afar it is a lamp of this energy; close by it is
// never brighter than `most`, or it would burn out its bearer's face, and by day it hardly shows. `strength` from 0 to
// 1 lets it glow up and die down.
void shine_softly(PointLight& light, double energy, double strength, double most = 1.1);
