#pragma once

#include "base/color.h"
#include "base/function.h"
#include "base/owned.h"
#include "render/view_of.h"
#include "scene/group.h"
#include "scene/node3d.h"

// Text in the world. It lies on the finished picture at the window's resolution, so it is sharp and its colours are
// exact.
class Label3D : public Node3D {
public:
    explicit Label3D(std::string name = "", std::string text = "");
    ~Label3D() override;

    std::string text; // "\n" breaks lines
    float size = 40;  // pixels of the letters
    float metres_per_pixel = 0.005f;
    Color color = WHITE;
    float outline = 0; // whole width in pixels; half of it shows
    Color outline_color = BLACK;
    float spacing = 0; // between letters, in pixels
    bool is_bold = false;
    enum Align { LEFT, CENTRE, RIGHT } align = CENTRE;

    enum Facing { CAMERA, FIXED }; // FIXED: read from its +z, unseen from behind
    Facing facing = CAMERA;
    bool is_lit = false; // dark at night, as paint on a sign
    bool is_two_sided = false;
    bool keeps_screen_size = false;        // as large as one metre away
    float grows_until = 0;                 // metres; nearer it keeps its size on the screen. 0: it always grows
    static constexpr float OVER_HEADS = 4; // so near a name can be read; larger it would hide who bears it
    bool tests_depth = true;               // false: seen through walls
    unsigned layers = 1;
    float to = 0, fade = 0; // gone beyond that distance

private:
    friend class LabelPainter;
    friend float text_width(const Label3D& label);
    struct Lines;
    const Lines& _lines() const;

    ViewOf _view;
    Owned<Lines> _laid_out; // of the last picture
};

inline const Group<Label3D> LABELS{"labels"};

// Text lies above everything that one sees through. Who fills the air, as smoke does, says which signs it hides.
struct HiddenSigns {
    Function<bool(Vector3 eye, Vector3 sign)> is_hidden;
};

// Width in metres, for boards that must hold it.
float text_width(const Label3D& label);
