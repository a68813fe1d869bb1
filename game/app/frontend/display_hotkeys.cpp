#include "game/app/frontend/display_hotkeys.h"

#include "game/core/graphics_settings.h"
#include "input/input.h"
#include "input/keys.h"
#include "scene/tree.h"

void DisplayHotkeys::ready()
{
    tree().keep<Input>().listen(*this, Input::BEFORE_INTERFACE, [this](const InputEvent& event) {
        const bool enter = event.is_key(Keys::ENTER) || event.is_key(Keys::PAD_ENTER);
        if (!event.is_key(Keys::F11) && !(enter && event.alt))
            return false;
        tree().keep<GraphicsSettings>().toggle_display();
        return true;
    });
}
