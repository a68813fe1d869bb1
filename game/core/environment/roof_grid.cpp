#include "game/core/environment/roof_grid.h"

#include "physics/physics_world.h"

#include <cmath>

RoofGrid::RoofGrid(double reach, double cell, int rays_at_once)
    : _cell(cell)
    , _size(static_cast<int>(std::ceil(2 * reach / cell)))
    , _rays_at_once(rays_at_once)
    , _slots(static_cast<std::size_t>(_size * _size))
    , _heights(_slots.size(), UNKNOWN)
    , _picture(share<Texture>())
{
    _picture->is_smooth = _picture->has_mipmaps = false;
    _picture->set_table({_size, _size, _heights});
}

std::size_t RoofGrid::_slot(int column, int row) const
{
    auto within = [this](int value) { return (value % _size + _size) % _size; };
    return static_cast<std::size_t>(within(row) * _size + within(column));
}

void RoofGrid::update(const Node& where, Vector3 eye)
{
    constexpr float ABOVE = 45, DEEP = 90;
    constexpr int WORLD_LAYER = 1;
    const int column = static_cast<int>(std::floor(eye.x / _cell)), row = static_cast<int>(std::floor(eye.z / _cell));
    if (column == _column && row == _row && !_is_pending)
        return;
    _column = column;
    _row = row;
    _is_pending = false;
    int rays = 0;
    bool is_changed = false;
    for (int r = row - _size / 2; r < row - _size / 2 + _size; ++r)
        for (int c = column - _size / 2; c < column - _size / 2 + _size; ++c) {
            const std::size_t number = _slot(c, r);
            Slot& slot = _slots[number];
            if (slot.is_known && slot.column == c && slot.row == r)
                continue;
            if (rays == _rays_at_once) {
                _is_pending = true;
                is_changed |= _heights[number] != UNKNOWN;
                _heights[number] = UNKNOWN; // not the height of the place that had this pixel before
                slot.is_known = false;
                continue;
            }
            const Vector3 from{
                static_cast<float>((c + 0.5) * _cell), eye.y + ABOVE, static_cast<float>((r + 0.5) * _cell)};
            const RayHit hit = physics(where).ray(from, from - UP * DEEP, WORLD_LAYER);
            _heights[number] = hit ? hit.point.y : OPEN_SKY;
            slot = {c, r, true};
            ++rays;
            is_changed = true;
        }
    if (is_changed)
        _picture->set_table({_size, _size, _heights});
}
