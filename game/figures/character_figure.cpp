#include "game/figures/character_figure.h"

#include "game/figures/char_look.h"
#include "game/figures/classic_figure.h"
#include "game/figures/look_figure.h"

Owned<CharacterFigure> CharacterFigure::make(const Wish& wish)
{
    const Record look = CharLook::decode(wish.look);
    if (Owned<LookFigure> figure = LookFigure::build(look, {.team_color = wish.team_color, .face = wish.face}))
        return figure;
    return ::make<ClassicFigure>(wish);
}
