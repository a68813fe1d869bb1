// Shade and normal map of the clothes, laid out as the skin's picture is: folds, seams, pockets and webbing that are too
// fine for the garments' meshes.
#pragma once
#include "figure.h"

class ClothPictures {
public:
    Tex shade, normal;

    ClothPictures(const Figure &figure, bool vest, int size) : f(figure), wear(figure.s), isVest(vest)
    {
        for (int sheet = 0; sheet < 2; sheet++) hang(sheet);
        shade = f.bakeTriangles(size, [&](const std::array<int, 3> &t, const double *w, double, double) { return shadeAt(t, w); });
        normal = f.bakeTriangles(size, [&](const std::array<int, 3> &t, const double *w, double, double) { return normalAt(t, w); });
        for (V &c : normal.c)
            if (std::fabs(c.x - .78) < 1e-9) c = {.5, .5, 1}; // no cloth there
    }

private:
    // Jacket or vest above and on the arms, trousers below.
    bool isTrousers(V p) const { return !isVest && p.y < .861 && f.rig.armShare({std::fabs(p.x), p.y, p.z}) < .5; }
    double solid(V p, bool trousers) const { return trousers ? wear.trousers(p) : isVest ? wear.vest(p) : wear.jacket(p); }
    Wear::Sewn sewn(V p, bool trousers) const
    {
        return trousers ? wear.sewnOnTrousers(p) : isVest ? wear.sewnOnVest(p) : wear.sewnOnJacket(p);
    }
    V skinNormal(V p) const { return norm(grad(f.f, p, .004)); }
    V onCloth(V p, V out, bool trousers) const
    {
        double d = 0;
        for (int step = 0; step < 30 && d < Figure::LOOSEST; step++) {
            double in = -solid(p + out * d, trousers);
            if (in < .0002) break;
            d += in * .85;
        }
        if (trousers) d = std::min(d, f.betweenLegs(p, out));
        return p + out * d;
    }

    // The cloth as its mesh shows it: the normal map holds what that lacks.
    void hang(int sheet)
    {
        size_t count = f.p.size();
        std::vector<V> &at = places[sheet], &n = normals[sheet];
        at.resize(count);
        n.assign(count, V{});
        parallel(count, [&](size_t i) { at[i] = onCloth(f.a[i], skinNormal(f.a[i]), sheet); });
        std::map<std::array<long, 3>, int> twins;
        std::vector<int> twin(count);
        for (size_t i = 0; i < count; i++)
            twin[i] = twins.emplace(std::array<long, 3>{std::lround(f.a[i].x * 1e6), std::lround(f.a[i].y * 1e6), std::lround(f.a[i].z * 1e6)}, i).first->second;
        for (auto &t : f.t) {
            V c = cross(at[t[1]] - at[t[0]], at[t[2]] - at[t[0]]);
            for (int v : t) n[twin[v]] = n[twin[v]] + c;
        }
        for (size_t i = 0; i < count; i++) n[i] = norm(n[twin[i]]);
    }

    V shadeAt(const std::array<int, 3> &t, const double *w) const
    {
        V p = f.a[t[0]] * w[0] + f.a[t[1]] * w[1] + f.a[t[2]] * w[2];
        bool trousers = isTrousers(p);
        V out = skinNormal(p), at = onCloth(p, out, trousers), n = norm(grad([&](V x) { return solid(x, trousers); }, at, .003));
        double light = 1, weight = .26;
        for (int k = 1; k <= 4; k++) {
            double reach = .0035 * k * k, free = solid(at + n * reach, trousers);
            if (!isVest) free = std::min(free, solid(at + n * reach, !trousers));
            light -= weight * clamp((reach - free) / reach, 0, 1);
            weight *= .72;
        }
        light = std::max(light, .62); // what touches now is open in other poses
        double weave = .035 * (Shape::noise(at * 900) - .5) + .06 * (Shape::noise(at * 70) - .5) + .05 * (Shape::noise(at * 19) - .5);
        light = clamp((light + weave) * (1 - sewn(p, trousers).dark), .1, 1);
        return {light, light, light};
    }

    V normalAt(const std::array<int, 3> &t, const double *w) const
    {
        V p = f.a[t[0]] * w[0] + f.a[t[1]] * w[1] + f.a[t[2]] * w[2];
        bool trousers = isTrousers(p);
        V at = onCloth(p, skinNormal(p), trousers);
        V fine = norm(grad([&](V x) { return solid(x, trousers) - sewn(x, trousers).height - .0005 * Shape::noise(x * 300); }, at, .0011));
        const std::vector<V> &place = places[trousers], &n = normals[trousers];
        V coarse = norm(n[t[0]] * w[0] + n[t[1]] * w[1] + n[t[2]] * w[2]);
        return f.normalColor(t, place, coarse, fine);
    }

    const Figure &f;
    Wear wear;
    bool isVest;
    std::vector<V> places[2], normals[2]; // jacket or vest, trousers
};
