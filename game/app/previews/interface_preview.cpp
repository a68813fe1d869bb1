#include "game/app/previews/interface_preview.h"

#include "base/text.h"
#include "game/app/frontend/main_menu.h"
#include "game/screen/input/settings_dialog.h"
#include "gui/gui.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

struct Window {
    const char* name;
    void (*open)(Node& scene);
};
// A main menu as the realm would fill it.
MainMenu& menu(Node& scene)
{
    MainMenu& menu = scene.add<MainMenu>();
    menu.login_requested.connect(menu, [&menu](const LoginSettings& login) {
        menu.show_chars(login.user,
            {Record{{"id", "a"}, {"name", "Käthe"}, {"faction", 0}, {"level", 12}, {"sex", "w"}, {"figure", "soldier"}},
                Record{{"id", "b"}, {"name", "Der lange Otto"}, {"faction", 1}, {"level", 3}, {"figure", "soldier"},
                    {"uniform", 2}}});
    });
    return menu;
}

const Window WINDOWS[] = {
    {"menu", [](Node& scene) { menu(scene); }},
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
};

class InterfacePreview : public Node {
public:
    InterfacePreview() : Node("Interface") {}

private:
    void ready() override
    {
        add<Layer>(-100).add<Picture>(Image::load("textures/splash.webp"), Fit::COVER).fill();
        const std::string wanted = tree().keep<CommandLine>().text("window", WINDOWS[0].name);
        for (const Window& window : WINDOWS)
            if (window.name == wanted)
                return window.open(*this);
        print("Es gibt kein Fenster \"%s\". Es gibt:", wanted);
        for (const Window& window : WINDOWS)
            print("  %s", window.name);
    }
};

} // namespace

Owned<Node> build_interface_preview() { return make<InterfacePreview>(); }
