#include "game/looks/figures/character_figure.h"

#include "game/looks/clothing/worn_badges.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/classic_figure.h"
#include "game/looks/figures/look_figure.h"

Owned<CharacterFigure> CharacterFigure::make(const Wish& wish)
{
    const Record look = CharLook::decode(wish.look);
    LookFigure::Options options = LookFigure::options_from(wish.habits);
    options.team_color = wish.team_color;
    options.has_team_hat = wish.has_team_hat;
    options.face = wish.face;
    if (Owned<LookFigure> figure = LookFigure::build(look, options))
        return figure;
    return ::make<ClassicFigure>(wish);
}

void set_shadow(Node& node, Visual::Shadow shadow)
{
    if (auto* visual = dynamic_cast<Visual*>(&node))
        visual->shadow = shadow;
    for (Node& child : node.children())
        set_shadow(child, shadow);
}

void CharacterFigure::hide_body(bool is_hidden) { set_shadow(*this, is_hidden ? Visual::ONLY : Visual::CASTS); }

void CharacterFigure::wear_badges(
    const Andenken& catalog, const std::string& badges, Color team_color, bool has_shock_holo)
{
    auto* skeleton = find<Skeleton>();
    if (!skeleton)
        return;
    WornBadges::Wearer wearer{.team_color = team_color, .has_shock_holo = has_shock_holo};
    if (auto* person = dynamic_cast<LookFigure*>(this)) {
        wearer.is_male = person->look().text("sex") == CharLook::SEX_MALE;
        wearer.has_carrier = CharLook::worn_index(person->look(), "carrier") >= 0;
        wearer.has_robe = CharLook::worn_index(person->look(), "robe") >= 0;
    }
    WornBadges::put(*skeleton, catalog, badges, wearer);
}
