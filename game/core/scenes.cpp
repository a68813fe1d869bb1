#include "game/core/scenes.h"

#include "base/text.h"
#include "game/core/game_world.h"

static const SceneEntry SCENES[] = {
    {"game", "the game itself", [] { return Owned<Node>(make<GameWorld>()); }},
};

const SceneEntry* find_scene(std::string_view name)
{
    for (const SceneEntry& entry : SCENES)
        if (entry.name == name)
            return &entry;
    return nullptr;
}

void print_scenes()
{
    for (const SceneEntry& entry : SCENES)
        print("  %s: %s", entry.name, entry.about);
}
