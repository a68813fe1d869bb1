#pragma once

#include "files/file.h"

#include <cstdlib>
#include <string>
#include <unistd.h>

// A per-user folder of its own, gone afterwards: tests must not read or change the developer's settings.
struct OwnHome {
    OwnHome()
    {
        char pattern[] = "/tmp/wendelmoor-test-XXXXXX";
        folder = mkdtemp(pattern);
        setenv("WENDELMOOR_HOME", folder.c_str(), 1);
    }
    ~OwnHome()
    {
        delete_folder(folder);
        unsetenv("WENDELMOOR_HOME");
    }
    std::string folder;
};
