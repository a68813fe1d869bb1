#include "render/shadow_maps.h"

#include <epoxy/gl.h>
#include <initializer_list>

ShadowMaps::~ShadowMaps()
{
    if (!_texture)
        return;
    glDeleteTextures(1, &_texture);
    glDeleteFramebuffers(1, &_frame_buffer);
}

void ShadowMaps::begin(int count, int size)
{
    const bool fits = count == _count && (size == _size || !count);
    _count = count;
    if (fits || !count)
        return;
    _size = size;
    for (Kept& kept : _maps)
        kept.age = -1;
    if (!_texture) {
        glGenTextures(1, &_texture);
        glGenFramebuffers(1, &_frame_buffer);
    }
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _texture);
    glTexImage2D(
        GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size * count, size, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    for (unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glBindFramebuffer(GL_FRAMEBUFFER, _frame_buffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _texture, 0);
    const unsigned none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
}

bool ShadowMaps::renew(int number, const Lens& lens, Vector3 to_sun, float from, float to)
{
    Kept& kept = _maps[number];
    const ShadowMap now = shadow_map(lens, to_sun, from, to, number, _count, _size);
    const int most = number == 0 ? 0 : number == 1 ? 1 : 3; // frames that a map may be old
    const bool still_fits = kept.from == from && kept.to == to && kept.to_sun.distance(to_sun) < 1e-4f
        && kept.map.middle.distance(now.middle) < now.radius * 0.08f;
    if (kept.age >= 0 && kept.age < most && still_fits) {
        ++kept.age;
        return false;
    }
    kept = {now, to_sun, from, to, 0};
    return true;
}

void ShadowMaps::use(int number) const
{
    glBindFramebuffer(GL_FRAMEBUFFER, _frame_buffer);
    glViewport(number * _size, 0, _size, _size);
    glEnable(GL_SCISSOR_TEST); // a viewport alone doesn't keep all pixels inside, nor does it bound clearing
    glScissor(number * _size, 0, _size, _size);
    glClear(GL_DEPTH_BUFFER_BIT);
}
