#pragma once

#include <span>
#include <string_view>

// A sound of which more is to be said than that "sounds/ID.ogg" holds it. Without a file it sounds like its fallback.
struct CatalogueSound {
    std::string_view id;
    std::string_view fallback = "";
    std::string_view file = ""; // below "sounds" and without ".ogg"; the id when empty
};

const CatalogueSound* find_sound(std::string_view id);
std::span<const CatalogueSound> all_sounds();
