#pragma once

#include "base/color.h"
#include "base/owned.h"
#include "game/screen/sight/sight_filter.h"
#include "game/screen/sight/sight_paint.h"
#include "scene/node3d.h"

class Camera;
class Environment;
class Label;
class PlayerCharacter;
struct ItemType;

// The goggles on the helmet of this program's player: night view, heat, enemies. Nobody else learns of it.
class SightGear : public Node {
public:
    SightGear();
    ~SightGear() override;

    static std::vector<SightMode> modes_of(const ItemType& type); // in the order in which they are switched
    static float glare_size(float distance);
    static float dome_size(float distance, float half_view); // half_view: half the picture's height, one metre ahead

    bool is_available() const; // worn, and one looks through it
    SightMode mode() const { return _mode; }
    void next_mode();
    Color plaque_color(Color usual) const; // of names: they would give away who is who
    Jamming jamming(const Camera& eye) const;

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    const ItemType* _device() const;
    Camera* _own_eye() const; // nothing while the player looks through another camera
    void _set_mode(SightMode mode);
    void _show(bool is_shown);
    void _paint();
    void _restore();

    SightMode _mode = SightMode::OFF;
    bool _is_suspended = false; // while it looks elsewhere
    double _until_paint = 0;
    SightPaint _coats;
    Owned<Environment> _air; // of no world: only the player's camera carries it
    SightFilter* _filter = nullptr;
    Label* _label = nullptr;
};
