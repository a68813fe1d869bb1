#include "game/maps/seasonal/light_chain.h"

#include "math/scalar.h"

#include <algorithm>

namespace {

int pieces(double length, double each, int least) { return std::max(static_cast<int>(nearest(length / each)), least); }

struct Hanging {
    Vector3 from, to;
    float length = from.distance(to);
    float sag = clamp(0.04f * length, 0.3f, 0.7f);

    Vector3 at(double share) const
    {
        const float t = static_cast<float>(share);
        return mix(from, to, t) - UP * (sag * 4 * t * (1 - t));
    }
};

void add_strand(LightChain& chain, Vector3 from, Vector3 to, double step)
{
    chain.cables.push_back({from, to});
    const int count = pieces(from.distance(to), step, 1);
    for (int i = 0; i < count; ++i)
        chain.bulbs.push_back(mix(from, to, static_cast<float>(i) / static_cast<float>(count)));
}

void add_teeth(LightChain& chain, const Hanging& line)
{
    const int teeth = pieces(line.length - 1, 1.7, 2);
    for (int i = 0; i < teeth; ++i) {
        const double begin = 0.04 + 0.92 * i / teeth, end = 0.04 + 0.92 * (i + 1) / teeth;
        const Vector3 low = line.at((begin + end) / 2) - UP * 1.2f;
        add_strand(chain, line.at(begin), low, 0.24);
        add_strand(chain, low, line.at(end), 0.24);
    }
}

void add_rods(LightChain& chain, const Hanging& line)
{
    const int rods = pieces(line.length, 1.6, 3);
    const Vector3 aside = normalized(line.to - line.from) * 0.17f;
    for (int i = 0; i < rods; ++i) {
        const Vector3 top = line.at((i + 0.5) / rods);
        chain.cables.push_back({top, top - UP * 1.15f});
        for (int k = 0; k < 5; ++k) {
            const Vector3 bulb = top - UP * (0.2f + 0.23f * static_cast<float>(k));
            chain.bulbs.push_back(bulb);
            if (k % 2 == 0)
                continue;
            chain.bulbs.push_back(bulb - aside);
            chain.bulbs.push_back(bulb + aside);
            chain.cables.push_back({bulb - aside, bulb + aside});
        }
    }
}

void add_triangles(LightChain& chain, const Hanging& line)
{
    const int triangles = pieces(line.length, 1.8, 3);
    for (int i = 0; i < triangles; ++i) {
        const double middle = (i + 0.5) / triangles, half = 0.38 / triangles;
        const Vector3 left = line.at(middle - half), right = line.at(middle + half);
        const Vector3 low = line.at(middle) - UP * 1.25f;
        add_strand(chain, left, right, 0.22);
        add_strand(chain, right, low, 0.22);
        add_strand(chain, low, left, 0.22);
    }
}

} // namespace

LightChain LightChain::hung(Vector3 from, Vector3 to, const std::string& form)
{
    LightChain chain;
    const Hanging line{from, to};
    const int count = pieces(line.length, 0.5, 2);
    for (int i = 0; i < count; ++i) {
        const Vector3 end = line.at((i + 1.0) / count);
        chain.cables.push_back({line.at(static_cast<double>(i) / count), end});
        if (form == "bogen" && i + 1 < count)
            chain.bulbs.push_back(end - UP * 0.07f);
    }
    if (form == "zickzack")
        add_teeth(chain, line);
    else if (form == "staebe")
        add_rods(chain, line);
    else if (form == "dreiecke")
        add_triangles(chain, line);
    return chain;
}

std::string LightChain::form_for(const std::string& wanted, int variant, bool is_side_street)
{
    static constexpr const char* FORMS[] = {"bogen", "zickzack", "staebe", "dreiecke"};
    return is_side_street ? FORMS[0] : wanted == "gemischt" ? FORMS[variant & 3] : wanted;
}
