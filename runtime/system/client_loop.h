#pragma once

#include <string>

class CommandLine;
class Tree;

// With a display. Each round: events (first handlers, interface, the rest), tree.advance(), the world's picture, the
// interface on top.
//
// --shot=FILE saves the picture after --wait=N rounds and ends the program. Time then runs evenly, so that the same
// scene gives the same picture, and no screen is needed. --shots=8 --every=5 saves eight of them, five rounds apart, as
// FILE-01 and so on. --size=1280x720 (or --resolution) sets the window's size, --quality=low or medium what a picture
// may cost. Before it, --do="click Menü; wait 0.5; shot menu.png; click Credits" uses the interface as a person would
// (gui/robot.h).
//
// --shot=FOLDER leaves it to the scene what is worth a picture: it writes names into Display::save_as, and ends the
// program itself (game/app/previews/picture_series.h).
class ClientLoop {
public:
    static bool is_wanted(Tree& tree);                          // by the command line, and possible here
    static int run(Tree& tree);                                 // answers the exit code
    static std::string picture_folder(const CommandLine& line); // of --shot=FOLDER or --shots=FOLDER, else empty
};
