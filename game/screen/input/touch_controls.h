#pragma once

#include "gui/layer.h"

#include <optional>

class Action;
class PlayerCharacter;
class PlayerWindows;
enum class ItemKind;
struct InputEvent;

// For fingers: a stick that appears where it is pressed, buttons, and the rest of the screen turns the view. It lies
// below the heads-up display and does the same actions as keys do.
class TouchControls : public Layer {
public:
    TouchControls(PlayerCharacter& player, PlayerWindows& windows);

    // What using does here and now; empty: nothing.
    static const char* use_label(const PlayerCharacter& player);

private:
    class View;
    struct Button;
    static const Button BUTTONS[];
    static constexpr int BUTTON_COUNT = 14;

    struct Finger {
        enum Role { STICK, LOOK, BUTTON, SLOT } role = LOOK;
        int number = 0, button = -1;
        Vector2 origin, at;
    };

    void frame(double seconds) override;
    bool _takes(const InputEvent& event);
    void _down(int number, Vector2 at);
    void _lift(int number);
    void _release_all();
    void _press(int button, bool on);
    void _set(const Action& action, double strength);
    void _set_crouch(bool on);
    void _move_stick(Finger& finger);
    void _update_labels(double seconds);
    bool _is_held(int button) const;
    std::optional<Vector2> _stick_origin() const;
    Vector2 _centre(const Button& button) const;

    PlayerCharacter& _player;
    PlayerWindows& _windows;
    double _scale;
    std::vector<Finger> _fingers;
    std::string _labels[BUTTON_COUNT]; // empty: not there
    Vector2 _stick;
    const char* _use_label = "";
    double _until_use_label = 0;
    double _sprint_time = 0;
    bool _crouches = false, _was_flying = false;
};
