#pragma once

#include <string>

// What kind of machine this is: tree().keep<Device>().
struct Device {
#if defined(__ANDROID__) || defined(__IPHONE_OS__)
    bool is_mobile = true; // a phone or tablet
#else
    bool is_mobile = false;
#endif
    std::string chip; // what draws; the window fills it in

    static std::string model();  // as its maker calls it, where the system tells
    static std::string system(); // with the kind of processor
};
