#include "files/content.h"
#include "files/file.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>

class Files : public testing::Test {
protected:
    std::string folder = testing::TempDir() + "files-test-" + std::to_string(getpid());
    ~Files() override { delete_folder(folder); }
};

TEST_F(Files, AFullDiskLeavesTheOldFile)
{
    std::string path = folder + "/tief/konto.json";
    ASSERT_TRUE(write_file(path, "alt"));
    // The limit on file sizes makes writing fail half way, as a full disk does.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit small{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    bool is_written = write_file(path, std::string(5000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(is_written);
    EXPECT_EQ(read_file(path), "alt");
    EXPECT_EQ(files_in(folder + "/tief"), std::vector<std::string>{"konto.json"});
}

TEST_F(Files, TwoProgramsWriteTheSameFile)
{
    const std::string path = folder + "/einstellungen.cfg",
                      texts[] = {std::string(300000, 'a'), std::string(200000, 'b')};
    std::atomic<int> failed = 0;
    std::vector<std::thread> writers;
    for (const std::string& text : texts)
        writers.emplace_back([&] {
            for (int i = 0; i < 40; ++i) {
                failed += !write_file(path, text);
                const std::string found = read_file(path);
                failed += found != texts[0] && found != texts[1];
            }
        });
    for (std::thread& writer : writers)
        writer.join();
    EXPECT_EQ(failed, 0);
}

TEST_F(Files, ContentNamesStayInside)
{
    ASSERT_TRUE(write_file(folder + "/maps/neu.cfg", "neu"));
    add_content_layer(folder);
    EXPECT_EQ(read_content("maps/neu.cfg"), "neu");
    EXPECT_EQ(content_files("maps", ".cfg"), std::vector<std::string>{"neu.cfg"});
    for (const char* name : {"../geheim", "maps/../../geheim", "/etc/passwd", "", "maps\\..\\x"})
        EXPECT_EQ(content_path(name), "") << name;
}
