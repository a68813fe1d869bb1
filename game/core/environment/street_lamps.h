#pragma once

#include "base/shared.h"
#include "render/light.h"

#include <vector>

// A lamp that burns by night: street lamps, lit signs. Hundreds stand in a town; StreetLamps lights the near ones.
class StreetLampLight : public PointLight {
public:
    explicit StreetLampLight(std::string name = "Licht", double full_energy = 2);
    const double full_energy;
    bool has_halo = false; // its light on mist, rain and snow

private:
    friend class StreetLamps;
    double _target = 0;
    bool _is_fading = false;
};

inline const Group<StreetLampLight> STREET_LAMPS{"street_lamp_light"};

struct Material;

class StreetLamps {
public:
    // Every 0.3 s: who burns, and how bright, for the sun's energy of the moment.
    void select(const Node& where, double sun_energy);
    void fade(double seconds);

    static Shared<Material> glow(Tree& tree); // of all lamp heads; brighter the darker it is

private:
    void _aim(StreetLampLight& lamp, double target);
    static void _add_halo(StreetLampLight& lamp);
    std::vector<Handle<StreetLampLight>> _fading;
};
