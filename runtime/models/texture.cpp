#include "models/texture.h"

#include "base/text.h"
#include "files/content.h"
#include "files/file.h"

#include <cmath>
#include <mutex>
#include <unordered_map>
#include <utility>

struct Texture::Reading {
    std::once_flag once;
    std::mutex lock;
    Pixels ahead; // for the next read()
};

Texture::Texture(Pixels pixels) : _pixels(std::move(pixels)) {}
Texture::~Texture() { delete _reading; }

Shared<Texture> Texture::load(const std::string& path)
{
    static std::mutex lock;
    static std::unordered_map<std::string, Shared<Texture>> textures; // packaged pictures are the same for every tree
    std::lock_guard guard(lock);
    auto [place, is_new] = textures.try_emplace(path);
    std::string file = is_new && !path.starts_with('/') ? content_path(path) : path;
    if (is_new && file_exists(file)) {
        place->second = share<Texture>();
        place->second->_path = path;
        place->second->_file = file;
        place->second->_reading = new Reading;
        place->second->has_normals = path.find("_n.") != path.npos || path.find("_normal.") != path.npos;
    } else if (is_new) {
        warn("Bild fehlt: %s", path);
    }
    return place->second;
}

const Pixels& Texture::pixels() const
{
    if (_reading)
        std::call_once(_reading->once, [this] {
            _pixels = read();
            _is_read = true;
        });
    return _pixels;
}

void Texture::read_ahead() const
{
    if (has_pixels())
        return;
    Pixels pixels = read_picture(_file);
    std::lock_guard guard(_reading->lock);
    _reading->ahead = std::move(pixels);
}

Pixels Texture::read() const
{
    if (_reading) {
        std::lock_guard guard(_reading->lock);
        if (!_reading->ahead.is_empty())
            return std::exchange(_reading->ahead, {});
    }
    return read_picture(_file);
}

void Texture::set_table(Table table)
{
    _table = std::move(table);
    ++_version;
}

Shared<Texture> Texture::radial(int size, const std::vector<Stop>& stops)
{
    Pixels pixels(size, size);
    double half = size / 2.0;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            double at = std::hypot(x + 0.5 - half, y + 0.5 - half) / half;
            double alpha = stops.empty() ? 0 : stops.back().alpha;
            for (std::size_t i = 0; i < stops.size(); ++i)
                if (at <= stops[i].at) {
                    const Stop& to = stops[i];
                    const Stop& from = i ? stops[i - 1] : to;
                    double share = to.at > from.at ? (at - from.at) / (to.at - from.at) : 1;
                    alpha = from.alpha + (to.alpha - from.alpha) * share;
                    break;
                }
            pixels.set(x, y, WHITE.alpha(alpha));
        }
    auto texture = share<Texture>(std::move(pixels));
    texture->repeats = false;
    return texture;
}
