#include "game/looks/figures/ghost_figures.h"

#include "base/random.h"
#include "files/content.h"
#include "files/json.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"

#include <cstdlib>

const std::vector<GhostFigures::Entry>& GhostFigures::list()
{
    static const std::vector<Entry> entries = [] {
        std::vector<Entry> list;
        if (has_content("test_chars/geister_aus.txt")) // whoever packages that wants classic figures
            return list;
        for (const Record& row : parse_json(read_content("data/geister_figuren.json")).array().records())
            if (const std::string look = row.text("aussehen"); !CharLook::decode(look).is_empty())
                list.push_back({row.text("name", "Figur"), look});
        return list;
    }();
    return entries;
}

const GhostFigures::Entry* GhostFigures::figure_for(int peer_id)
{
    if (list().empty())
        return nullptr;
    Random random(static_cast<std::uint64_t>(std::abs(static_cast<long long>(peer_id))) * 2654435761u + 97);
    return &list()[random.bits() % list().size()];
}

// Their clothes alone come from the list, with an armband for the team's colour: whoever aims at a bot aims at an adult
// of common build. Robes are for people with time, and festive hats for days that the server names.
static Record look_of(const GhostFigures::Entry& entry, bool wears_hat = false)
{
    const Record listed = CharLook::decode(entry.look);
    Record look = CharLook::default_look(listed.text("sex"));
    for (const CharLook::Slot& slot : CharLook::SLOTS)
        look.set(slot.key, listed.whole(slot.key));
    look.set("armband", 0);
    look.set("robe", -1);
    if (wears_hat)
        look.set("cap", CharLook::santa_index());
    else if (look.whole("cap") >= CharLook::santa_index())
        look.set("cap", -1);
    return look;
}

bool GhostFigures::is_sewn(const Node& node, int peer_id, bool wears_hat)
{
    const Entry* entry = figure_for(peer_id);
    return !entry || LookFigure::is_sewn(node, look_of(*entry, wears_hat));
}

Owned<CharacterFigure> GhostFigures::make(int peer_id, Color team_color, bool wears_hat)
{
    const Entry* entry = figure_for(peer_id);
    if (!entry)
        return CharacterFigure::make({.team_color = team_color});
    return CharacterFigure::make({.look = CharLook::encode(look_of(*entry, wears_hat)),
        .team_color = team_color,
        .has_team_hat = wears_hat,
        .face = std::abs(peer_id)});
}
