#pragma once

#include "base/color.h"
#include "gui/button.h"

// Shows a colour; pressed, it opens a choice of all colours.
class ColorButton : public Kind<ColorButton, Pressable> {
public:
    explicit ColorButton(Color color = WHITE) : _color(color) { size(110, 30); }

    Signal<Color> chosen; // by the user, once the choice closes
    ColorButton& on_choose(Function<void(Color)> then);

    void draw(Painter&) override;

protected:
    Theme::Part default_look() const override { return Theme::FIELD; }
    void activate() override;

private:
    Color _color;
};
