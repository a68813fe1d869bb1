#pragma once

#include "gui/font_book.h"

// Letters as distances to their outline: one picture of each serves every size, and outlines cost nothing more.
class LetterField {
public:
    static constexpr int SIZE = 32, REACH = 12, WIDTH = 1024,
                         HEIGHT = 2048; // pixels; REACH: how far distances are known

    struct Letter {
        float left = 0, top = 0, width = 0, height = 0; // for text of size 1, with the margin
        float u = 0, v = 0, wide = 0, high = 0;         // in the texture
    };
    LetterField();
    ~LetterField();
    const Letter& letter(const FontBook::Letter& letter);
    unsigned texture(); // sends what is new

private:
    Letter _make(const FontBook::Letter& letter);

    struct Known;
    Owned<Known> _known;
    std::vector<unsigned char> _pixels;
    int _x = 1, _y = 1, _row = 0;
    unsigned _texture = 0;
    bool _has_news = true;
};
