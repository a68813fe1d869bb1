#pragma once

#include "game/play/player/player_part.h"
#include "math/vector2.h"

class BagWindow;
class CharPortrait;
class CharSheet;
class Control;
class GmMenu;
class PauseMenu;
class PlayerHUD;
class QuestLog;
class TouchControls;
struct Image;
struct InputEvent;

// What this program's player sees and opens: heads-up display, bag, map, pause. While a window is open the mouse is
// free and the hands rest.
class PlayerWindows : public PlayerPart {
public:
    explicit PlayerWindows(PlayerCharacter& player);

    PlayerHUD& hud;

    void open_bag();
    void close_bag();
    void open_character();
    void close_character();
    void open_quest_log();
    void close_quest_log();
    void open_world_map();
    void close_world_map();
    void open_pause_menu();
    void close_pause_menu();
    void refresh_touch();

    // Touch controls ask these.
    bool touch_tap_hud(Vector2 point); // true: a part of the display took the tap

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    bool _takes(const InputEvent& event);
    template<class Window, class... Arguments>
    void _open(Handle<Window>& window, bool& is_open, void (PlayerWindows::*close)(), Arguments&&... of);
    void _open_gm_menu();
    void _close_gm_menu();
    void _show_status();
    bool _sees_match() const; // else its experience

    CharPortrait& _portrait;
    Handle<BagWindow> _bag;
    Handle<CharSheet> _character;
    Handle<PauseMenu> _pause;
    Handle<QuestLog> _quest_log;
    Handle<GmMenu> _gm_menu;
    bool _wants_gm_menu = false;
    Handle<TouchControls> _touch_controls;
    bool _touch = false;
    struct BarIcon {
        std::string item;
        const Image* image = nullptr;
    };
    std::vector<BarIcon> _bar_icons; // by slot
};
