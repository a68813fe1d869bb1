#include "game/previews/interface_preview.h"

#include "base/text.h"
#include "game/input/touch_settings_panel.h"
#include "gui/gui.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

struct Window {
    const char* name;
    void (*open)(Node& scene);
};
const Window WINDOWS[] = {
    {"settings", [](Node& scene) { scene.add<TouchSettingsPanel>(); }},
};

class InterfacePreview : public Node {
public:
    InterfacePreview() : Node("Interface") {}

private:
    void ready() override
    {
        add<Layer>(-100).add<Picture>(Image::load("textures/splash.png"), Fit::COVER).fill();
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
