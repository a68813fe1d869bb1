#include "render/letter_field.h"

#include "gui/painter.h"

#include <algorithm>
#include <cmath>
#include <epoxy/gl.h>
#include <unordered_map>

struct LetterField::Known {
    std::unordered_map<unsigned, Letter> letters;
};

LetterField::LetterField() : _known(make<Known>()), _pixels(static_cast<std::size_t>(WIDTH) * HEIGHT) {}

LetterField::~LetterField()
{
    if (_texture)
        glDeleteTextures(1, &_texture);
}

// Squared distance of each place in a row to the nearest zero, exact: the lower envelope of parabolas (Felzenszwalb).
static void spread(float* values, int count, int step)
{
    std::vector<float> at(static_cast<std::size_t>(count)), border(static_cast<std::size_t>(count) + 1);
    std::vector<int> centre(static_cast<std::size_t>(count));
    std::size_t top = 0;
    auto meet = [&](int a, int b) {
        return (values[a * step] + static_cast<float>(a * a) - values[b * step] - static_cast<float>(b * b))
            / static_cast<float>(2 * (a - b));
    };
    border[0] = -1e20f;
    border[1] = 1e20f;
    for (int i = 1; i < count; ++i) {
        float cut = meet(i, centre[top]);
        while (cut <= border[top] && top > 0)
            cut = meet(i, centre[--top]);
        centre[++top] = i;
        border[top] = cut;
        border[top + 1] = 1e20f;
    }
    top = 0;
    for (int i = 0; i < count; ++i) {
        while (border[top + 1] < static_cast<float>(i))
            ++top;
        const int away = i - centre[top];
        at[static_cast<std::size_t>(i)] = static_cast<float>(away * away) + values[centre[top] * step];
    }
    for (int i = 0; i < count; ++i)
        values[i * step] = at[static_cast<std::size_t>(i)];
}

static void spread(std::vector<float>& values, int width, int height)
{
    for (int x = 0; x < width; ++x)
        spread(&values[static_cast<std::size_t>(x)], height, width);
    for (int y = 0; y < height; ++y)
        spread(&values[static_cast<std::size_t>(y) * static_cast<std::size_t>(width)], width, 1);
}

LetterField::Letter LetterField::_make(const FontBook::Letter& letter)
{
    constexpr int FINER = 4; // drawn larger first, else corners turn round
    const FontBook::Coverage drawn = Painter::fonts().coverage(letter, SIZE * FINER);
    if (!drawn.width)
        return {};
    auto down = [](int v) { return static_cast<int>(std::floor(static_cast<float>(v) / FINER)); };
    const int left = down(drawn.left) - REACH, top = -down(-drawn.top) + REACH;
    const int width = -down(-drawn.left - drawn.width) + REACH - left;
    const int height = top - down(drawn.top - drawn.height) + REACH;

    const int wide = width * FINER, high = height * FINER;
    std::vector<float> inside(static_cast<std::size_t>(wide * high), 1e9f), outside(inside.size(), 0.f);
    for (int y = 0; y < drawn.height; ++y)
        for (int x = 0; x < drawn.width; ++x) {
            const float share = static_cast<float>(drawn.share[static_cast<std::size_t>(y * drawn.width + x)]) / 255;
            if (share <= 0)
                continue;
            const int row = y + top * FINER - drawn.top, column = x + drawn.left - left * FINER;
            const auto at = static_cast<std::size_t>(row * wide + column);
            const float less = std::max(0.f, 0.5f - share), more = std::max(0.f, share - 0.5f);
            inside[at] = share >= 1 ? 0 : less * less;
            outside[at] = share >= 1 ? 1e9f : more * more;
        }
    spread(inside, wide, high);
    spread(outside, wide, high);

    if (_x + width + 1 > WIDTH) {
        _x = 1;
        _y += _row + 1;
        _row = 0;
    }
    if (_y + height + 1 > HEIGHT)
        return {}; // hundreds of letters are in it by then
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            float distance = 0; // of the four middle places
            for (int k = 0; k < 4; ++k) {
                const auto at = static_cast<std::size_t>((y * FINER + 1 + k / 2) * wide + x * FINER + 1 + k % 2);
                distance += std::sqrt(outside[at]) - std::sqrt(inside[at]);
            }
            const float share = 127.5f + distance / (4 * FINER) / REACH * 127.5f;
            _pixels[static_cast<std::size_t>((_y + y) * WIDTH + _x + x)]
                = static_cast<unsigned char>(std::clamp(share, 0.f, 255.f));
        }
    const float em = 1.f / SIZE;
    Letter out{static_cast<float>(left) * em, static_cast<float>(top) * em, static_cast<float>(width) * em,
        static_cast<float>(height) * em, static_cast<float>(_x) / WIDTH, static_cast<float>(_y) / HEIGHT,
        static_cast<float>(width) / WIDTH, static_cast<float>(height) / HEIGHT};
    _x += width + 1;
    _row = std::max(_row, height);
    _has_news = true;
    return out;
}

const LetterField::Letter& LetterField::letter(const FontBook::Letter& letter)
{
    const unsigned key = letter.id | static_cast<unsigned>(letter.face) << 24;
    auto known = _known->letters.find(key);
    if (known == _known->letters.end())
        known = _known->letters.emplace(key, _make(letter)).first;
    return known->second;
}

unsigned LetterField::texture()
{
    if (!_texture) {
        glGenTextures(1, &_texture);
        glBindTexture(GL_TEXTURE_2D, _texture);
        for (unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    }
    glBindTexture(GL_TEXTURE_2D, _texture);
    if (_has_news) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, WIDTH, HEIGHT, 0, GL_RED, GL_UNSIGNED_BYTE, _pixels.data());
    }
    _has_news = false;
    return _texture;
}
