#include "game/figures/character_figure.h"

#include "game/figures/classic_figure.h"

Owned<CharacterFigure> CharacterFigure::make(const Wish& wish) { return ::make<ClassicFigure>(wish); }
