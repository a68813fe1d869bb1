#include "game/app/frontend/faction_items.h"

#include "base/text.h"
#include "game/core/teams.h"
#include "game/looks/figures/uniforms.h"
#include "gui/image.h"
#include "models/pixels.h"

const Image* faction_icon(int faction)
{
    static const Image ICONS[Teams::COUNT]
        = {Image(Pixels(16, 16, Teams::color(0))), Image(Pixels(16, 16, Teams::color(1))),
            Image(Pixels(16, 16, Teams::color(2))), Image(Pixels(16, 16, Teams::color(3)))};
    return faction >= 0 && faction < Teams::COUNT ? &ICONS[faction] : nullptr;
}

std::vector<DropDown::Item> faction_items(const char* pattern)
{
    std::vector<DropDown::Item> items;
    for (int i = 0; i < Teams::COUNT; ++i)
        items.push_back({fill(pattern, {Teams::NAMES[i], Teams::DIRECTIONS[i]}), faction_icon(i)});
    return items;
}

std::vector<std::string> uniform_names()
{
    std::vector<std::string> names;
    for (int i = 0; i < Uniforms::COUNT; ++i)
        names.push_back(Uniforms::uniform_name(i));
    return names;
}
