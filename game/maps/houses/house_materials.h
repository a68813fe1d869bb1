#pragma once

#include "render/static_batch.h"

#include <map>
#include <string>
#include <string_view>

class Node;

// What houses are made of, by the names that templates use. Colours are shared in few materials, so that a furnished
// house is a handful of draws. Indoors the alpha of a colour tells how much daylight gets there.
class HouseMaterials {
public:
    // Metres up to which one sees furniture through a window, at the end fading away; then those of what is outside.
    static constexpr float INSIDE_TO = 20, INSIDE_FADE = 3, FRAMES_TO = 60, OUTSIDE_TO = 180;
    static constexpr float SHADOWS_TO = 12; // of what sunlight only meets indoors
    // Real lamps only shine on who is among them: from the street they would cost more than the whole house. What is
    // farther away glows as if it were lit.
    static constexpr float LAMPS_TO = 5;
    static constexpr float LAMPS = 0.28f; // energies are meant for streets, which are wider and darker

    // A hall glows alike everywhere, for no lamp of it is near: they only shine on people.
    enum Lamps { OFF, IN_ROOMS, IN_HALL, LAMP_KINDS };
    HouseMaterials(const Node& node, Lamps lamps) : _node(node), _lamps(lamps) {}

    struct Sheen {
        float roughness, metallic = 0;
    };
    // A name of the table, "tex:FILE@SCALE" below "textures/", or a colour as "#4a6fa5"; else grey.
    StaticBatch::Look find(std::string_view name);
    StaticBatch::Look plain(Color color, Sheen sheen) const;
    StaticBatch::Look texture(std::string_view text, float roughness) const; // "tex:FILE@SCALE"
    StaticBatch::Look floor(std::string_view name);                          // coverings know fewer names
    StaticBatch::Look facade(std::string_view text);                         // a texture under the open sky
    StaticBatch::Look picture(const std::string& file, float roughness = 0.9f);
    Shared<Mesh> indoors(const Shared<Mesh>& of_model);             // the same in the light of a room
    static Shared<Material> changing(Color color, float roughness); // one of its own, for who changes it later
    static Shared<Material> outdoors(Color color, float roughness); // of frames and steps
    StaticBatch::Look plaster(Color color, double top = 1000);      // of the outer walls; above hang green boards
    StaticBatch::Look far_pane(bool is_lit, float from) const;      // before a window whose room nobody sees

private:
    Shared<Material> _texture(std::string_view text) const;

    const Node& _node;
    const Lamps _lamps;
    std::map<std::string, StaticBatch::Look, std::less<>> _found;
};
