#include "game/screen/windows/match_panel.h"

#include "base/german.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/teams.h"
#include "gui/gui.h"

#include <cmath>

MatchPanel::MatchPanel()
{
    look(Look::plain({0.03, 0.04, 0.06, 0.45}, CLEAR, 0, 6, {18, 8})).width(660).font(20).outline(5, BLACK.alpha(0.85));
    add(_text);
}

void MatchPanel::update(const TeamMatch& match, int own_team) { _text->text(match_text(match.round, own_team)); }

std::string match_text(const TeamMatch::Round& round, int own)
{
    const auto hits = [&](std::size_t attacker, std::size_t victim) { return round.hits[attacker][victim]; };
    std::string dealt, taken;
    int balance = -round.penalties[std::size_t(own)];
    for (int team = 0; team < Teams::COUNT; team++) {
        if (team == own)
            continue;
        const int given = hits(std::size_t(own), std::size_t(team)), got = hits(std::size_t(team), std::size_t(own));
        const char* gap = dealt.empty() ? "" : "   ";
        dealt += format("%s%s %d", gap, Teams::bbcode(team), given);
        taken += format("%s%s %d", gap, Teams::bbcode(team), got);
        balance += given - got;
    }
    const int penalty = round.penalties[std::size_t(own)];
    const std::string clock
        = round.is_running ? minutes_and_seconds(std::ceil(double(round.time_left))) : "Runde vorbei";
    return format("[center][b]%s[/b]    %s    Bilanz %+d%s\nGetroffen:  %s\nKassiert:  %s[/center]",
        Teams::bbcode(own, "TEAM " + upper_case(Teams::team_name(own))), clock, balance,
        penalty > 0 ? format("    Strafe -%d", penalty) : std::string(), dealt, taken);
}

std::string result_text(const TeamMatch::Round& round)
{
    if (round.is_running || round.result_text.empty())
        return {};
    return format(
        "[center]%s\n\nNeue Runde in %d s[/center]", round.result_text, int(std::ceil(double(round.result_left))));
}
