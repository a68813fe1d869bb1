#pragma once

#include "render/depth_picture.h"
#include "render/draw_list.h"

#include <cstdint>

class Chip;
class LightList;
class PointLight;

// What the lamps see that cast shadows: a row of six pictures each, along the axes. A picture is only drawn anew when
// it would show something else; most lamps hang in rooms where nothing moves.
class LampShadows {
public:
    static constexpr int MOST = 16, SIZE = 256; // both also in surface.glsl

    // Gives the most important lamps their rows, and chooses what must be drawn.
    void choose(
        LightList& lights, const SceneList& things, const DrawList::Eye& eye, GpuMeshes& meshes, FrameStreams& streams);
    void draw(Chip& chip); // after the streams are sent

private:
    struct Row {
        const PointLight* light = nullptr;
        Vector3 place;
        float range = 0;
        std::uint64_t shown[6] = {}; // what each picture shows: DrawList::digest
    };
    struct Waiting {
        int row, side;
        Matrix4 clip_from_world;
        DrawList list;
    };
    void _assign_rows(LightList& lights);

    Row _rows[MOST];
    std::vector<Waiting> _waiting;
    DepthPicture _picture;
};
