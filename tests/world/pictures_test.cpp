#include "files/content.h"
#include "files/file.h"
#include "real_programs.h"

#include <gtest/gtest.h>

namespace {

// Else a script goes on with the picture of last time.
TEST(Pictures, AnInterruptedRunFails)
{
    const std::string first = testing::TempDir() + "first.png", last = testing::TempDir() + "last.png";
    Process camera;
    ASSERT_TRUE(camera.start({.words = {folder_of(program_path()) + "/wendelmoor", "--scene", "sky", "--",
                                  "--size=64x36", "--shot=" + last, "--do=shot " + first + "; wait 1e6"},
        .environment = {"WENDELMOOR_HOME=" + testing::TempDir()}}));
    while (!file_exists(first) && camera.is_running())
        camera.wait(0.05);
    camera.ask_to_end();
    EXPECT_TRUE(camera.wait(60));
    EXPECT_EQ(camera.exit_code(), 1);
    EXPECT_FALSE(file_exists(last));
}

} // namespace
