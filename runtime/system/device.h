#pragma once

// What kind of machine this is: tree().keep<Device>(). The window fills it in.
struct Device {
    bool is_mobile = false; // a phone or tablet
};
