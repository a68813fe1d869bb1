#include "game/app/start/client_display.h"

#include "game/app/frontend/display_hotkeys.h"
#include "game/app/frontend/fps_overlay.h"
#include "game/core/graphics_settings.h"
#include "game/core/input/touch_settings.h"
#include "scene/tree.h"
#include "system/device.h"

void prepare_display(Tree& tree)
{
    Node& root = tree.root();
    if (!tree.has_display || root.find<FpsOverlay>())
        return;
    root.add<FpsOverlay>();
    if (!tree.keep<Device>().is_mobile)
        root.add<DisplayHotkeys>();
    tree.keep<GraphicsSettings>().apply_display();
    tree.keep<TouchSettings>().apply();
}
