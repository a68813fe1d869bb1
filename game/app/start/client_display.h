#pragma once

class Tree;

// What every client with a display has, whether it starts with the menu or joins at once: its window as the player
// wants it, the line with the frame rate, the keys for both. Once is enough; more does no harm.
void prepare_display(Tree& tree);
