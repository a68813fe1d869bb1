#include "system/give_back_memory.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#endif

void give_back_memory()
{
#ifdef __GLIBC__
    malloc_trim(16 << 20);
#endif
}
