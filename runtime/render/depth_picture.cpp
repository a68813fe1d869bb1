#include "render/depth_picture.h"

#include <epoxy/gl.h>
#include <initializer_list>

DepthPicture::~DepthPicture()
{
    if (!_texture)
        return;
    glDeleteTextures(1, &_texture);
    glDeleteFramebuffers(1, &_frame_buffer);
}

void DepthPicture::make(int width, int height)
{
    if (!_texture) {
        glGenTextures(1, &_texture);
        glGenFramebuffers(1, &_frame_buffer);
    }
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _texture);
    glTexImage2D(
        GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, width, height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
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

void DepthPicture::use(int x, int y, int size) const
{
    glBindFramebuffer(GL_FRAMEBUFFER, _frame_buffer);
    glViewport(x, y, size, size);
    glEnable(GL_SCISSOR_TEST); // a viewport alone doesn't keep all pixels inside, nor does it bound clearing
    glScissor(x, y, size, size);
    glClear(GL_DEPTH_BUFFER_BIT);
}
