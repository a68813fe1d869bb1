#include "files/file.h"

#include <cstdlib>
#include <string>

// Tests run side by side, a program each: testing::TempDir() must not be the same for all.
static const struct OwnTempFolder {
    OwnTempFolder()
    {
        char pattern[] = "/tmp/wendelmoor-test-XXXXXX";
        if (const char* made = mkdtemp(pattern))
            folder = made;
        setenv("TEST_TMPDIR", folder.c_str(), 1);
    }
    ~OwnTempFolder()
    {
        if (!folder.empty())
            delete_folder(folder);
    }
    std::string folder;
} OWN_TEMP_FOLDER;
