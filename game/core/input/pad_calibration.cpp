#include "game/core/input/pad_calibration.h"

#include "base/text.h"
#include "base/value.h"

#include <algorithm>
#include <cmath>

static double number_within(const Record& record, const char* key, double otherwise, double least, double most)
{
    const double value = record.number(key, otherwise);
    return std::isfinite(value) ? std::clamp(value, least, most) : otherwise;
}

PadCalibration PadCalibration::read(const Record& stored)
{
    PadCalibration calibration;
    for (int axis = 0; axis < AXES; ++axis) {
        const std::string key = std::to_string(axis);
        calibration.axes[std::size_t(axis)] = {number_within(stored.record("c"), key.c_str(), 0, -1, 1),
            number_within(stored.record("pos"), key.c_str(), 1, 0, 2),
            number_within(stored.record("neg"), key.c_str(), 1, 0, 2)};
    }
    return calibration;
}

Record PadCalibration::written() const
{
    Record centre, positive, negative;
    for (int axis = 0; axis < AXES; ++axis) {
        const Extents& extents = axes[std::size_t(axis)];
        centre.set(std::to_string(axis), extents.centre);
        positive.set(std::to_string(axis), extents.positive);
        negative.set(std::to_string(axis), extents.negative);
    }
    return {{"c", centre}, {"pos", positive}, {"neg", negative}};
}

double PadCalibration::corrected(int axis, double reported) const
{
    const Extents& extents = axes[std::size_t(axis)];
    const double way = reported - extents.centre;
    return std::clamp(way / std::max(way >= 0 ? extents.positive : extents.negative, 0.2), -1.0, 1.0);
}

double PadCalibration::stick_extent(int stick) const
{
    const Extents &x = axes[std::size_t(stick * 2)], &y = axes[std::size_t(stick * 2 + 1)];
    return (x.positive + x.negative + y.positive + y.negative) / 4;
}

void PadCalibration::set_stick_extent(int stick, double value)
{
    for (int axis : {stick * 2, stick * 2 + 1})
        axes[std::size_t(axis)].positive = axes[std::size_t(axis)].negative = value;
}

std::string PadCalibration::text() const
{
    std::string text = "Kalibriert (Anschlag des Controllers = 100 %):";
    for (std::size_t stick = 0; stick < 2; ++stick) {
        const Extents &x = axes[stick * 2], &y = axes[stick * 2 + 1];
        const auto percent = [](double extent) { return int(std::lround(extent * 100)); };
        text += format("\n%s: links %d %%, rechts %d %%, oben %d %%, unten %d %%",
            stick == 0 ? "Linker Stick" : "Rechter Stick", percent(x.negative), percent(x.positive),
            percent(y.negative), percent(y.positive));
    }
    return text;
}
