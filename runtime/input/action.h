#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

// Parts of a controller, as on the standard one. Sticks report -1 to 1 (right and down), triggers 0 to 1.
enum class PadButton : short {
    A,
    B,
    X,
    Y,
    BACK,
    GUIDE,
    START,
    LEFT_STICK,
    RIGHT_STICK,
    LEFT_SHOULDER,
    RIGHT_SHOULDER,
    UP,
    DOWN,
    LEFT,
    RIGHT
};
enum class PadAxis : short { LEFT_X, LEFT_Y, RIGHT_X, RIGHT_Y, LEFT_TRIGGER, RIGHT_TRIGGER };

// One way to do an action.
struct Binding {
    enum Kind : unsigned char { KEY, MOUSE, WHEEL, PAD_BUTTON, PAD_AXIS };

    Kind kind = KEY;
    signed char direction = 1; // of a wheel or an axis
    short code = 0;
    short device = -1; // a controller's number, or any
    float from = 0.5f; // an axis counts as pressed from here on

    static constexpr Binding key(int place) { return {KEY, 1, short(place)}; }
    static constexpr Binding mouse(int button) { return {MOUSE, 1, short(button)}; } // 1 left, 2 middle, 3 right
    static constexpr Binding wheel(int direction) { return {WHEEL, static_cast<signed char>(direction), 0}; } // 1: up
    static constexpr Binding pad(PadButton button, int device = -1)
    {
        return {PAD_BUTTON, 1, short(button), short(device)};
    }
    static constexpr Binding pad(PadAxis axis, int direction, float from, int device = -1)
    {
        return {PAD_AXIS, static_cast<signed char>(direction), short(axis), short(device), from};
    }
    bool operator==(const Binding&) const = default;
};

// Something that a player can want. Declared once, with the keys that do it until the player changes them:
//
//     inline const Action JUMP{"jump", {Binding::key(Keys::SPACE)}};
class Action {
public:
    Action(const char* name, std::initializer_list<Binding> usual = {});
    Action(const Action&) = delete;

    const char* name() const { return _name; }
    int number() const { return _number; }
    const std::vector<Binding>& usual() const { return _usual; }

    static const std::vector<const Action*>& all();
    static const Action* find(std::string_view name);
    static constexpr int MOST = 64;

private:
    const char* _name;
    int _number;
    std::vector<Binding> _usual;
};
