#pragma once

#include "render/chip.h"
#include "render/environment.h"
#include "render/frame_block.h"
#include "render/label_painter.h"
#include "render/lamp_shadows.h"
#include "render/lens.h"
#include "render/light_list.h"
#include "render/outlook.h"
#include "render/shadow_maps.h"

class Camera;

// Each lamp that one passes may bring a new kind of light or be the last of its kind, and with that new programs for
// all that is in view. So a kind counts for a minute longer than it is there.
class LastingKind {
public:
    bool operator()(bool is_there, double now)
    {
        if (is_there)
            _until = now + 60;
        return now < _until;
    }

private:
    double _until = 0;
};

// The buffers of one picture; they stay from frame to frame.
struct ViewBuffers {
    SceneList things;
    Outlook outlook;
    ShadowMaps shadows;
    LampShadows lamp_shadows;
    PictureBuffer scene, behind, sky, corners[2], mirrors[2], toned, smoothed, finished, filtered, glow[5];
    LastingKind spots, lamps_with_shadow, layers;
};

// Draws one picture of one world: chooses, sends, draws shadows and scene, and makes a picture of the light.
class ViewPass {
public:
    ViewPass(Chip& chip, LabelPainter& labels, Tree& tree, ViewBuffers& buffers, const OffscreenView* view,
        const Camera& camera, const Environment& air);
    void draw();
    const std::vector<DrawList::Draw>& solid() const { return _seen.solid; }

    // Of the window's programs where one does for every hour and weather.
    static PassStyle whole_style(const RenderSettings& settings, const Chip& chip);

private:
    struct Steps { // what a quality costs
        int shadow_maps, shadow_size, detail;
        bool has_bright_light, smooths_edges, has_lamp_shadows;
    };
    static PassStyle _whole_style(const Steps& steps);
    static Steps _steps_of(const RenderSettings& settings, const Chip& chip, bool is_window);
    void _describe_air();
    void _describe_sun();
    void _describe_shade();
    void _pack_for_pixels();
    void _choose();
    void _draw_shadows();
    void _draw_scene();
    void _keep_depth();
    void _draw_sky(const PassStyle& style, const char* part = "");
    bool _has_soft_sky() const;
    void _finish_picture();
    void _find_corners();
    void _light_to_colors(const PictureBuffer& to);
    void _draw_labels();
    void _apply_filters();

    Chip& _chip;
    LabelPainter& _labels;
    Tree& _tree;
    ViewBuffers& _buffers;
    const OffscreenView* _view; // none: the window
    const OffscreenView* _world;
    const Camera& _camera;
    const Environment& _air;
    const RenderSettings& _settings;
    const Steps _steps;
    float _sunshine = 0; // as bright as it makes a white thing
    bool _has_mirrors = false;
    const Lens _lens;

    FrameBlock _block;
    LightList _lights;
    FrameStreams _streams;
    struct ShadowList {
        int number;
        DrawList list;
    };
    std::vector<ShadowList> _shadow_lists; // of the maps that are drawn in this frame
    DrawList _seen;
};
