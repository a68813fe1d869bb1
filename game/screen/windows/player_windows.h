#pragma once

#include "game/play/player/player_part.h"
#include "math/vector2.h"

class Action;
class CharPortrait;
class Layer;
class PauseMenu;
class PlayerHUD;
class TouchControls;
struct Image;
struct InputEvent;

// What this program's player sees and opens: heads-up display, bag, map, pause. While a window is open the mouse is
// free and the hands rest.
class PlayerWindows : public PlayerPart {
public:
    explicit PlayerWindows(PlayerCharacter& player);

    PlayerHUD& hud;

    void refresh_touch();

    // Touch controls ask these.
    bool touch_tap_hud(Vector2 point); // true: a part of the display took the tap

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    bool _takes(const InputEvent& event);

    struct Kind;
    static const Kind KINDS[];
    template<class Window, class... Of>
    void _add_window(Of&&... of);
    bool _has_room_for(const Action& key) const;
    void _toggle(const Action& key);
    void _close_window();
    void _open_gm_menu();
    void _open_world_map();
    void _close_world_map();
    void _open_pause_menu();
    void _close_pause_menu();
    void _show_status();
    bool _sees_match() const; // else its experience

    CharPortrait& _portrait;
    Handle<Layer> _window; // one at a time
    const Action* _opened_by = nullptr;
    Handle<PauseMenu> _pause;
    bool _wants_gm_menu = false;
    Handle<TouchControls> _touch_controls;
    bool _touch = false;
    struct BarIcon {
        std::string item;
        const Image* image = nullptr;
    };
    std::vector<BarIcon> _bar_icons; // by slot
};
