#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/core/scenes.h"
#include "scene/tree.h"
#include "system/client_loop.h"
#include "system/command_line.h"
#include "system/main_loop.h"

int main(int count, char** words)
{
    Tree tree;
    CommandLine& line = tree.keep<CommandLine>();
    line.read(count, words);
    line.headless |= line.has("server");
    tree.keep<MapProfile>().apply_args(line);

    const SceneEntry* scene = find_scene(line.scene.empty() ? "game" : line.scene);
    if (!scene) {
        print("Es gibt keine Szene \"%s\". Es gibt:", line.scene);
        print_scenes();
        return 2;
    }
    tree.change_scene(scene->build);
    return ClientLoop::is_wanted(tree) ? ClientLoop::run(tree) : MainLoop::run(tree);
}
