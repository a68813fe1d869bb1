#include "system/large_pages.h"

#include <cstdint>
#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>
#endif

void use_large_pages()
{
#ifdef __GLIBC__
    constexpr std::size_t PAGE = 2 << 20, RESERVED = 1 << 30; // addresses only, until they are written to
    mallopt(M_TOP_PAD, RESERVED);
    mallopt(M_TRIM_THRESHOLD, RESERVED);
    mallopt(M_MMAP_THRESHOLD, 32 << 20); // pictures come from the same piece
    mallopt(M_ARENA_MAX, 1);             // and for all threads
    void* const before = sbrk(0);
    void* volatile grown = std::malloc(PAGE); // volatile, else the compiler leaves both calls out
    std::free(grown);
    const auto from = (reinterpret_cast<std::uintptr_t>(before) + PAGE - 1) / PAGE * PAGE;
    const auto to = reinterpret_cast<std::uintptr_t>(sbrk(0)) / PAGE * PAGE;
    if (from < to)
        madvise(reinterpret_cast<void*>(from), to - from, MADV_HUGEPAGE);
#endif
}
