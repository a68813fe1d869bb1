#include "render/gpu_textures.h"

#include "base/side_by_side.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <epoxy/gl.h>
#include <mutex>
#include <thread>
#include <unordered_map>

// Pictures are sent while others are being drawn with: no program looks here, so those keep theirs.
constexpr unsigned LOADING = GL_TEXTURE31;

struct GpuTextures::Entry {
    Shared<Texture> texture;
    int version = -1;
    unsigned id = 0;
    bool is_foreign = false;
};

// A picture on its way to the chip.
struct GpuTextures::Job {
    Shared<Texture> texture;
    Pixels own; // of a file that nobody else has read
    std::vector<Pixels> levels;
    std::vector<unsigned char> few; // the first channels, when the others follow from them: the night sky is large
    struct Coarse {
        int width, height;
        std::vector<std::uint16_t> colors;
    };
    std::vector<Coarse> coarse; // all levels, in half the room
    int channels = 4, width = 1, height = 1;

    void make_ready(bool is_software, bool is_es); // in any thread
    void make_levels();                            // the same: for send_part()

    unsigned id = 0; // none: nothing was sent yet
    std::size_t level = 0;
    int row = 0;
    bool send_part(); // true when all is there
};

struct GpuTextures::Store {
    std::unordered_map<const Texture*, Entry> textures;
    struct Ahead {
        Job job;
        std::atomic<bool> is_done = false;
        bool is_awaited = true; // else white stands in for it
        std::thread reader;
        void wait()
        {
            if (reader.joinable())
                reader.join();
        }
        ~Ahead() { wait(); }
    };
    std::unordered_map<const Texture*, Owned<Ahead>> ahead;
};

namespace {

struct Tile {
    int left, top, right, bottom;
};

template<class Change>
void each_alpha(Pixels& picture, const Tile& tile, const Change& change)
{
    for (int y = tile.top; y < std::min(tile.bottom, picture.height); ++y)
        for (int x = tile.left; x < std::min(tile.right, picture.width); ++x)
            change(picture.rgba[static_cast<std::size_t>(y * picture.width + x) * 4 + 3]);
}

double solid_share(Pixels& picture, const Tile& tile, float factor)
{
    int solid = 0, all = 0;
    each_alpha(picture, tile, [&](unsigned char alpha) {
        solid += static_cast<float>(alpha) * factor > 127.5f;
        ++all;
    });
    return static_cast<double>(solid) / std::max(all, 1);
}

// Averaging thins out leaves and grilles: in each part of a smaller level alpha is raised until as much of it is solid
// as in the level before, and a little more: twigs too fine to be seen one by one are a haze.
std::vector<Pixels> cut_out_levels(Pixels picture)
{
    constexpr int PART = 128, LEAST = 4; // pixels
    std::vector<Pixels> levels;
    levels.push_back(std::move(picture));
    Pixels smaller = levels[0].halved();
    for (int part = PART / 2; levels.back().width > 1 || levels.back().height > 1; part /= 2) {
        Pixels level = smaller;
        const int side = part < LEAST ? std::max(level.width, level.height) : part;
        for (int y = 0; y < level.height; y += side)
            for (int x = 0; x < level.width; x += side) {
                const Tile tile{x, y, x + side, y + side}, before{2 * x, 2 * y, 2 * (x + side), 2 * (y + side)};
                const double wanted = std::pow(solid_share(levels.back(), before, 1), 0.94);
                float low = 0.6f, high = 8; // what was solid all over stays so
                for (int i = 0; i < 12; ++i) {
                    const float middle = (low + high) / 2;
                    (solid_share(level, tile, middle) < wanted ? low : high) = middle;
                }
                each_alpha(level, tile, [low](unsigned char& alpha) {
                    alpha = static_cast<unsigned char>(std::min(255.f, static_cast<float>(alpha) * low));
                });
            }
        levels.push_back(std::move(level));
        smaller = smaller.halved();
    }
    return levels;
}

// One tiling noise for all materials: broad, fine, middle, leaves.
Pixels make_noise()
{
    constexpr int SIZE = 256;
    auto lattice = [](int x, int y, int cells, int seed) {
        auto k = static_cast<std::uint32_t>((x % cells + cells) % cells) * 374761393u
            + static_cast<std::uint32_t>((y % cells + cells) % cells) * 668265263u
            + static_cast<std::uint32_t>(seed) * 2246822519u;
        k = (k ^ k >> 13) * 1274126177u;
        return static_cast<float>((k ^ k >> 16) & 65535) / 65535;
    };
    auto layer = [&](int x, int y, int cells, int seed) {
        float u = static_cast<float>(x * cells) / SIZE, v = static_cast<float>(y * cells) / SIZE;
        int i = static_cast<int>(u), j = static_cast<int>(v);
        u -= static_cast<float>(i);
        v -= static_cast<float>(j);
        u = u * u * (3 - 2 * u);
        v = v * v * (3 - 2 * v);
        float top = std::lerp(lattice(i, j, cells, seed), lattice(i + 1, j, cells, seed), u);
        float bottom = std::lerp(lattice(i, j + 1, cells, seed), lattice(i + 1, j + 1, cells, seed), u);
        return std::lerp(top, bottom, v);
    };
    auto layers = [&](int x, int y, int cells, int count, int seed) {
        float sum = 0, share = 0.5f;
        for (int i = 0; i < count; ++i, share /= 2)
            sum += share * layer(x, y, cells << i, seed + i);
        return sum / (1 - share * 2);
    };
    Pixels out(SIZE, SIZE);
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x)
            out.set(x, y,
                {layers(x, y, 4, 5, 1) * 1.5 - 0.25, layers(x, y, 32, 3, 10), layers(x, y, 8, 4, 20) * 1.5 - 0.25,
                    layers(x, y, 32, 2, 40) * 1.8 - 0.4});
    return out;
}

unsigned new_texture(int filter_far, int filter_near, int edge)
{
    unsigned id = 0;
    glGenTextures(1, &id);
    glActiveTexture(LOADING);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter_far);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter_near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    return id;
}

bool is_solid(const Pixels& picture)
{
    for (std::size_t i = 3; i < picture.rgba.size(); i += 4)
        if (picture.rgba[i] != 255)
            return false;
    return true;
}

bool is_grey(const Pixels& picture)
{
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4)
        if (const unsigned char* p = &picture.rgba[i]; p[0] != p[1] || p[0] != p[2] || p[3] != 255)
            return false;
    return true;
}

std::vector<unsigned char> first_channels(int count, const Pixels& picture)
{
    const std::size_t wide = static_cast<std::size_t>(count);
    std::vector<unsigned char> values(picture.rgba.size() / 4 * wide);
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = picture.rgba[i / wide * 4 + i % wide];
    return values;
}

// Five, six and five bits. Neighbours are rounded differently, else skin and sky would get patches of green and red.
std::vector<std::uint16_t> coarse_colors(const Pixels& picture)
{
    static const auto ROUNDED = [] {
        constexpr int ORDER[] = {0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5};
        std::array<std::array<std::uint8_t, 256>, 32> out{};
        for (std::size_t i = 0; i < 32; ++i)
            for (std::size_t value = 0; value < 256; ++value)
                out[i][value] = static_cast<std::uint8_t>(
                    (value * (i < 16 ? 31 : 63) * 32 + static_cast<std::size_t>(ORDER[i % 16] * 2 + 1) * 255)
                    / (255 * 32));
        return out;
    }();
    std::vector<std::uint16_t> colors(picture.rgba.size() / 4);
    for (std::size_t y = 0, i = 0; y < static_cast<std::size_t>(picture.height); ++y)
        for (std::size_t x = 0; x < static_cast<std::size_t>(picture.width); ++x, ++i) {
            const unsigned char* p = &picture.rgba[i * 4];
            const std::size_t place = y % 4 * 4 + x % 4;
            colors[i] = static_cast<std::uint16_t>(
                ROUNDED[place][p[0]] << 11 | ROUNDED[16 + place][p[1]] << 5 | ROUNDED[place][p[2]]);
        }
    return colors;
}

void show_as_grey()
{
    const int channels[] = {GL_RED, GL_RED, GL_RED, GL_ONE};
    for (int i = 0; i < 4; ++i)
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R + static_cast<unsigned>(i), channels[i]);
}

void send_level(int level, const Pixels& pixels)
{
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexImage2D(
        GL_TEXTURE_2D, level, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
}

} // namespace

void GpuTextures::Job::make_ready(bool is_software, bool is_es)
{
    if (own.is_empty() && !texture->has_pixels())
        own = texture->read();
    if (is_software && (texture->is_rich || texture->is_cut_out) && own.width > 1024)
        own = own.halved();
    const Pixels& all = own.is_empty() ? texture->pixels() : own;
    if (all.is_empty())
        return;
    width = all.width;
    height = all.height;
    if (texture->is_cut_out && texture->has_mipmaps) {
        levels = cut_out_levels(all);
        own = {};
    } else if (texture->has_normals || (!own.is_empty() && is_grey(own))) {
        channels = texture->has_normals ? 2 : 1;
        few = first_channels(channels, all);
        own = {};
    } else if (is_software && !is_es && !texture->is_rich // GLES refuses them
        && (texture->is_only_shown || (!own.is_empty() && width > 1000)) && is_solid(all)) {
        for (Pixels level = own.is_empty() ? all : std::move(own);; level = level.halved()) {
            coarse.push_back({level.width, level.height, coarse_colors(level)});
            if (!texture->has_mipmaps || (level.width == 1 && level.height == 1))
                break;
        }
        own = {};
    }
}

void GpuTextures::Job::make_levels()
{
    if (own.is_empty() || !levels.empty())
        return;
    levels.push_back(std::move(own));
    own = {};
    while (texture->has_mipmaps && (levels.back().width > 1 || levels.back().height > 1))
        levels.push_back(levels.back().halved());
}

// At once, a poster as large as the town's map would hold up the picture for 60 ms.
bool GpuTextures::Job::send_part()
{
    constexpr int PIXELS = 1 << 18;
    if (levels.empty())
        return true;
    glActiveTexture(LOADING);
    if (!id) {
        glGenTextures(1, &id);
        glBindTexture(GL_TEXTURE_2D, id);
        for (std::size_t i = 0; i < levels.size(); ++i)
            glTexImage2D(GL_TEXTURE_2D, static_cast<int>(i), GL_RGBA8, levels[i].width, levels[i].height, 0, GL_RGBA,
                GL_UNSIGNED_BYTE, nullptr);
    }
    glBindTexture(GL_TEXTURE_2D, id);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    for (int left = PIXELS; left > 0 && level < levels.size();) {
        const Pixels& from = levels[level];
        const int rows = std::clamp(left / from.width, 1, from.height - row);
        glTexSubImage2D(GL_TEXTURE_2D, static_cast<int>(level), 0, row, from.width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
            &from.rgba[static_cast<std::size_t>(row) * static_cast<std::size_t>(from.width) * 4]);
        left -= rows * from.width;
        row += rows;
        if (row == from.height) {
            ++level;
            row = 0;
        }
    }
    return level == levels.size();
}

GpuTextures::GpuTextures() : _store(make<Store>()), _is_es(!epoxy_is_desktop_gl())
{
    _white = new_texture(GL_NEAREST, GL_NEAREST, GL_REPEAT);
    send_level(0, Pixels(1, 1, WHITE));
    _noise = new_texture(GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR, GL_REPEAT);
    send_level(0, make_noise());
    glGenerateMipmap(GL_TEXTURE_2D);
}

GpuTextures::~GpuTextures()
{
    for (auto& [texture, entry] : _store->textures)
        if (!entry.is_foreign)
            glDeleteTextures(1, &entry.id);
    glDeleteTextures(1, &_white);
    glDeleteTextures(1, &_noise);
}

void GpuTextures::forget_unused()
{
    for (auto i = _store->textures.begin(); i != _store->textures.end();)
        if (i->second.texture.holders() > 1) {
            ++i;
        } else {
            if (!i->second.is_foreign)
                glDeleteTextures(1, &i->second.id);
            i = _store->textures.erase(i);
        }
}

void GpuTextures::read_ahead(const Shared<Texture>& texture)
{
    if (texture->has_pixels() || _store->textures.count(texture.get()))
        return;
    Owned<Store::Ahead>& ahead = _store->ahead[texture.get()];
    if (ahead)
        return;
    ahead = make<Store::Ahead>();
    ahead->job.texture = texture;
    ahead->reader = std::thread([ahead = ahead.get(), is_software = is_software, is_es = _is_es] {
        static std::mutex one_after_the_other; // the night sky's pictures take much room until they are ready
        std::lock_guard guard(one_after_the_other);
        ahead->job.make_ready(is_software, is_es);
        if (!is_software)
            ahead->job.make_levels();
        ahead->is_done = true;
    });
}

void GpuTextures::prepare(const std::vector<const Shared<Texture>*>& textures)
{
    std::vector<Job> jobs;
    for (const Shared<Texture>* texture : textures) {
        const auto known = _store->textures.find(texture->get());
        const bool is_old = known != _store->textures.end() && known->second.version == (*texture)->version();
        const bool is_listed
            = std::any_of(jobs.begin(), jobs.end(), [&](const Job& job) { return job.texture == *texture; });
        if (!is_old && !is_listed && !(known != _store->textures.end() && known->second.is_foreign))
            jobs.emplace_back().texture = *texture;
    }
    // Many at once are a new map's. A poster that comes into view is read beside the main loop.
    constexpr std::size_t FEW = 4;
    if (!is_software && textures.size() > 1 && jobs.size() <= FEW)
        std::erase_if(jobs, [this](const Job& job) {
            if (!job.texture->path().empty())
                read_ahead(job.texture);
            const auto found = _store->ahead.find(job.texture.get());
            if (found == _store->ahead.end())
                return false;
            Store::Ahead& ahead = *found->second;
            ahead.is_awaited = ahead.is_done && ahead.job.send_part();
            return !ahead.is_awaited;
        });
    constexpr std::size_t AT_ONCE = 16; // unpacked, a whole map's pictures would take much room
    for (std::size_t first = 0; first < jobs.size(); first += AT_ONCE)
        _make(std::span(jobs).subspan(first, std::min(AT_ONCE, jobs.size() - first)));
}

void GpuTextures::_make(std::span<Job> jobs)
{
    side_by_side(jobs.size(), 1, [&](std::size_t i) {
        if (const auto ahead = _store->ahead.find(jobs[i].texture.get()); ahead != _store->ahead.end()) {
            ahead->second->wait();
            jobs[i] = std::move(ahead->second->job);
        } else {
            jobs[i].make_ready(is_software, _is_es);
        }
    });
    for (Job& job : jobs) {
        Entry& entry = _store->textures[job.texture.get()];
        if (job.id) {
            glDeleteTextures(1, &entry.id);
            entry.id = job.id;
        } else if (!entry.id) {
            glGenTextures(1, &entry.id);
        }
        entry.texture = job.texture;
        entry.version = job.texture->version();
        _send(job, entry.id);
        if (job.texture->is_only_shown)
            job.texture->drop_pixels();
        _store->ahead.erase(job.texture.get());
        job = {};
    }
}

void GpuTextures::_send(Job& job, unsigned id) const
{
    const Texture& texture = *job.texture;
    glActiveTexture(LOADING);
    glBindTexture(GL_TEXTURE_2D, id);
    const Texture::Table& table = texture.table();
    const bool has_mipmaps = texture.has_mipmaps && table.values.empty();
    // Between leaves nobody sees where a smaller level begins: a software renderer reads four pixels instead of eight.
    const int smooth = is_software && texture.is_cut_out ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
    const int far = has_mipmaps ? (texture.is_smooth ? smooth : GL_NEAREST_MIPMAP_NEAREST)
        : texture.is_smooth     ? GL_LINEAR
                                : GL_NEAREST;
    const int edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    const bool is_smooth = texture.is_smooth && table.values.empty();
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, table.values.empty() ? far : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, is_smooth ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    if (!table.values.empty()) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R32F, table.width, table.height, 0, GL_RED, GL_FLOAT, table.values.data());
        return;
    }
    if (has_mipmaps && !is_software && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, 4);
    if (job.id) {
        while (!job.send_part()) {}
        return;
    }
    if (!job.levels.empty()) {
        for (std::size_t i = 0; i < job.levels.size(); ++i)
            send_level(static_cast<int>(i), job.levels[i]);
        return;
    }
    if (!job.coarse.empty()) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 2);
        for (std::size_t i = 0; i < job.coarse.size(); ++i)
            glTexImage2D(GL_TEXTURE_2D, static_cast<int>(i), GL_RGB565, job.coarse[i].width, job.coarse[i].height, 0,
                GL_RGB, GL_UNSIGNED_SHORT_5_6_5, job.coarse[i].colors.data());
        return;
    }
    if (job.channels < 4) {
        if (job.channels == 1)
            show_as_grey();
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexImage2D(GL_TEXTURE_2D, 0, job.channels == 1 ? GL_R8 : GL_RG8, job.width, job.height, 0,
            job.channels == 1 ? GL_RED : GL_RG, GL_UNSIGNED_BYTE, job.few.data());
    } else {
        const Pixels& pixels = job.own.is_empty() ? texture.pixels() : job.own;
        send_level(0, pixels.is_empty() ? Pixels(1, 1, WHITE) : pixels);
    }
    if (has_mipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
}

unsigned GpuTextures::id(const Shared<Texture>& texture)
{
    if (!texture)
        return _white;
    auto known = _store->textures.find(texture.get());
    if (known == _store->textures.end() || (known->second.version != texture->version() && !known->second.is_foreign)) {
        const auto ahead = _store->ahead.find(texture.get());
        if (ahead != _store->ahead.end() && !ahead->second->is_awaited)
            return _white;
        prepare({&texture});
        known = _store->textures.find(texture.get());
    }
    return known->second.id;
}

void GpuTextures::set_id(const Shared<Texture>& texture, unsigned id)
{
    _store->textures[texture.get()] = {texture, texture->version(), id, true};
}
