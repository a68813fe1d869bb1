#include "game/maps/city/town_paints.h"

#include "base/color_text.h"
#include "base/value.h"
#include "render/light_list.h"

static std::vector<Color> colors(const Array& texts)
{
    std::vector<Color> found;
    for (const Value& text : texts)
        found.push_back(color_of(text.text(), WHITE));
    return found;
}

TownPaints::TownPaints(const Record& town)
{
    for (const Record& street : town.array("paints").records()) {
        for (const Value& house : street.array("houses"))
            _street_of[house.text()] = int(_streets.size());
        _streets.push_back({street.number("brick_houses"), colors(street.array("paints"))});
    }
    if (_streets.empty())
        _streets.emplace_back();
}

int TownPaints::street_of(const std::string& building) const
{
    const auto found = _street_of.find(building);
    return found == _street_of.end() ? 0 : found->second;
}

std::vector<float> TownPaints::for_facades() const
{
    std::vector<float> numbers;
    for (const StreetPaints& street : _streets)
        for (const Color& paint : street.paints) {
            const Vector3 light = linear(paint);
            numbers.insert(numbers.end(), {light.x, light.y, light.z, 1});
        }
    return numbers;
}
