#pragma once

#include "game/play/combat/team_match.h"
#include "gui/containers.h"

class RichText;

// Clock, balance and hits of the own team.
class MatchPanel : public Kind<MatchPanel, Column> {
public:
    MatchPanel();
    void update(const TeamMatch& match, int own_team);

private:
    RichText* _text = nullptr;
};

std::string match_text(const TeamMatch::Round& round, int own_team);
std::string result_text(const TeamMatch::Round& round); // between two rounds
