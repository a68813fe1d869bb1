#include "models/pixels.h"

#include "base/text.h"
#include "files/file.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include <png.h>
#include <webp/decode.h>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_NO_STDIO
#define STBI_ONLY_JPEG
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

static unsigned char byte(float value) { return static_cast<unsigned char>(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); }

Pixels::Pixels(int width, int height, Color color)
    : width(std::max(width, 0))
    , height(std::max(height, 0))
    , rgba(std::size_t(this->width) * this->height * 4)
{
    if (color.a > 0 || !(color == CLEAR))
        fill(0, 0, width, height, color);
}

Color Pixels::at(int x, int y) const
{
    if (is_empty())
        return CLEAR;
    x = std::clamp(x, 0, width - 1);
    y = std::clamp(y, 0, height - 1);
    const unsigned char* p = &rgba[(std::size_t(y) * width + x) * 4];
    return {p[0] / 255.0, p[1] / 255.0, p[2] / 255.0, p[3] / 255.0};
}

void Pixels::set(int x, int y, Color color)
{
    if (x < 0 || y < 0 || x >= width || y >= height)
        return;
    unsigned char* p = &rgba[(std::size_t(y) * width + x) * 4];
    p[0] = byte(color.r);
    p[1] = byte(color.g);
    p[2] = byte(color.b);
    p[3] = byte(color.a);
}

void Pixels::fill(int x, int y, int wide, int high, Color color)
{
    for (int row = std::max(y, 0); row < std::min(y + high, height); ++row)
        for (int column = std::max(x, 0); column < std::min(x + wide, width); ++column)
            set(column, row, color);
}

Pixels Pixels::part(int x, int y, int wide, int high) const
{
    int left = std::clamp(x, 0, width), top = std::clamp(y, 0, height);
    Pixels out(std::clamp(x + wide, left, width) - left, std::clamp(y + high, top, height) - top);
    for (int row = 0; row < out.height; ++row)
        std::memcpy(&out.rgba[std::size_t(row) * out.width * 4], &rgba[(std::size_t(top + row) * width + left) * 4],
            std::size_t(out.width) * 4);
    return out;
}

Pixels Pixels::halved() const
{
    Pixels out(std::max(1, width / 2), std::max(1, height / 2));
    for (int y = 0; y < out.height; ++y)
        for (int x = 0; x < out.width; ++x) {
            int sum[4] = {}, weight = 0;
            for (int k = 0; k < 4; ++k) {
                int from_x = std::min(width - 1, x * 2 + (k & 1)), from_y = std::min(height - 1, y * 2 + (k >> 1));
                const unsigned char* p = &rgba[(std::size_t(from_y) * width + from_x) * 4];
                int solid = p[3] + 1;
                weight += solid;
                for (int c = 0; c < 3; ++c)
                    sum[c] += p[c] * solid;
                sum[3] += p[3];
            }
            unsigned char* to = &out.rgba[(std::size_t(y) * out.width + x) * 4];
            for (int c = 0; c < 3; ++c)
                to[c] = static_cast<unsigned char>((sum[c] + weight / 2) / weight);
            to[3] = static_cast<unsigned char>((sum[3] + 2) / 4);
        }
    return out;
}

Pixels decode_picture(std::string_view file, const std::string& name)
{
    constexpr int MOST = 16384; // a damaged or hostile file must not ask for all memory
    auto* data = reinterpret_cast<const unsigned char*>(file.data());
    Pixels out;
    int width = 0, height = 0, channels = 0;
    if (file.size() > 12 && file.substr(8, 4) == "WEBP") {
        if (WebPGetInfo(data, file.size(), &width, &height) && width <= MOST && height <= MOST) {
            out = Pixels(width, height);
            if (!WebPDecodeRGBAInto(data, file.size(), out.rgba.data(), out.rgba.size(), width * 4))
                out = {};
        }
    } else if (file.starts_with("\x89PNG")) { // straight to where it belongs: the night sky would be there three times
        png_image png{};
        png.version = PNG_IMAGE_VERSION;
        if (png_image_begin_read_from_memory(&png, data, file.size()) && png.width <= MOST && png.height <= MOST) {
            png.format = PNG_FORMAT_RGBA;
            out = Pixels(static_cast<int>(png.width), static_cast<int>(png.height));
            if (!png_image_finish_read(&png, nullptr, out.rgba.data(), 0, nullptr))
                out = {};
        }
        png_image_free(&png);
    } else if (stbi_info_from_memory(data, static_cast<int>(file.size()), &width, &height, &channels) && width <= MOST
        && height <= MOST) {
        if (unsigned char* pixels
            = stbi_load_from_memory(data, static_cast<int>(file.size()), &width, &height, &channels, 4)) {
            out.width = width;
            out.height = height;
            out.rgba.assign(pixels, pixels + std::size_t(width) * height * 4);
            stbi_image_free(pixels);
        }
    }
    if (out.is_empty())
        warn("Bild nicht lesbar: %s", name);
    return out;
}

Pixels read_picture(const std::string& path)
{
    std::string file;
    if (read_file(path, file))
        return decode_picture(file, path);
    warn("Bild fehlt: %s", path);
    return {};
}

bool write_png(const std::string& path, const Pixels& picture)
{
    make_folder(folder_of(path));
    std::vector<unsigned char> packed(picture.rgba.size() / 4 * 3);
    for (std::size_t from = 0, to = 0; to < packed.size(); ++from)
        if (from % 4 != 3)
            packed[to++] = picture.rgba[from];
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(picture.width);
    png.height = static_cast<png_uint_32>(picture.height);
    png.format = PNG_FORMAT_RGB;
    png.flags = PNG_IMAGE_FLAG_FAST; // a third of the time, a larger file
    return !picture.is_empty() && png_image_write_to_file(&png, path.c_str(), 0, packed.data(), 0, nullptr);
}
