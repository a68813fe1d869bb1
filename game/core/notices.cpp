#include "game/core/notices.h"

#include "scene/tree.h"

void show_notice(Tree& tree, const std::string& text, double seconds)
{
    if (const auto& show = tree.keep<NoticeLine>().show)
        show(text, seconds);
}
