#include "render/gpu_textures.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <epoxy/gl.h>
#include <thread>
#include <unordered_map>

struct GpuTextures::Entry {
    Shared<Texture> texture;
    int version = -1;
    unsigned id = 0;
    bool is_foreign = false;
};

struct GpuTextures::Store {
    std::unordered_map<const Texture*, Entry> textures;
    struct Ahead {
        Shared<Texture> texture;
        Pixels pixels;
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

double solid_share(const Pixels& picture, float factor)
{
    std::size_t solid = 0;
    for (std::size_t i = 3; i < picture.rgba.size(); i += 4)
        solid += static_cast<float>(picture.rgba[i]) * factor > 127.5f;
    return static_cast<double>(solid) * 4 / static_cast<double>(picture.rgba.size());
}

// Averaging thins out leaves and grilles: each level's alpha is raised until as much of it is solid as at full size.
std::vector<Pixels> cut_out_levels(const Pixels& picture)
{
    std::vector<Pixels> levels{picture};
    const double wanted = solid_share(picture, 1);
    Pixels smaller = picture;
    while (smaller.width > 1 || smaller.height > 1) {
        smaller = smaller.halved();
        Pixels level = smaller;
        float low = 0.2f, high = 8;
        for (int i = 0; i < 14; ++i) {
            float middle = (low + high) / 2;
            (solid_share(level, middle) < wanted ? low : high) = middle;
        }
        for (std::size_t i = 3; i < level.rgba.size(); i += 4)
            level.rgba[i] = static_cast<unsigned char>(std::min(255.f, static_cast<float>(level.rgba[i]) * low));
        levels.push_back(std::move(level));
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
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter_far);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter_near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    return id;
}

bool is_grey(const Pixels& picture)
{
    for (std::size_t i = 0; i < picture.rgba.size(); i += 4)
        if (const unsigned char* p = &picture.rgba[i]; p[0] != p[1] || p[0] != p[2] || p[3] != 255)
            return false;
    return true;
}

void send_first_channels(std::size_t count, const Pixels& picture)
{
    std::vector<unsigned char> values(picture.rgba.size() / 4 * count);
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = picture.rgba[i / count * 4 + i % count];
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, count == 1 ? GL_R8 : GL_RG8, picture.width, picture.height, 0,
        count == 1 ? GL_RED : GL_RG, GL_UNSIGNED_BYTE, values.data());
}

// The night sky, which is large, takes a quarter of the memory like this.
void send_grey(const Pixels& picture)
{
    const int channels[] = {GL_RED, GL_RED, GL_RED, GL_ONE};
    for (int i = 0; i < 4; ++i)
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R + static_cast<unsigned>(i), channels[i]);
    send_first_channels(1, picture);
}

void send_level(int level, const Pixels& pixels, int format = GL_RGBA8)
{
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    glTexImage2D(
        GL_TEXTURE_2D, level, format, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
}

} // namespace

GpuTextures::GpuTextures() : _store(make<Store>())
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
    ahead->texture = texture;
    ahead->reader = std::thread([to = ahead.get()] { to->pixels = to->texture->read(); });
}

void GpuTextures::prepare(const std::vector<const Shared<Texture>*>& textures)
{
    struct Job {
        Shared<Texture> texture;
        Pixels own; // of a file that nobody else has read
        std::vector<Pixels> levels;
        bool is_grey = false;
        const Pixels& pixels() const { return own.is_empty() ? texture->pixels() : own; }
    };
    std::vector<Job> jobs;
    for (const Shared<Texture>* texture : textures) {
        const auto known = _store->textures.find(texture->get());
        const bool is_old = known != _store->textures.end() && known->second.version == (*texture)->version();
        const bool is_listed
            = std::any_of(jobs.begin(), jobs.end(), [&](const Job& job) { return job.texture == *texture; });
        if (!is_old && !is_listed && !(known != _store->textures.end() && known->second.is_foreign))
            jobs.push_back({*texture, {}, {}, false});
    }
    if (jobs.empty())
        return;
    for (Job& job : jobs)
        if (auto ahead = _store->ahead.find(job.texture.get()); ahead != _store->ahead.end()) {
            ahead->second->wait();
            job.own = std::move(ahead->second->pixels);
            _store->ahead.erase(ahead);
        }
    std::atomic<std::size_t> next = 0;
    auto work = [&] {
        for (std::size_t i; (i = next++) < jobs.size();) {
            Job& job = jobs[i];
            if (job.own.is_empty() && !job.texture->has_pixels())
                job.own = job.texture->read();
            if (is_software && job.texture->is_rich && job.own.width > 1024)
                job.own = job.own.halved();
            job.is_grey = !job.own.is_empty() && is_grey(job.own);
            if (job.texture->is_cut_out && job.texture->has_mipmaps && !job.pixels().is_empty())
                job.levels = cut_out_levels(job.pixels());
        }
    };
    std::vector<std::thread> helpers;
    for (std::size_t i = 1; i < std::min<std::size_t>(jobs.size(), std::thread::hardware_concurrency()); ++i)
        helpers.emplace_back(work);
    work();
    for (std::thread& helper : helpers)
        helper.join();
    for (Job& job : jobs) {
        Entry& entry = _store->textures[job.texture.get()];
        const Texture& texture = *job.texture;
        if (!entry.id)
            glGenTextures(1, &entry.id);
        entry.texture = job.texture;
        entry.version = texture.version();
        _send(texture, entry.id, job.pixels(), job.levels, job.is_grey);
        job.own = {};
    }
}

void GpuTextures::_send(
    const Texture& texture, unsigned id, const Pixels& pixels, const std::vector<Pixels>& levels, bool is_grey) const
{
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, id);
    const Texture::Table& table = texture.table();
    const bool has_mipmaps = texture.has_mipmaps && table.values.empty();
    const int far = has_mipmaps ? (texture.is_smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST)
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
    if (!levels.empty()) {
        for (std::size_t i = 0; i < levels.size(); ++i)
            send_level(static_cast<int>(i), levels[i]);
        return;
    }
    // Pictures of the whole map: their pixels are so large that nobody sees the coarser colours.
    const bool is_wide = is_software && !texture.path().empty() && pixels.width > 2000 && !texture.is_cut_out;
    if (texture.has_normals && !pixels.is_empty())
        send_first_channels(2, pixels);
    else if (is_grey)
        send_grey(pixels);
    else
        send_level(0, pixels.is_empty() ? Pixels(1, 1, WHITE) : pixels, is_wide ? GL_RGB565 : GL_RGBA8);
    if (has_mipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
}

unsigned GpuTextures::id(const Shared<Texture>& texture)
{
    if (!texture)
        return _white;
    auto known = _store->textures.find(texture.get());
    if (known == _store->textures.end() || (known->second.version != texture->version() && !known->second.is_foreign)) {
        prepare({&texture});
        known = _store->textures.find(texture.get());
    }
    return known->second.id;
}

void GpuTextures::set_id(const Shared<Texture>& texture, unsigned id)
{
    _store->textures[texture.get()] = {texture, texture->version(), id, true};
}
