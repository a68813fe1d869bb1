#pragma once

#include "scene/node.h"

class SoundPlayer;

// One track under splash and main menu. It outlives scenes, so it goes on while a map loads.
class MenuMusic : public Node {
public:
    static MenuMusic& of(const Node& node);
    MenuMusic();

    void play_menu(); // back to full volume when it already plays
    void fade_out();

private:
    void frame(double seconds) override;

    SoundPlayer* _player = nullptr;
    bool _is_fading = false;
    double _fade_speed = 0; // dB a second
};
