#pragma once

#include <string>
#include <vector>

// A controller that is plugged in.
struct Pad {
    int id = 0;
    std::string guid, name;
    bool is_known = false; // its buttons are named as on the standard controller
};

// Keeps open what is plugged in, and reads it.
class Controllers {
public:
    Controllers();
    ~Controllers();
    Controllers(const Controllers&) = delete;

    const std::vector<Pad>& pads() const { return _pads; }
    double axis(int pad, int axis) const; // as the device reports it; of an unknown one, from where it lay at first

    bool open(int index); // as SDL counts them; the new one is the last of the pads. False: unusable, or there already
    void close(int pad);
    void look_again(); // a new mapping may name what was unknown

private:
    struct Device;
    const Device* _device(int pad) const;

    std::vector<Pad> _pads;
    std::vector<Device> _devices; // one for each of the pads
};
