#include "game/maps/town/land_shade.h"

#include "files/content.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "scene/tree.h"
#include "system/workers.h"

#include <algorithm>
#include <cmath>

LandShade::LandShade(Environment& air, const Rect& land) : Node("Landschatten"), _air(air), _area(land) {}

void LandShade::enter_world() { _read(); }

static std::vector<unsigned char> read_grey(const char* file, int wide)
{
    const Pixels picture = read_picture(content_path(file));
    if (picture.width != wide || picture.height != wide)
        return {};
    std::vector<unsigned char> grey(picture.rgba.size() / 4);
    for (std::size_t i = 0; i < grey.size(); ++i)
        grey[i] = picture.rgba[i * 4];
    return grey;
}

Task<> LandShade::_read()
{
    Task<Shared<Land>> reading = Workers::of(*this).run([wide = static_cast<int>(_area.width)] {
        Shared<Land> land = share<Land>();
        land->open = read_grey("textures/open_sky.jpg", wide);
        land->high = read_grey("textures/shade_casters.png", wide / 2);
        land->wide = land->open.empty() || land->high.empty() ? 0 : wide;
        return land;
    });
    _land = co_await reading;
}

// Of what is brightest now; straight up when nothing throws a shadow.
Vector3 LandShade::_to_light()
{
    constexpr float LOWEST = 0.05f; // below, all the ground would lie in shade
    Vector3 from = UP;
    float brightest = 0.02f;
    for (Light& light : tree().root().all(LIGHTS))
        if (const auto* far = dynamic_cast<const DirectionalLight*>(&light)) {
            const Vector3 to_light = -normalized(far->world().forward());
            const float energy = far->energy * (far->is_moon ? 0.1f : 1);
            if (far->is_shown_in_world() && to_light.y > LOWEST && energy > brightest) {
                brightest = energy;
                from = to_light;
            }
        }
    return from;
}

void LandShade::frame(double)
{
    constexpr int STRIDE = 64;        // metres
    constexpr float TURNED = 0.9999f; // by half a degree
    const Camera* camera = current_camera(tree());
    if (!camera || !_land || !_land->wide || _is_busy)
        return;
    const Vector3 at = camera->world_position();
    auto begin = [](double metres) { return static_cast<int>(std::floor(metres / STRIDE + 0.5)) * STRIDE - WIDE / 2; };
    const int x = begin(at.x - _area.x), z = begin(at.z - _area.y);
    const Vector3 to_light = _to_light();
    if (!_air.open_sky || x != _x || z != _z || dot(to_light, _lit_from) < TURNED)
        _renew(x, z, to_light);
}

Task<> LandShade::_renew(int x, int z, Vector3 to_light)
{
    _is_busy = true;
    Task<Pixels> drawing
        = Workers::of(*this).run([land = _land, x, z, to_light] { return around(*land, x, z, to_light); });
    Pixels drawn = co_await drawing;
    Shared<Texture> picture = share<Texture>(std::move(drawn));
    picture->has_mipmaps = picture->repeats = false;
    picture->is_only_shown = true;
    _air.open_sky = picture;
    _air.open_sky_area = {_area.x + x, _area.y + z, WIDE, WIDE};
    _x = x;
    _z = z;
    _lit_from = to_light;
    _is_busy = false;
}

Pixels LandShade::around(const Land& land, int left, int top, Vector3 to_light)
{
    constexpr float SOFT = 1; // metres of height in which a shadow ends
    constexpr int EDGE = 32;
    const float darkest = 0.92f * smooth_step(0.04f, 0.14f, to_light.y); // leaves let some light through
    auto is_known
        = [&](int x, int z) { return x + left >= 0 && z + top >= 0 && x + left < land.wide && z + top < land.wide; };
    auto open
        = [&](int x, int z) { return is_known(x, z) ? land.open[size_t((z + top) * land.wide + x + left)] : 255; };
    auto high = [&](int x, int z) {
        return is_known(x, z) ? land.high[size_t((z + top) / 2 * (land.wide / 2) + (x + left) / 2)] : 0;
    };

    // Row by row away from the light: up to which height does each place lie in the shade of what stands before it?
    std::vector<float> shade(WIDE * WIDE);
    const Vector2 aside{to_light.x, to_light.z};
    if (const float flat = static_cast<float>(aside.length()); flat > 0.01f) {
        const bool is_along_x = std::abs(to_light.x) > std::abs(to_light.z);
        const float ahead = is_along_x ? to_light.x : to_light.z,
                    across = (is_along_x ? to_light.z : to_light.x) / std::abs(ahead);
        const float drop = to_light.y / std::abs(ahead);
        std::vector<float> before(WIDE + 2), now(WIDE + 2); // with a place beyond each end
        for (int step = 0; step < WIDE; ++step) {
            const int row = ahead > 0 ? WIDE - 1 - step : step;
            for (int i = 0; i < WIDE; ++i) {
                const float from = clamp(float(i) + 1 + across, 0.f, float(WIDE));
                const int first = static_cast<int>(from);
                const float shaded
                    = std::lerp(before[size_t(first)], before[size_t(first) + 1], from - float(first)) - drop;
                const int x = is_along_x ? row : i, z = is_along_x ? i : row;
                shade[size_t(z * WIDE + x)] = clamp(shaded / SOFT, 0.f, 1.f);
                now[size_t(i) + 1] = std::max(shaded, float(high(x, z)) / 5);
            }
            std::swap(before, now);
        }
    }

    Pixels picture(WIDE, WIDE, WHITE);
    for (int z = 1; z + 1 < WIDE; ++z)
        for (int x = 1; x + 1 < WIDE; ++x) {
            const float* here = &shade[size_t(z * WIDE + x)];
            const float soft = 0.25f * here[0] + 0.125f * (here[-1] + here[1] + here[-WIDE] + here[WIDE])
                + 0.0625f * (here[-WIDE - 1] + here[-WIDE + 1] + here[WIDE - 1] + here[WIDE + 1]);
            const int inside = std::min(std::min(x, z), WIDE - 1 - std::max(x, z));
            const float known = std::min(float(inside) / EDGE, 1.f);
            unsigned char* pixel = &picture.rgba[size_t(z * WIDE + x) * 4];
            pixel[0] = static_cast<unsigned char>(255 - known * float(255 - open(x, z)));
            pixel[1] = static_cast<unsigned char>(255 - known * 255 * darkest * soft);
        }
    return picture;
}
