#include "render/lamp_shadows.h"

#include "render/chip.h"
#include "render/light_list.h"

#include <algorithm>
#include <epoxy/gl.h>

static constexpr int SIDES = 6;
static constexpr float NEAREST = 0.05f; // also in surface.glsl

static Matrix4 clip_from_world(Vector3 lamp, float range, int side)
{
    static const Vector3 AHEAD[SIDES] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, -1}, {0, 0, 1}};
    // Two pixels more than a right angle at each edge: the softening looks beyond it.
    constexpr float HALF = LampShadows::SIZE / (LampShadows::SIZE - 4.f);
    const Vector3 ahead = AHEAD[side], up = ahead.y == 0 ? UP : Vector3{0, 0, 1};
    return Matrix4::perspective(-HALF, HALF, -HALF, HALF, NEAREST, range)
        * Matrix4::from(Transform::looking(lamp, lamp + ahead, up).inverse());
}

// The others shine through walls, so those that stay keep theirs.
void LampShadows::_assign_rows(LightList& lights)
{
    std::vector<LightList::ShadowLamp>& lamps = lights.with_shadow;
    if (lamps.size() > MOST) {
        std::nth_element(lamps.begin(), lamps.begin() + MOST, lamps.end(),
            [](const auto& a, const auto& b) { return a.importance > b.importance; });
        lamps.resize(MOST);
    }
    bool is_taken[MOST] = {};
    auto take = [&](LightList::ShadowLamp& lamp, int row) {
        is_taken[row] = true;
        lights.shadow_rows[std::size_t(lamp.number)] = static_cast<unsigned>(row) + 1;
        lamp.row = row;
    };
    for (LightList::ShadowLamp& lamp : lamps)
        for (int row = 0; row < MOST; ++row)
            if (_rows[row].light == lamp.light && !is_taken[row])
                take(lamp, row);
    for (LightList::ShadowLamp& lamp : lamps) {
        if (lamp.row < 0)
            take(lamp, static_cast<int>(std::find(is_taken, is_taken + MOST, false) - is_taken));
        Row& row = _rows[lamp.row];
        if (row.light != lamp.light || row.place != lamp.place || row.range != lamp.light->range)
            row = {lamp.light, lamp.place, lamp.light->range, {}};
    }
}

void LampShadows::choose(
    LightList& lights, const SceneList& things, const DrawList::Eye& eye, GpuMeshes& meshes, FrameStreams& streams)
{
    _waiting.clear();
    _assign_rows(lights);
    std::vector<const Placed*> near;
    for (const LightList::ShadowLamp& lamp : lights.with_shadow) {
        Row& row = _rows[lamp.row];
        near.clear();
        things.find([&row](const Box3& box) { return box.distance(row.place) < row.range; },
            [&near](const Placed& thing) { near.push_back(&thing); });
        for (int side = 0; side < SIDES; ++side) {
            const Matrix4 matrix = clip_from_world(row.place, row.range, side);
            const std::size_t before = streams.instances.size();
            DrawList list({eye.place, Frustum(matrix), eye.layers, true}, meshes, streams);
            for (const Placed* thing : near)
                if (list.eye.frustum.sees(thing->box))
                    list.choose(*thing);
            list.finish();
            const std::uint64_t digest = list.digest();
            if (digest == row.shown[side]) {
                streams.instances.resize(before);
                continue;
            }
            row.shown[side] = digest;
            _waiting.push_back({lamp.row, side, matrix, std::move(list)});
        }
    }
}

void LampShadows::draw(Chip& chip)
{
    if (!_waiting.empty() && !_picture.texture())
        _picture.make(SIZE * SIDES, SIZE * MOST);
    Chip::bind(Programs::LAMP_SHADOW, 0);
    for (const Waiting& picture : _waiting) {
        _picture.use(picture.side * SIZE, picture.row * SIZE, SIZE);
        chip.draw(picture.list.solid, picture.clip_from_world, {}, {.is_depth_only = true});
    }
    glDisable(GL_SCISSOR_TEST);
    _waiting.clear();
    Chip::bind(Programs::LAMP_SHADOW, _picture.texture());
}
