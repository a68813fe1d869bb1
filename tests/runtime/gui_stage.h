#pragma once

#include "gui/gui.h"
#include "gui/robot.h"

// A window that nobody sees: everything works but the drawing.
struct GuiStage {
    explicit GuiStage(int width = 1280, int height = 720, double scale = 1) { screen.resize(width, height, scale); }

    Tree tree;
    Screen screen{tree.root()};
    Robot robot{tree, screen};
};
