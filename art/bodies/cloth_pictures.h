// Shade and normal map of the clothes, laid out as the skin's picture is: folds, seams, pockets and webbing that are
// too fine for the garments' meshes.
#pragma once
#include "figure.h"

class ClothPictures {
public:
    Picture shade, normal;

    ClothPictures(const Figure& figure, bool vest, int size) : figure(figure), wear(figure.shape), is_vest(vest)
    {
        for (int sheet = 0; sheet < 2; sheet++)
            hang(sheet);
        shade = figure.bake_triangles(
            size, [&](const std::array<int, 3>& t, const double* w, double, double) { return shade_at(t, w); });
        normal = figure.bake_triangles(
            size, [&](const std::array<int, 3>& t, const double* w, double, double) { return normal_at(t, w); });
        for (Vector& c : normal.colors)
            if (std::fabs(c.x - .78) < 1e-9)
                c = {.5, .5, 1}; // no cloth there
    }

private:
    // Jacket or vest above and on the arms, trousers below.
    bool is_trousers(Vector p) const
    {
        return !is_vest && p.y < .861 && figure.rig.arm_share({std::fabs(p.x), p.y, p.z}) < .5;
    }

    double solid(Vector p, bool trousers) const
    {
        return trousers ? wear.trousers(p) : is_vest ? wear.vest(p) : wear.jacket(p);
    }

    Wear::Sewn sewn(Vector p, bool trousers) const
    {
        return trousers ? wear.sewn_on_trousers(p) : is_vest ? wear.sewn_on_vest(p) : wear.sewn_on_jacket(p);
    }

    Vector skin_normal(Vector p) const { return normalized(gradient(figure.skin, p, .004)); }
    Vector on_cloth(Vector p, Vector out, bool trousers) const
    {
        double d = 0;
        for (int step = 0; step < 30 && d < Figure::LOOSEST; step++) {
            double in = -solid(p + out * d, trousers);
            if (in < .0002)
                break;
            d += in * .85;
        }
        if (trousers)
            d = std::min(d, figure.between_legs(p, out));
        return p + out * d;
    }

    // The cloth as its mesh shows it: the normal map holds what that lacks.
    void hang(int sheet)
    {
        size_t count = figure.places.size();
        std::vector<Vector>&at = places[sheet], &n = normals[sheet];
        at.resize(count);
        n.assign(count, Vector{});
        parallel(count, [&](size_t i) {
            Vector p = figure.modelled[i], out = skin_normal(p);
            at[i] = on_cloth(p, is_vest ? Wear::to_vest(p, out) : out, sheet);
        });
        std::map<std::array<long, 3>, int> twins;
        std::vector<int> twin(count);
        for (size_t i = 0; i < count; i++)
            twin[i]
                = twins
                      .emplace(std::array<long, 3>{std::lround(figure.modelled[i].x * 1e6),
                                   std::lround(figure.modelled[i].y * 1e6), std::lround(figure.modelled[i].z * 1e6)},
                          i)
                      .first->second;
        for (auto& t : figure.triangles) {
            Vector c = cross(at[t[1]] - at[t[0]], at[t[2]] - at[t[0]]);
            for (int v : t)
                n[twin[v]] = n[twin[v]] + c;
        }
        for (size_t i = 0; i < count; i++)
            n[i] = normalized(n[twin[i]]);
    }

    // Where the mesh shows that point of the skin. The vest's spans what lies below it.
    Vector shown(const std::array<int, 3>& t, const double* w, Vector p, bool trousers) const
    {
        if (!is_vest)
            return on_cloth(p, skin_normal(p), trousers);
        const std::vector<Vector>& place = places[0];
        return place[t[0]] * w[0] + place[t[1]] * w[1] + place[t[2]] * w[2];
    }

    Vector shade_at(const std::array<int, 3>& t, const double* w) const
    {
        Vector p = figure.modelled[t[0]] * w[0] + figure.modelled[t[1]] * w[1] + figure.modelled[t[2]] * w[2];
        bool trousers = is_trousers(p);
        Vector at = shown(t, w, p, trousers),
               n = normalized(gradient([&](Vector x) { return solid(x, trousers); }, at, .003));
        double light = 1, weight = .26;
        for (int k = 1; k <= 4; k++) {
            double reach = .0035 * k * k, free = solid(at + n * reach, trousers);
            if (!is_vest)
                free = std::min(free, solid(at + n * reach, !trousers));
            light -= weight * clamp((reach - free) / reach, 0, 1);
            weight *= .72;
        }
        // What touches now is open in other poses. The vest's mesh cuts its corners, which has no hollows.
        light = is_vest ? .9 : std::max(light, .62);
        double weave = .035 * (Shape::noise(at * 900) - .5) + .06 * (Shape::noise(at * 70) - .5)
            + .05 * (Shape::noise(at * 19) - .5);
        light = clamp((light + weave) * (1 - sewn(is_vest ? at : p, trousers).dark), .1, 1);
        return {light, light, light};
    }

    Vector normal_at(const std::array<int, 3>& t, const double* w) const
    {
        Vector p = figure.modelled[t[0]] * w[0] + figure.modelled[t[1]] * w[1] + figure.modelled[t[2]] * w[2];
        bool trousers = is_trousers(p);
        Vector at = shown(t, w, p, trousers);
        const std::vector<Vector>&place = places[trousers], &n = normals[trousers];
        Vector coarse = normalized(n[t[0]] * w[0] + n[t[1]] * w[1] + n[t[2]] * w[2]);
        auto smooth = [&](Vector x) { return is_vest ? dot(coarse, x - at) : solid(x, trousers); }; // plates are in the mesh
        Vector fine = normalized(gradient(
            [&](Vector x) { return smooth(x) - sewn(x, trousers).height - .0005 * Shape::noise(x * 300); }, at, .0011));
        // Where solids meet the fine one may look anywhere, which would be a black hole in the cloth.
        fine = normalized(mix(coarse, fine, smooth_step(.35, .8, dot(coarse, fine))));
        return figure.normal_color(t, place, coarse, fine);
    }

    const Figure& figure;
    Wear wear;
    bool is_vest;
    std::vector<Vector> places[2], normals[2]; // jacket or vest, trousers
};
