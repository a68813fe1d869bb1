#pragma once

#include <array>
#include <string>

class Record;

// Where the sticks and triggers of one controller rest, and how far they go. Unmeasured, it reports as it should.
struct PadCalibration {
    static constexpr int AXES = 6;
    struct Extents {
        double centre = 0, positive = 1, negative = 1;
    };
    std::array<Extents, AXES> axes;

    static PadCalibration read(const Record& stored);
    Record written() const;

    double corrected(int axis, double reported) const; // -1 to 1
    double stick_extent(int stick) const;              // on average; 0 is the left stick, 1 the right one
    void set_stick_extent(int stick, double value);
    std::string text() const; // for the player
};
