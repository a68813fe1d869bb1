#include "game/play/combat/team_match.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/sound/sound.h"
#include "game/core/teams.h"
#include "game/play/player/player_character.h"
#include "game/play/session/server_hooks.h"
#include "net/network.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

#include <algorithm>
#include <set>

static constexpr double RESULT_TIME = 15;

TeamMatch::TeamMatch() : Node("TeamMatch")
{
    static const Fields<Round> ROUND = {
        {":hits", &Round::hits},
        {":penalties", &Round::penalties},
        {":round_length", &Round::length},
        {":time_left", &Round::time_left},
        {":round_running", &Round::is_running},
        {":result_text", &Round::result_text},
        {":result_left", &Round::result_left},
    };
    sync(round, ROUND, {}, [this](const Round& before) {
        if (round.is_running != before.is_running && !network().is_catching_up())
            play(*this, round.is_running ? "round_start" : "round_end");
    });
}

int TeamMatch::dealt(int team) const
{
    int sum = 0;
    for (int other = 0; other < Teams::COUNT; ++other)
        sum += round.hits[team][other];
    return sum;
}

int TeamMatch::received(int team) const
{
    int sum = 0;
    for (int other = 0; other < Teams::COUNT; ++other)
        sum += round.hits[other][team];
    return sum;
}

void TeamMatch::server_start(double length)
{
    round.length = std::max(length, 10.0);
    _active = true;
    _start_round();
}

void TeamMatch::server_stop()
{
    _active = false;
    round = {.length = round.length};
}

static bool is_team(int team) { return team >= 0 && team < Teams::COUNT; }

void TeamMatch::record_hit(int attacker, int victim)
{
    if (round.is_running && attacker != victim && is_team(attacker) && is_team(victim))
        ++round.hits[attacker][victim];
}

void TeamMatch::record_penalty(int team, int points)
{
    if (round.is_running && is_team(team) && points > 0)
        round.penalties[team] += points;
}

void TeamMatch::frame(double seconds)
{
    if (!_active || !is_server())
        return;
    RunningTime& clock = round.is_running ? round.time_left : round.result_left;
    clock = std::max(clock - seconds, 0.0);
    if (clock > 0)
        return;
    if (round.is_running)
        _end_round();
    else {
        _start_round();
        round_restarted();
    }
}

void TeamMatch::_start_round()
{
    round = {.length = round.length, .time_left = round.length, .is_running = true};
    round_began(format("%d-%d", static_cast<long long>(unix_time()), static_cast<long long>(tree().seconds() * 1000)));
}

void TeamMatch::_end_round()
{
    std::set<int> present;
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        present.insert(player.team);
    std::vector<TeamScore> scores;
    for (int team : present)
        scores.push_back({team, dealt(team), received(team), round.penalties[team]});
    Record balances;
    for (const TeamScore& score : scores)
        balances.set(Teams::NAMES[score.team], score.balance());
    ServerHooks::tell(*this, "round", {balances});
    round.is_running = false;
    round.time_left = 0;
    round.result_text = round_result(std::move(scores));
    round.result_left = RESULT_TIME;
}

std::string round_result(std::vector<TeamScore> scores)
{
    std::string text = "[b]RUNDE VORBEI[/b]";
    if (scores.empty())
        return text;
    auto label = [](const TeamScore& score) {
        return Teams::bbcode(score.team, format("Team %s", Teams::team_name(score.team)));
    };
    std::stable_sort(scores.begin(), scores.end(), [](auto& a, auto& b) { return a.balance() > b.balance(); });

    std::string best;
    int winners = 0;
    for (const TeamScore& score : scores)
        if (score.balance() == scores[0].balance())
            best += (winners++ ? ", " : "") + label(score);
    text += "\n"
        + (winners == 1 ? format("[font_size=40]Sieger: %s[/font_size]", best)
                        : format("[font_size=40]Unentschieden: %s[/font_size]", best))
        + "\n";
    for (const TeamScore& score : scores) {
        std::string penalty = score.penalties > 0 ? format("   Strafe -%d", score.penalties) : "";
        text += "\n"
            + format("%s   getroffen %d   kassiert %d%s   Bilanz %+d", label(score), score.dealt, score.received,
                penalty, score.balance());
    }
    return text;
}
