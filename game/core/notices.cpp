#include "game/core/notices.h"

#include "scene/tree.h"

void show_notice(Tree& tree, const std::string& text, double seconds)
{
    if (const auto& show = tree.keep<NoticeLine>().show)
        show(text, seconds);
}

void show_answer(Tree& tree, const std::string& text, double seconds)
{
    if (const auto& show = tree.keep<NoticeLine>().show_answer)
        show(text, seconds);
}

void show_count(Tree& tree, const std::string& text, double seconds)
{
    if (const auto& show = tree.keep<NoticeLine>().show_count)
        show(text, seconds);
}

void withdraw_notice(Tree& tree, const std::string& text)
{
    if (const auto& withdraw = tree.keep<NoticeLine>().withdraw)
        withdraw(text);
}
