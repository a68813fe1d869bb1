#include "system/sparse_blocks.h"

#include <cstdlib>
#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
#include <algorithm>
#include <atomic>
#include <cstdint>
#include <cstring>
#include <dlfcn.h>
#include <sys/mman.h>

extern "C" {
void* __libc_malloc(std::size_t size);
void* __libc_calloc(std::size_t count, std::size_t size);
void* __libc_realloc(void* block, std::size_t size);
void __libc_free(void* block);
}

namespace {

constexpr std::size_t LEAST = 32000, MOST = 33000, PLACE = 36864; // of all else this size hardly anything exists
constexpr std::uint16_t PLACES = 20000;

struct {
    char* start = nullptr;
    std::uint16_t used = 0, free = 0; // those once used, of these the ones given back
    std::uint16_t given_back[PLACES] = {};
    std::atomic_flag lock = ATOMIC_FLAG_INIT;
} places;

struct {
    decltype(&__libc_malloc) malloc = __libc_malloc;
    decltype(&__libc_calloc) calloc = __libc_calloc;
    decltype(&__libc_realloc) realloc = __libc_realloc;
    decltype(&__libc_free) free = __libc_free;
} heap;

class Locked {
public:
    Locked()
    {
        while (places.lock.test_and_set(std::memory_order_acquire)) {}
    }
    ~Locked() { places.lock.clear(std::memory_order_release); }
};

void* take(std::size_t size)
{
    if (size < LEAST || size > MOST || !places.start)
        return nullptr;
    Locked locked;
    if (!places.free && places.used == PLACES)
        return nullptr;
    return places.start + PLACE * (places.free ? places.given_back[--places.free] : places.used++);
}

bool is_place(const void* block)
{
    return places.start && block >= places.start && block < places.start + PLACE * PLACES;
}

void give_back(void* block)
{
    madvise(block, PLACE, MADV_DONTNEED); // reads as zeros again
    Locked locked;
    places.given_back[places.free++] = static_cast<std::uint16_t>((static_cast<char*>(block) - places.start) / PLACE);
}

template<class Call>
void find_next(Call& call, const char* name)
{
    if (void* next = dlsym(RTLD_NEXT, name))
        call = reinterpret_cast<Call>(next);
}

} // namespace

// They stand in for the C library's, also for the driver.
extern "C" {

void* malloc(std::size_t size) noexcept
{
    void* place = take(size);
    return place ? place : heap.malloc(size);
}

void* calloc(std::size_t count, std::size_t size) noexcept
{
    void* place = size && count <= MOST / size ? take(count * size) : nullptr;
    return place ? place : heap.calloc(count, size);
}

void* realloc(void* block, std::size_t size) noexcept
{
    if (!block)
        return malloc(size);
    if (!is_place(block))
        return heap.realloc(block, size);
    void* moved = size ? malloc(size) : nullptr;
    if (moved)
        std::memcpy(moved, block, std::min(size, PLACE));
    if (moved || !size)
        give_back(block);
    return moved;
}

void free(void* block) noexcept
{
    if (is_place(block))
        give_back(block);
    else
        heap.free(block);
}
}

void use_sparse_blocks()
{
    if (places.start)
        return;
    find_next(heap.malloc, "malloc"); // so that tools which watch the heap still do
    find_next(heap.calloc, "calloc");
    find_next(heap.realloc, "realloc");
    find_next(heap.free, "free");
    void* start
        = mmap(nullptr, PLACE * PLACES, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (start == MAP_FAILED)
        return;
    madvise(start, PLACE * PLACES, MADV_NOHUGEPAGE);
    places.start = static_cast<char*>(start);
}

#else
void use_sparse_blocks() {}
#endif
