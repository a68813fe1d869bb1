#include "game/screen/windows/player_message.h"

#include "base/german.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/match_rules.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_health.h"
#include "game/play/player/usable.h"
#include "game/play/weapons/drone.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

int raised(double seconds) { return int(std::ceil(seconds)); }

// These times run on here until the server's answer comes.
int revive_percent(const PlayerCharacter& player)
{
    return std::min(int(double(player.state.revive_progress) / PlayerHealth::REVIVE_TIME * 100), 100);
}

std::string down_message(const PlayerCharacter& player, bool touch)
{
    std::string text = "DU BIST DOWN!";
    const int wait = std::max(raised(PlayerHealth::RESPAWN_DELAY - double(player.state.down_time)), 0);
    switch (player.tree().keep<MatchRules>().death_mode) {
    case DeathMode::RESPAWN: text += format("\nRespawn in %d s", wait); break;
    case DeathMode::REVIVE: text += "\nWarte, bis dich ein Mitspieler wiederbelebt."; break;
    case DeathMode::BOTH:
        text += "\nMitspieler koennen dich wiederbeleben.";
        text += wait <= 0 ? format("\n%s Respawn", touch ? "[RESPAWN]" : "[Leertaste]")
                          : format("\nRespawn moeglich in %d s", wait);
        break;
    }
    if (player.state.revive_progress > 0)
        text += format("\nWird wiederbelebt ... %d %%", revive_percent(player));
    return text;
}

std::string drone_message(const PlayerCharacter& player, bool touch)
{
    const std::string status = player.state.drone_recall
        ? "KEHRT ZURUECK"
        : "Flugzeit " + minutes_and_seconds(raised(player.state.drone_flight_left));
    return format("DROHNE   Hoehe %d m   %s%s\n%s", int(nearest(player.motion.drone_position.y)), status,
        player.drone->follows() ? "   FOLLOW ME" : "",
        touch ? "Joystick fliegen (ganz vorn = schnell)  [HOCH] [RUNTER]  [FOLGEN]  Waffe 1-4 antippen = zurueck"
              : "[WASD] fliegen  [Shift] schnell  [Leertaste] steigen  [Strg] sinken  [F] Follow me  [1-4] zurueck");
}

} // namespace

std::string player_message(const PlayerCharacter& player, bool touch)
{
    if (!player.is_alive())
        return down_message(player, touch);
    if (player.controls && player.controls->drone_view)
        return drone_message(player, touch);
    std::vector<std::string> lines;
    if (player.controls && !player.controls->door_notice.empty())
        lines.push_back(player.controls->door_notice);
    if (player.health.is_invulnerable)
        lines.push_back("GOTT-MODUS  (Unverwundbar, F10 zum Ausschalten)");
    if (player.state.protection_left > 0)
        lines.push_back(
            format("SPAWN-SCHUTZ  %d s  (endet beim Schiessen/Werfen)", raised(player.state.protection_left)));
    const Use use = player.controls ? player.tree().keep<Uses>().here(player) : Use{};
    const bool must_be_held = !use.act; // then it is told to fingers, too
    if (must_be_held && !use.hint.empty())
        lines.push_back(use.hint);
    if (const PlayerCharacter* mate = nearest_down_mate(player))
        lines.push_back(format("%s halten: %s wiederbeleben  %d %%", touch ? "[HELFEN]" : "[E]", mate->player_name,
            revive_percent(*mate)));
    else if (!must_be_held && !touch && !use.hint.empty() && player.controls->input_active())
        lines.push_back(use.hint);
    return joined(lines, "\n");
}
