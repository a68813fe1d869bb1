#pragma once

#include "render/depth_picture.h"
#include "render/lens.h"

// What the sun sees, up to three maps side by side in one texture, each for what is further away. They stay from frame
// to frame: the far ones cost most and change least, so they are drawn anew only now and then.
class ShadowMaps {
public:
    void begin(int count, int size); // a frame; 0: without shadows
    // Whether this map must be drawn; else the one of an earlier frame stands.
    bool renew(int number, const Lens& lens, Vector3 to_sun, float from, float to, float farthest);
    const ShadowMap& operator[](int number) const { return _maps[number].map; }
    void use(int number) const { _picture.use(number * _size, 0, _size); } // the next draws go there

    int count() const { return _count; }
    int size() const { return _size; }
    unsigned texture() const { return _picture.texture(); }

private:
    struct Kept {
        ShadowMap map;
        Vector3 to_sun;
        float from = 0, to = 0;
        int age = -1; // frames since it was drawn; -1: never
    };
    Kept _maps[3];
    int _count = 0, _size = 0;
    DepthPicture _picture;
};
