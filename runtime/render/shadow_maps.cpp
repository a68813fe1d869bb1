#include "render/shadow_maps.h"

void ShadowMaps::begin(int count, int size)
{
    const bool fits = count == _count && (size == _size || !count);
    _count = count;
    if (fits || !count)
        return;
    _size = size;
    for (Kept& kept : _maps)
        kept.age = -1;
    _picture.make(size * count, size);
}

bool ShadowMaps::renew(int number, const Lens& lens, Vector3 to_sun, float from, float to, float farthest)
{
    Kept& kept = _maps[number];
    const ShadowMap now = shadow_map(lens, to_sun, from, to, farthest, number, _count, _size);
    // Frames that a map may be old. The far one waits for a frame in which the middle one isn't drawn.
    const int most = number == 0 ? 0 : number == 1 ? 1 : _maps[1].age == 0 ? 4 : 3;
    const bool still_fits = kept.from == from && kept.to == to && kept.to_sun.distance(to_sun) < 1e-4f
        && kept.map.middle.distance(now.middle) < now.radius * 0.08f;
    if (kept.age >= 0 && kept.age < most && still_fits) {
        ++kept.age;
        return false;
    }
    kept = {now, to_sun, from, to, 0};
    return true;
}
