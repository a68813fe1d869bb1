#pragma once

#include "gui/label.h"

// Leads to where a newcomer begins: the mark MapMark::TARGET, which those who give quests set.
class StartGuide : public Label {
public:
    StartGuide();

private:
    void frame(double seconds) override;
    bool _has_welcomed = false;
};
