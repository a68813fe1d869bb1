/*
 * Turns the description of a surface into a new material at every call.
 */
#include "game/maps/city/finish.h"

#include "game/maps/town/map_materials.h"
#include "models/texture.h"

Shared<Material> material_of(const Finish& finish)
{
    auto made = share<Material>();
    made->albedo = finish.color;
    made->roughness = finish.roughness;
    made->metallic = finish.metallic;
    if (finish.picture) {
        made->picture = Texture::load(finish.picture);
        made->mapping = Material::FROM_WORLD_AXES;
        made->repeats_per_metre = finish.repeats;
    }
    // With open at 1 the surface takes the outdoor hook; anything less, even 0.99, takes the other
    // and gets the light values.
    made->hook = finish.open < 1 ? &UNDER_ROOF : &OPEN_AIR;
    if (finish.open < 1)
        made->set("open", finish.open, finish.bounced.x, finish.bounced.y, finish.bounced.z);
    return made;
}
