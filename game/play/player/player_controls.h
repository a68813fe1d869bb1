#pragma once

#include "game/play/player/player_part.h"
#include "math/vector3.h"

#include <string>

class Camera;
class PlayerAim;
struct InputEvent;

// This program's player: turns keys, mouse and sticks into steps, looks and shots, and moves its eyes.
class PlayerControls : public PlayerPart {
public:
    explicit PlayerControls(PlayerCharacter& player);

    void update(double seconds); // each step

    // What is open. It stops the hands; the chat and the pause menu stop the feet, too.
    struct Windows {
        bool dialog = false, map = false, chat = false, pause = false;
        bool other = false; // one of those with a key of their own, see PlayerWindows
        bool any() const { return dialog || map || chat || pause || other; }
    } windows;
    bool drone_view = false, antidrone_view = false; // the body stands while its owner looks through them

    void look_again(); // through the own eyes

    std::string door_notice; // why the door before them stays shut; the display shows it

    bool input_active() const; // the hands are free
    double head_bob = 1;       // a setting, 0 to 1
    PlayerAim& aim;

private:
    void ready() override;
    void frame(double seconds) override;
    bool _takes(const InputEvent& event);
    void _move_eyes(double seconds);
    Vector3 _bob(double seconds);
    void _update_footsteps(double seconds);

    Handle<Camera> _camera;
    Vector3 _place_before; // of the last step
    float _lift_left = 0;  // how far the eyes are still below where a stair took the body
    double _bob_amount = 0;
    double _step_distance = 0, _step_length = 3;
    int _step_parity = 0;
    bool _was_on_floor = true;
};
