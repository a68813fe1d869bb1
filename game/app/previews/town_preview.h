#pragma once

#include "base/owned.h"

class Node;

// The home town from a list of places, without a server:
//
//     wendelmoor --scene town -- --place=market --hour=17.5 --shot=out.png
//     wendelmoor --scene town -- --eye=12,60,146 --at=12,0,86 --held
//
// --deserted: without people. --held: the factions hold the capture points. --stage=FILE: who stands before the camera.
// --date=2027-05-14: what hangs and stands there in that season
// --views=FILE --shot=FOLDER: a picture for each line, "name --eye=... --at=... --hour=21 --weather=regnet"
Owned<Node> build_town_preview();
