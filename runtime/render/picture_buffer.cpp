#include "render/picture_buffer.h"

#include "base/text.h"

#include <epoxy/gl.h>
#include <utility>

static unsigned new_texture(int filter)
{
    unsigned id = 0;
    glGenTextures(1, &id);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, id);
    for (unsigned kind : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, kind, filter);
    for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    return id;
}

void PictureBuffer::fit(int new_width, int new_height, Format format, bool has_depth)
{
    new_width = new_width > 0 ? new_width : 1;
    new_height = new_height > 0 ? new_height : 1;
    if (frame_buffer && width == new_width && height == new_height && _format == format && !depth == !has_depth)
        return;
    free();
    width = new_width;
    height = new_height;
    _format = format;
    color = new_texture(GL_LINEAR);
    glTexImage2D(GL_TEXTURE_2D, 0, format == BYTES ? GL_RGBA8 : GL_RGBA16F, width, height, 0, GL_RGBA,
        format == BYTES ? GL_UNSIGNED_BYTE : GL_HALF_FLOAT, nullptr);
    if (has_depth) {
        depth = new_texture(GL_NEAREST);
        glTexImage2D(
            GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, width, height, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    }
    glGenFramebuffers(1, &frame_buffer);
    glBindFramebuffer(GL_FRAMEBUFFER, frame_buffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
    if (depth)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        warn("Die Grafik kann kein Bild dieser Art zeichnen (%d x %d).", width, height);
}

void PictureBuffer::free()
{
    if (frame_buffer)
        glDeleteFramebuffers(1, &frame_buffer);
    for (unsigned* texture : {&color, &depth})
        if (*texture)
            glDeleteTextures(1, texture);
    frame_buffer = color = depth = 0;
}

void PictureBuffer::use() const
{
    glBindFramebuffer(GL_FRAMEBUFFER, frame_buffer);
    glViewport(0, 0, width, height);
}

void PictureBuffer::swap(PictureBuffer& other)
{
    std::swap(frame_buffer, other.frame_buffer);
    std::swap(color, other.color);
    std::swap(depth, other.depth);
    std::swap(width, other.width);
    std::swap(height, other.height);
    std::swap(_format, other._format);
}

void PictureBuffer::copy_to(const PictureBuffer& other) const { _copy_to(other, GL_COLOR_BUFFER_BIT); }
void PictureBuffer::copy_depth_to(const PictureBuffer& other) const { _copy_to(other, GL_DEPTH_BUFFER_BIT); }

void PictureBuffer::_copy_to(const PictureBuffer& other, unsigned part) const
{
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame_buffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.frame_buffer);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, part, GL_NEAREST);
}
