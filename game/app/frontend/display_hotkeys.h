#pragma once

#include "scene/node.h"

// F11 and Alt+Enter change between window and full screen, whatever is open.
class DisplayHotkeys : public Node {
public:
    DisplayHotkeys() : Node("DisplayHotkeys") {}

private:
    void ready() override;
};
