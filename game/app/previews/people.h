#pragma once

#include "game/looks/figures/character_figure.h"

#include <vector>

// Figures side by side, each in its own movement, on the spot:
//
//     wendelmoor --scene people -- --page=poses --look="sex=m pants=2" --shot=out.png --wait=90
class PeoplePreview : public Node3D {
public:
    PeoplePreview();

private:
    struct Stand {
        Handle<CharacterFigure> figure;
        CharacterFigure::Motion motion;
    };
    void ready() override;
    void frame(double seconds) override;
    CharacterFigure& _add(const CharacterFigure::Wish& wish, Vector3 place, double yaw, CharacterFigure::Motion motion);
    // A row of equal figures seen from all sides, or one in every movement.
    void _sides(const CharacterFigure::Wish& wish, double z, const CharacterFigure::Motion& motion);
    void _poses(const CharacterFigure::Wish& wish, double z);
    void _look_at(Vector3 target, double distance, double yaw = 0, double height = 0, double half_width = 0);

    std::vector<Stand> _stands;
};
