#include "game/play/player/player_lamps.h"

#include "game/core/sound/sound.h"
#include "game/looks/figures/char_look.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/player_hands.h"
#include "scene/tree.h"

#include <algorithm>

// Chosen last; a new map or login goes on with it. Kept by the tree.
struct LastLampLevel {
    int level = 0;
};

PlayerLamps::PlayerLamps(PlayerCharacter& player) : PlayerPart(player, "Lamps") {}

void PlayerLamps::ready()
{
    if (player.is_local())
        player.motion.flashlight_level = tree().keep<LastLampLevel>().level;
}

int PlayerLamps::level() const { return std::min(player.motion.flashlight_level & 3, 2); }

void PlayerLamps::set_level(int level)
{
    player.motion.flashlight_level = (player.motion.flashlight_level & ~3) | level;
    tree().keep<LastLampLevel>().level = level;
}

void PlayerLamps::next_level()
{
    set_level((level() + 1) % 3);
    play(player, "flashlight_click");
}

bool PlayerLamps::is_holder_worn() const
{
    if (_known_look != player.look_text) {
        _known_look = player.look_text;
        const Record look = CharLook::decode(_known_look);
        _has_holder = look.whole("helm", -1) >= 0 && look.whole("halter", -1) >= 0;
    }
    return _has_holder;
}

bool PlayerLamps::has_helmet_lamp() const
{
    if (!player.realm || !is_holder_worn())
        return false;
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        if (player.hands.slot_item(slot) == ItemKind::FLASHLIGHT && player.hands.slot_filled(slot))
            return true;
    return false;
}

bool PlayerLamps::is_helmet_lamp_on() const
{
    return (player.motion.flashlight_level & PlayerMotionRecord::HELMET_LAMP_ON) && player.is_alive()
        && !player.state.cloaked;
}

bool PlayerLamps::is_shining() const
{
    return is_helmet_lamp_on()
        || (player.motion.tool_on && player.hands.slot_item(player.motion.active_slot) == ItemKind::FLASHLIGHT);
}

void PlayerLamps::toggle_helmet_lamp()
{
    player.motion.flashlight_level = player.motion.flashlight_level ^ PlayerMotionRecord::HELMET_LAMP_ON;
    play(player, "flashlight_click");
}

void PlayerLamps::update()
{
    int bits = player.motion.flashlight_level;
    if (!has_helmet_lamp()) {
        bits &= 3;
    } else {
        bits |= PlayerMotionRecord::HELMET_LAMP_THERE;
        if (!player.is_alive())
            bits &= ~PlayerMotionRecord::HELMET_LAMP_ON;
        if (player.hands.active_item() == ItemKind::FLASHLIGHT)
            player.hands.select_rifle();
    }
    player.motion.flashlight_level = bits;
}
