#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class Bar;
class FigureStudio;
class Label;
class PlayerCharacter;

// The own figure's face in a ring of the team's colour, with level and health.
class CharPortrait : public Layer {
public:
    explicit CharPortrait(PlayerCharacter& player);

    Signal<> pressed;
    void refresh(); // after a change of clothes
    bool contains_point(Vector2 screen_point) const;
    static Color bar_color(double share);

private:
    class Frame;
    void frame(double seconds) override;

    PlayerCharacter& _player;
    FigureStudio* _studio = nullptr;
    Frame* _frame = nullptr;
    Bar* _health = nullptr;
    Label *_health_text = nullptr, *_level = nullptr;
    double _shown = -1; // share of health, before the first picture
};
