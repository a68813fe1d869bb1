#pragma once

#include "audio/sound_player_3d.h"

// Musicians on the market, one tune after the other: as loud in the whole village, softer beyond the palisade.
class VillageMusic : public SoundPlayer3D {
public:
    VillageMusic();
    void celebrate(bool is_fest); // louder, and heard from further

    // What the level must be at a distance, so that the fall-off of sounds in the world becomes the one wanted here.
    static double correction(double distance);

private:
    void ready() override;
    void frame(double seconds) override;
    void _play_next();

    static constexpr double USUAL = -17, FEST = -8; // dB
    static constexpr double HEARD_USUAL = 300, HEARD_FEST = 340;
    double _fest = 0; // 0 to 1
    bool _is_fest = false;
    int _next = 0;
};
