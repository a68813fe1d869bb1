#pragma once

#include <span>
#include <string_view>

// A row of the sound catalogue. Without a file of its own an effect sounds like its fallback.
struct Effect {
    std::string_view id;
    std::string_view fallback = "";
    std::string_view file = ""; // below "sounds" and without ".ogg"; the id when empty
    bool varies = false;        // heard so often that always the same would sound like a machine
};

const Effect* find_effect(std::string_view id);
std::span<const Effect> all_effects();
