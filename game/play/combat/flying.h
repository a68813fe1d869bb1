#pragma once

#include <utility>
#include <vector>

// Moves pellets, stones or balls on; `fly` answers false when one is over. What it hits may let new ones fly meanwhile.
template<class Thing, class Fly>
void let_fly(std::vector<Thing>& things, Fly fly)
{
    std::vector<Thing> flying = std::exchange(things, {});
    std::erase_if(flying, [&](Thing& thing) { return !fly(thing); });
    things.insert(things.begin(), flying.begin(), flying.end());
}
