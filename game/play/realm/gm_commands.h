#pragma once

#include "base/function.h"
#include "game/play/player/player_part.h"
#include "net/wire_types.h"
#include "scene/signal.h"

class GmCommands;
struct GmWish;

// One of their commands. The table knows the whole game, so it stands in app/start/gm_command_table.cpp.
struct GmCommand {
    std::string_view name;
    int level;  // of the account
    int needed; // arguments; without them nothing happens
    void (*deed)(const GmWish& wish);

    static const GmCommand* find(std::string_view name);
    void run(PlayerCharacter& player, GmCommands& gm, const Array& arguments) const;
};

// Opens or closes the dungeon's exit, on this machine alone; nothing on other maps. Kept by the tree.
struct GmPortalSwitch {
    Function<void()> press;
};

// The tools of game masters. Their machine only asks; the server looks up what the account may, writes every wish into
// its log and fulfils it.
class GmCommands : public PlayerPart {
public:
    explicit GmCommands(PlayerCharacter& player);

    // --- The owner's machine
    void ask(const std::string& command, const Array& arguments = {});
    Signal<> informed;           // of its level and whether it is invulnerable
    Signal<Array> ghosts_listed; // a row for each bot, see GhostManager

    // --- Server, for the commands
    void set_god(bool on); // its account can't be hurt, as long as the server runs
    void tell_ghosts(const Array& list);

private:
    void ready() override;
    void request_gm(Text<32> command, Array arguments);
    void _inform();
    void _gm_info(int level, bool is_god);
    void _gm_ghosts(Array list);
};
