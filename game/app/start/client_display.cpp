#include "game/app/frontend/display_hotkeys.h"
#include "game/app/frontend/fps_overlay.h"
#include "game/core/assembly.h"
#include "game/core/graphics_settings.h"
#include "game/core/input/gamepad.h"
#include "game/core/input/touch_settings.h"
#include "scene/tree.h"
#include "system/device.h"
#include "system/display.h"

void prepare_display(Tree& tree)
{
    if (!tree.has_display)
        return;
    tree.keep<Display>().title = "Wendelmoor Dusterfall 3D";
    GraphicsSettings& graphics = tree.keep<GraphicsSettings>();
    graphics.apply_display();
    graphics.apply();
    tree.keep<Gamepad>().setup();
    tree.keep<TouchSettings>().apply();
    Node& root = tree.root();
    if (!root.find<FpsOverlay>())
        root.add<FpsOverlay>();
    if (!root.find<DisplayHotkeys>() && !tree.keep<Device>().is_mobile)
        root.add<DisplayHotkeys>();
}
