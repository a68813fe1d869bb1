#include "system/large_pages.h"

#include <cstdint>
#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>
#endif

#ifdef __GLIBC__
static struct {
    void* start = nullptr;
    std::size_t size = 0;
} in_large_pages;
#endif

void use_large_pages()
{
#ifdef __GLIBC__
    constexpr std::uintptr_t PAGE = 2 << 20;
    constexpr int RESERVED = 1 << 30;    // addresses only, until they are written to
    mallopt(M_MMAP_THRESHOLD, 32 << 20); // pictures come from there as well
    mallopt(M_ARENA_MAX, 1);             // and what other threads ask for
    mallopt(M_TRIM_THRESHOLD, -1);       // what is given back will soon be wanted again
    mallopt(M_TOP_PAD, RESERVED);        // the heap now grows by all of it,
    const auto before = reinterpret_cast<std::uintptr_t>(sbrk(0));
    void* volatile block = std::malloc(PAGE); // volatile, else the compiler leaves both calls out
    std::free(block);
    mallopt(M_TOP_PAD, 8 * PAGE); // and later in small steps, which small machines have left
    const std::uintptr_t from = (before + PAGE - 1) / PAGE * PAGE;
    const std::uintptr_t to = reinterpret_cast<std::uintptr_t>(sbrk(0)) / PAGE * PAGE;
    if (from < to)
        in_large_pages = {reinterpret_cast<void*>(from), to - from};
    madvise(in_large_pages.start, in_large_pages.size, MADV_HUGEPAGE);
#endif
}

void give_back_memory()
{
#ifdef __GLIBC__
    malloc_trim(16 << 20);
    // Else the system would fill the holes again to make large pages of them.
    madvise(in_large_pages.start, in_large_pages.size, MADV_NOHUGEPAGE);
#endif
}
