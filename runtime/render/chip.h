#pragma once

#include "render/draw_list.h"
#include "render/gpu_textures.h"
#include "render/picture_buffer.h"
#include "render/programs.h"
#include "render/render_settings.h"

struct FrameBlock;
class LightList;

// What the renderer keeps on the graphics chip, and the few ways in which it draws.
class Chip {
public:
    Chip();
    ~Chip();

    // --- Once for each picture, before drawing
    void send(const FrameBlock& block, const LightList& lights, const FrameStreams& streams);

    // --- Draws go where a frame buffer is bound
    void draw(const std::vector<DrawList::Draw>& draws, const Matrix4& clip_from_middle, Vector3 middle,
        const PassStyle& pass);
    void use(const Material& material, const Program& program, bool is_depth_only = false);
    void draw_flat(const std::vector<DrawList::Draw>& draws); // as the last picture's camera saw them
    void draw_whole(const Program& program);                  // one triangle over the whole picture
    // A step of post.glsl from one or two textures to a buffer.
    void step(
        const char* switches, const PictureBuffer& to, unsigned from, FourFloats numbers = {}, unsigned second = 0);
    void flush(int triangles);        // after each draw
    void end_stage(const char* name); // when stages are timed
    static void bind(int unit, unsigned texture);

    Programs programs;
    GpuTextures textures;
    unsigned instances = 0;
    GpuMeshes meshes;
    RenderFigures figures;
    bool is_software = false;
    bool times_stages = false;
    bool has_bright_light = true; // pictures with light beyond white; some phones have none

private:
    void _draw_instances(const DrawList::Draw& draw);

    unsigned _frame = 0, _lamps = 0, _grid = 0, _bones = 0, _no_corners = 0, _coarse = 0;
    int _waiting_triangles = 0;
    std::vector<std::pair<int, int>> _given_before; // Program::given, kept for its memory
    double _stage_began = 0;
};
