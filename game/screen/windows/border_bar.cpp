#include "game/screen/windows/border_bar.h"

#include "game/play/player/player_character.h"
#include "gui/painter.h"
#include "math/scalar.h"
#include "scene/tree.h"

bool BorderBar::warns(const PlayerCharacter& player) { return player.is_alive() && player.state.border_fill < 100; }

void BorderBar::draw(Painter& p)
{
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    if (!player || !warns(*player))
        return;
    constexpr double WIDTH = 460, HEIGHT = 16, TOP = 26;
    const double share = clamp(player->state.border_fill / 100.0, 0.0, 1.0);
    const Color color = share <= 1.0 / 3 ? Color{1.0, 0.2, 0.15, 0.95}
        : share <= 0.5                   ? Color{1.0, 0.85, 0.15, 0.95}
                                         : Color{0.96, 0.96, 0.94, 0.95};
    const Rect box{(rect().width - WIDTH) / 2, TOP, WIDTH, HEIGHT};
    p.fill(box.grown(2), BLACK.alpha(0.7));
    p.fill({box.x, box.y, WIDTH * share, HEIGHT}, color);
    p.frame(box.grown(2), WHITE.alpha(0.55), 1.5);
    p.text({rect().width / 2, box.bottom() + 22}, "Du verlässt das Spielgebiet! Kehre um.",
        {.size = 15, .color = color, .outline = 5, .outline_color = BLACK.alpha(0.85)}, Align::CENTRE);
}
