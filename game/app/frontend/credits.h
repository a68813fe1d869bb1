#pragma once

#include <string>

class Andenken;

// Whose work is in the game, and under which licences, as rich text.
class Credits {
public:
    static std::string bbcode(const Andenken& badges);
    static std::string engine_license_bbcode();
};
