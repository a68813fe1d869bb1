#pragma once

class Tree;

// While a cover hides the new place: a picture to each side, one after another. Whoever turns round then doesn't wait
// for what the renderer has never drawn.
class LookRound {
public:
    bool is_done(Tree& tree); // asked in each picture

private:
    int _pictures = 0;
};
