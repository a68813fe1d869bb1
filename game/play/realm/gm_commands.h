#pragma once

#include "game/play/player/player_part.h"
#include "net/wire_types.h"
#include "scene/signal.h"

// The tools of game masters. Their machine only asks; the server looks up what the account may, writes every wish into
// its log and fulfils it.
class GmCommands : public PlayerPart {
public:
    explicit GmCommands(PlayerCharacter& player);

    // --- The owner's machine
    void ask(const std::string& command, const Array& arguments = {});
    Signal<> informed;           // of its level and whether it is invulnerable
    Signal<Array> ghosts_listed; // a row for each bot, see GhostManager

private:
    void ready() override;
    void request_gm(Text<32> command, Array arguments);
    void _inform();
    void _gm_info(int level, bool is_god);
    void _gm_ghosts(Array list);
};
