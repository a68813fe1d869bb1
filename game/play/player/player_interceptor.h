#pragma once

#include "game/play/player/player_part.h"

#include <string>

// The interceptor that a player may send after a camera drone. The server decides whether it starts and keeps the long
// pause after it, which follows the character.
class PlayerInterceptor : public PlayerPart {
public:
    explicit PlayerInterceptor(PlayerCharacter& player);

    void request_antidrone_arm(bool on); // the launcher is aimed
    void request_antidrone_launch(int target_peer);

    // Server
    void update();
    void has_returned();
    void end_pause();

private:
    void ready() override;
    std::string _refusal(int target_peer) const; // empty: it may start
    void _set_pause(double until);

    double _pause_end = 0;    // unix
    double _aimed_since = -1; // below 0: it isn't
};
