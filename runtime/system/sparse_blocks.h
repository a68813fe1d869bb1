#pragma once

// The graphics driver takes some forty blocks of 32 kB for each shader program and writes to a third of their pages.
// From now on each of them has pages of its own, which need no memory until they are written to: a megabyte a program.
void use_sparse_blocks();
