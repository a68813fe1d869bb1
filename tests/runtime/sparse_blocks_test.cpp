#include "system/sparse_blocks.h"

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <vector>

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
static long resident_pages()
{
    long all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident;
}

TEST(SparseBlocks, TakeTheMemoryThatIsWrittenTo)
{
    use_sparse_blocks();
    constexpr std::size_t SIZE = 32752;
    const long before = resident_pages();
    std::vector<char*> blocks(2000);
    auto fill = [&](std::size_t written) {
        for (char*& block : blocks) {
            block = static_cast<char*>(std::realloc(nullptr, SIZE));
            std::memset(block, 7, written);
        }
    };
    fill(SIZE);
    void* behind = std::malloc(100); // else a common heap gives the pages back as well
    for (char* block : blocks)
        std::free(block);
    fill(5000); // two pages
    EXPECT_LT(resident_pages() - before, 2000 * 3);

    char* grown = static_cast<char*>(std::realloc(blocks[0], SIZE * 3));
    EXPECT_EQ(grown[4999], 7);
    blocks[0] = grown;
    for (char* block : blocks)
        std::free(block);
    char* clean = static_cast<char*>(std::calloc(SIZE / 8, 8));
    EXPECT_EQ(clean[0] + clean[4999], 0) << "a used one comes back dirty";
    std::free(clean);
    std::free(behind);
}
#endif
