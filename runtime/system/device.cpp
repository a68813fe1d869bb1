#include "system/device.h"

#include "base/letters.h"
#include "files/file.h"

#include <sys/utsname.h>

std::string Device::model()
{
    for (const char* file : {"/proc/device-tree/model", "/sys/devices/virtual/dmi/id/product_name"})
        if (const std::string text = read_file(file); !text.empty())
            return std::string(trimmed(text.c_str()));
    return "unbekannt";
}

std::string Device::system()
{
    utsname info{};
    uname(&info);
    return std::string(info.sysname) + " " + info.machine;
}
