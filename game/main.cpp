#include "base/text.h"
#include "files/content.h"
#include "game/app/frontend/update_check.h"
#include "game/app/start/scenes.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "scene/tree.h"
#include "system/client_loop.h"
#include "system/command_line.h"
#include "system/main_loop.h"

#include <cstdio>

static constexpr const char* HELP = R"(wendelmoor                               das Spiel
wendelmoor -- --join=RECHNER --port=7777 --user=NAME --password=PASSWORT --dtls
                                         gleich auf diesen Server, mit --dtls, wenn er ein Zertifikat hat
wendelmoor --headless -- --server --realm --port=7777 --data-dir=ORDNER --log-dir=ORDNER
                                         ein Server, bis Strg-C
wendelmoor --scene town -- --hour=17.5   ein Teil des Spiels allein; ein falscher Name nennt alle
README.md erklärt diese Schalter und weitere.)";

int main(int count, char** words)
{
    Tree tree;
    CommandLine& line = tree.keep<CommandLine>();
    line.read(count, words);
    if (line.asks_help) {
        std::puts(HELP); // as it stands: print() keeps to one line
        return 0;
    }
    if (line.asks_version) {
        print("wendelmoor %s", NetConfig::game_version());
        return 0;
    }
    line.headless |= line.has("server");
    tree.keep<MapProfile>().apply_args(line);

    if (!line.main_pack.empty()) {
        if (const std::string folder = UpdateCheck::unpacked(line.main_pack); !folder.empty())
            replace_content(folder);
        else
            warn("Update-Paket %s nicht ladbar, starte die eingebaute Version.", line.main_pack);
    }
    // Servers, pictures and players with a goal need no start picture.
    const bool has_splash
        = line.scene == "splash" || (ClientLoop::is_wanted(tree) && !line.has("shot") && !line.has("join"));
    if (!has_content("data/town.json")) {
        error_line("Die Spieldaten fehlen, es gibt kein " + content_path("data/town.json")
            + ". Der Ordner \"content\" gehört neben das Programm; WENDELMOOR_CONTENT nennt einen anderen Ort.");
        if (!has_splash) // which says so, too
            return 1;
    }
    const SceneEntry* scene = find_scene(!line.scene.empty() ? line.scene : has_splash ? "splash" : "game");
    if (!scene) {
        print("Es gibt keine Szene \"%s\". Es gibt:", line.scene);
        print_scenes();
        return 2;
    }
    if (scene->read)
        scene->read(line);
    tree.change_scene([&] { // pictures of a part alone show it as the game does
        if (tree.has_display)
            tree.keep<GraphicsSettings>().apply();
        return scene->build();
    });
    return ClientLoop::is_wanted(tree) ? ClientLoop::run(tree) : MainLoop::run(tree);
}
