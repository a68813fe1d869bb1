#pragma once

// Lets memory come from the system in large pieces from now on. A town and its pictures fill hundreds of megabytes;
// asked for in pages of four kilobytes, they are a good part of a client's start.
void use_large_pages();

// Building a map takes much more for a moment than it has in the end. This gives the rest back, in some 50 ms.
void give_back_memory();
