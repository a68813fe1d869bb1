#include "game/app/previews/interface_preview.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/themes.h"
#include "game/screen/input/settings_dialog.h"
#include "game/screen/windows/char_window.h"
#include "game/screen/windows/pause_menu.h"
#include "gui/gui.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct Window {
    const char* name;
    void (*open)(Node& scene);
};

void show_characters(MainMenu& menu, const std::string& account)
{
    menu.show_chars(account,
        {Record{{"id", "a"}, {"name", "Käthe"}, {"faction", 0}, {"level", 12}, {"sex", "w"}, {"figure", "soldier"}},
            Record{{"id", "b"}, {"name", "Wilhelmine Wummm"}, {"faction", 2}, {"level", 60}, {"figure", "soldier"}},
            Record{{"id", "c"}, {"name", "Der lange Otto"}, {"faction", 1}, {"level", 3}, {"figure", "soldier"},
                {"uniform", 2}}});
}

// A main menu as the realm would fill it, on --page=register or another.
MainMenu& menu(Node& scene)
{
    MainMenu& menu = scene.add<MainMenu>();
    menu.login_requested.connect(menu, [&menu](const LoginSettings& login) { show_characters(menu, login.user); });
    if (const std::string page = scene.tree().keep<CommandLine>().text("page"); !page.empty())
        menu.show_page(page);
    return menu;
}

// --pick=sex:m,carrier:2,hold:1 chooses in the lists, --locked holds the sex.
void open_look(Node& scene)
{
    const CommandLine& line = scene.tree().keep<CommandLine>();
    CharWindow& window = scene.add<Layer>(1).add<CharWindow>();
    window.fill();
    scene.tree().keep<Display>().rounds_before_shot = 90; // until the figure holds what it is given
    window.setup("", line.has("locked"));
    window.confirmed.connect(scene,
        [](const std::string& look, const std::string& figure) { print("AUSSEHEN: %s | Figur: %s", look, figure); });
    window.canceled.connect(scene, [&scene] { MainLoop::quit(scene.tree()); });
    for (const std::string& pick : split_list(line.text("pick"), ',')) {
        const std::size_t colon = std::min(pick.find(':'), pick.size() - 1);
        const std::string slot = pick.substr(0, colon), entry = pick.substr(colon + 1);
        if (slot == "sex")
            window._on_sex(entry);
        else
            window.pick(slot, std::atoi(entry.c_str()));
    }
}

const Window WINDOWS[] = {
    {"look", open_look},
    {"menu", [](Node& scene) { menu(scene); }},
    {"characters", [](Node& scene) { show_characters(menu(scene), "Anna#4711"); }},
    {"legal",
        [](Node& scene) {
            std::string text = "=====\nNUTZUNGSBEDINGUNGEN\n=====\n\n";
            for (int i = 1; i < 20; ++i)
                text += format(
                    "-----\n%d. Abschnitt\n-----\n\nHier steht, was alle einhalten, die in Wendelmoor spielen: fair "
                    "bleiben, niemanden beleidigen, nicht schummeln.\n- erstens\n- zweitens\n\n",
                    i);
            menu(scene).show_legal({Record{{"key", "eula"}, {"titel", "Nutzungsbedingungen"},
                {"stand", "1. Januar 2027"}, {"text", text}, {"knopf", "Zustimmen"}}});
        }},
    {"settings", [](Node& scene) { scene.add<SettingsDialog>(); }},
    {"pause", [](Node& scene) { scene.add<PauseMenu>(); }},
};

class InterfacePreview : public Node {
public:
    InterfacePreview() : Node("Interface") {}

private:
    void ready() override
    {
        add<Layer>(-100).add<Picture>(Image::load(START_PICTURE), Fit::COVER).fill();
        const std::string wanted = tree().keep<CommandLine>().text("window", "menu");
        for (const Window& window : WINDOWS)
            if (window.name == wanted)
                return window.open(*this);
        print("Es gibt kein Fenster \"%s\". Es gibt:", wanted);
        for (const Window& window : WINDOWS)
            print("  %s", window.name);
        MainLoop::quit(tree(), 2);
    }
};

} // namespace

Owned<Node> build_interface_preview() { return make<InterfacePreview>(); }
