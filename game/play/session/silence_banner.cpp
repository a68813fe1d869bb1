#include "game/play/session/silence_banner.h"

#include "gui/label.h"
#include "net/network.h"

constexpr double NOTICED_AFTER = 3; // it speaks at least once a second

SilenceBanner::SilenceBanner() : Layer(90, "SilenceBanner")
{
    mouse(Mouse::IGNORES);
    add<Label>("Keine Antwort vom Server ...")
        .font(22)
        .color({1, 0.9, 0.45})
        .outline(6, BLACK)
        .pin(At::TOP_LEFT, 24, 176) // below the life bar
        .mouse(Mouse::IGNORES);
    visible(false);
}

void SilenceBanner::frame(double) { visible(!is_server() && network().silence(1) > NOTICED_AFTER); }
