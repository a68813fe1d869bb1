#include "game/seasonal/xmas_trees.h"

void XmasTrees::update(bool, double) {}
