#pragma once

// Before many threads begin: what one of them needed is there for the others later, in one heap.
void share_heap();
// After loading a map: the system gets what was needed for that alone. Takes a tenth of a second or more.
void give_back_memory();
