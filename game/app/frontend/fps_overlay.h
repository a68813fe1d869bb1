#pragma once

#include "gui/layer.h"

class Label;

// Frame rate and size of the 3D picture, top right. F3 shows and hides it.
class FpsOverlay : public Layer {
public:
    FpsOverlay();

private:
    void ready() override;
    void frame(double seconds) override;

    Label* _figures = nullptr;
    double _until_next = 0;
};
