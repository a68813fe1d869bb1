#include "system/give_back_memory.h"

#include <cstdlib> // says whose library it is
#ifdef __GLIBC__
#include <malloc.h>
#endif

void share_heap()
{
#ifdef __GLIBC__
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, 1 << 20); // what is larger leaves holes that hardly anything fits into
    mallopt(M_TRIM_THRESHOLD, -1);      // what is given back will soon be wanted again
    mallopt(M_TOP_PAD, 16 << 20);
#endif
}

void give_back_memory()
{
#ifdef __GLIBC__
    malloc_trim(16 << 20);
#endif
}
