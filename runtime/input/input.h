#pragma once

#include "base/function.h"
#include "base/owned.h"
#include "input/controllers.h"
#include "input/input_event.h"

class Node;
class Tree;
union SDL_Event;

// What the player does with keyboard, mouse, controllers and fingers: tree().keep<Input>().
//
//     if (input.pressed(JUMP)) ...                                       // in step()
//     input.listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& e) {
//         return e.presses(TOGGLE_BAG) && _toggle_bag();                 // true: nobody else hears it
//     });
class Input {
public:
    explicit Input(Tree& tree);
    ~Input();

    // --- Actions, for step(). Of several sources the strongest counts, and releasing one leaves the others.
    bool held(const Action& action) const;
    bool pressed(const Action& action) const;    // true in exactly one step, however short the press was
    double strength(const Action& action) const; // 0 to 1
    Vector2 direction(const Action& left, const Action& right, const Action& up, const Action& down) const;

    // A source beside the devices: touch controls, a stick's curve, a test. It ends with the node.
    void feed(const Action& action, Node& source, double strength);
    void release_all();

    // --- Events. Who came last hears them first; what somebody takes goes no further.
    enum Turn { BEFORE_INTERFACE, AFTER_INTERFACE };
    void listen(Node& listener, Turn turn, Function<bool(const InputEvent&)> takes);

    // --- What does an action
    const std::vector<Binding>& bindings(const Action& action) const;
    void bind(const Action& action, std::vector<Binding> bindings);

    // --- Mouse
    void capture_mouse(bool on); // hidden, and only its motion counts
    bool is_mouse_captured() const;
    void mouse_touches(bool on); // it also counts as a finger, to try touch controls

    // --- A phone in the hand: radians a second round the screen's horizontal (x) and vertical axis (y)
    Vector2 rotation_rate() const;

    // --- Controllers
    const std::vector<Pad>& pads() const;
    double pad_axis(int pad, int axis) const;      // as the device reports it
    void add_pad_mapping(const std::string& line); // in the usual format of such lists
    void on_pads_change(Node& listener, Function<void(const Pad& pad, bool came)> call);

    // --- For the main loop: each event, before tree.advance(). The interface says whether it took the event.
    bool handle(const SDL_Event& event, const Function<bool(const SDL_Event&)>& interface = {});

private:
    struct State;
    struct Source;
    void _set(const Action& action, const Source& source, double strength, InputEvent& event);
    void _apply(InputEvent& event, bool presses);
    bool _tell(Turn turn, const InputEvent& event);
    void _pad_came(int index);
    void _pad_went(int id);
    void _tell_of_pad(const Pad& pad, bool came);
    bool _become_finger(InputEvent& event, const SDL_Event& of_mouse);

    Tree& _tree;
    Owned<State> _state;
};
