#include "game/core/input/pad_binding.h"

#include "base/letters.h"
#include "base/text.h"

#include <charconv>
#include <iterator>
#include <vector>

static constexpr const char* AXES[] = {"Linker Stick: links / rechts", "Linker Stick: oben / unten",
    "Rechter Stick: links / rechts", "Rechter Stick: oben / unten", "Linker Trigger (L2)", "Rechter Trigger (R2)"};

PadBinding::PadBinding(std::string_view written)
{
    const std::vector<std::string> parts = split(written, ':');
    const auto read = [&](std::size_t i, int least, int most, int& out) {
        if (i >= parts.size())
            return false;
        const char* end = parts[i].data() + parts[i].size();
        const auto [at, error] = std::from_chars(parts[i].data(), end, out);
        return error == std::errc() && at == end && out >= least && out <= most;
    };
    if (parts[0] == "b" && parts.size() == 2 && read(1, 0, 127, number))
        kind = BUTTON;
    else if (parts[0] == "a" && parts.size() == 3 && read(1, 0, int(std::size(AXES)) - 1, number)
        && read(2, -1, 1, sign))
        kind = AXIS;
}

std::string PadBinding::label() const
{
    return kind == BUTTON ? button_name(number) : kind == AXIS ? axis_name(number == 4 ? 4 : 5) : "nicht belegt";
}

std::string PadBinding::button_name(int button)
{
    constexpr const char* NAMES[] = {"A / Kreuz", "B / Kreis", "X / Quadrat", "Y / Dreieck", "Select", "Home", "Start",
        "Linker Stick druecken (L3)", "Rechter Stick druecken (R3)", "L1", "R1", "Kreuz oben", "Kreuz unten",
        "Kreuz links", "Kreuz rechts"};
    return button >= 0 && button < int(std::size(NAMES)) ? NAMES[button] : format("Taste %d", button);
}

const char* PadBinding::axis_name(int axis) { return AXES[axis]; }
