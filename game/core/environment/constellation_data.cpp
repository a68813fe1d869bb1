#include "game/core/environment/constellation_data.h"

#include "files/content.h"
#include "files/json.h"
#include "math/scalar.h"
#include "math/vector3.h"

#include <algorithm>
#include <cmath>

static double radius_of(const Constellation& figure)
{
    std::vector<Vector3> stars;
    Vector3 sum;
    for (const auto& line : figure.lines)
        for (const auto [ra, dec] : line) {
            stars.push_back({static_cast<float>(std::cos(dec) * std::cos(ra)),
                static_cast<float>(std::cos(dec) * std::sin(ra)), static_cast<float>(std::sin(dec))});
            sum += stars.back();
        }
    double radius = 0;
    for (const Vector3& star : stars)
        radius = std::max(radius, degrees(std::acos(clamp(dot(star, normalized(sum)), -1.0f, 1.0f))));
    return radius;
}

const std::vector<Constellation>& Constellation::all()
{
    static const std::vector<Constellation> FIGURES = [] {
        std::vector<Constellation> figures;
        for (const auto& [code, value] : read_json(content_path("data/sternbilder.json"))) {
            Constellation figure{code, value.record().text("name"), {}};
            for (const Value& line : value.record().array("linien")) {
                std::vector<Star>& stars = figure.lines.emplace_back();
                for (const Value& star : line.array())
                    stars.push_back({radians(star.array()[0].number()), radians(star.array()[1].number())});
            }
            figure.radius = radius_of(figure);
            figures.push_back(std::move(figure));
        }
        return figures;
    }();
    return FIGURES;
}

const Constellation* Constellation::find(std::string_view code)
{
    for (const Constellation& figure : all())
        if (figure.code == code)
            return &figure;
    return nullptr;
}
