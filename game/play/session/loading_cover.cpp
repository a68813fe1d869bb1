#include "game/play/session/loading_cover.h"

#include "game/core/game_world.h"
#include "game/core/session.h"
#include "game/core/themes.h"
#include "game/play/player/player_character.h"
#include "gui/gui.h"
#include "scene/tree.h"

constexpr int SEEN_AFTER = 3; // frames

inline const Group<LoadingCover> COVERS{"loading_covers"};

LoadingCover::LoadingCover(Tree& tree, std::string text, bool until_play)
    : Node("Ladebild")
    , _text(std::move(text))
    , _until_play(until_play)
{
    drop(tree);
    join(COVERS);
}

void LoadingCover::drop(Tree& tree)
{
    for (LoadingCover& cover : tree.root().all(COVERS))
        cover.remove();
}

void LoadingCover::ready()
{
    Layer& layer = add<Layer>(100);
    layer.add<Picture>(Image::load(START_PICTURE), Fit::COVER).fill().mouse(Mouse::TAKES);
    layer.add<Label>(_text.empty() ? "Wird geladen ..." : _text)
        .text_style({.size = 28, .color = {0.97, 0.95, 0.88}, .outline = 8, .outline_color = {0.05, 0.04, 0.03, 0.95}})
        .pin(At::BOTTOM, 0, -55);
}

void LoadingCover::frame(double seconds)
{
    _age += seconds;
    if (++_frames < SEEN_AFTER)
        return;
    if (_frames == SEEN_AFTER)
        return tree().change_scene([] { return Owned<Node>(make<GameWorld>()); });
    const bool is_there
        = !_until_play || !session(*this).last_message.empty() || (first(LOCAL_PLAYER) && _look_round.is_done(tree()));
    if (is_there || _age > LONGEST)
        remove();
}
