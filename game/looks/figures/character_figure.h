#pragma once

#include "base/color.h"
#include "base/value.h"
#include "game/core/hold.h"
#include "render/visual.h"

#include <string>

class Andenken;

// What somebody looks like from outside, whatever they are made of: a dressed person, the classic soldier, a waste bin.
// It stands on its origin and looks along -z. Whoever owns it says each frame what it does; only machines with a
// display have figures.
//
//     figure = &adopt(CharacterFigure::make({.look = record.text("lk"), .figure = "soldier", .team_color = ...}));
//     figure->update(seconds, {.speed = 3.5, .hold = hold_for_item(item, aims), .look_pitch = pitch});
class CharacterFigure : public Node3D {
public:
    struct Wish {
        std::string look;               // empty: a classic figure
        std::string figure = "soldier"; // its kind
        Color player_color{0.3, 0.35, 0.25};
        Color team_color = CLEAR; // clear: none
        int uniform = 0;
        bool has_helmet = true;    // for model files
        bool has_team_hat = false; // a festive hat is usually red
        int face = 0;              // people of equal looks differ by this: the number of their owner
        Record habits;             // of somebody to talk to, as definitions write them: "blick", "blinzeln" and so on
    };
    struct Motion {
        double speed = 0;      // m/s along its view, below 0 backwards
        double side_speed = 0; // to its left
        bool crouches = false, flies = false, is_down = false;
        int hold = HOLD_NONE;
        double look_pitch = 0; // up is positive
    };

    // Never nothing: what can't be built becomes a classic figure.
    static Owned<CharacterFigure> make(const Wish& wish);

    virtual void update(double seconds, const Motion& motion) = 0;
    virtual void fire_shot() {}
    virtual void throw_item() {}
    virtual double throw_progress() const { return -1; } // 0 to 1; what flies has left the hand from 0.55 on
    virtual void show_item(ItemKind item, bool is_there = true) = 0; // in the hand
    virtual void show_mounted_drone(bool) {}                         // on the anti-drone device
    virtual void set_team_color(Color color) = 0;
    // From the eyes it belongs to; its shadow stays. What it holds changes: say so each frame.
    virtual void hide_body(bool is_hidden);
    // Souvenirs on the uniform instead of those before; `badges`: as Andenken writes them. The colour is that of a
    // hologram generator among them.
    void wear_badges(
        const Andenken& catalog, const std::string& badges, Color team_color = WHITE, bool has_shock_holo = false);

    // In the world, where the last picture showed them.
    virtual Vector3 hand() const = 0;   // the right one
    virtual Vector3 muzzle() const = 0; // of the weapon that is shown; else the hand
    virtual Vector3 eye() const = 0;

protected:
    using Node3D::Node3D;
};

void set_shadow(Node& node, Visual::Shadow shadow); // of all that hangs below
