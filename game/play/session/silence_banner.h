#pragma once

#include "gui/layer.h"

// Tells the player that the server is silent, long before the connection counts as lost.
class SilenceBanner : public Layer {
public:
    SilenceBanner();

private:
    void frame(double seconds) override;
};
