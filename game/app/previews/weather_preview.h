#pragma once

#include "base/color.h"
#include "base/random.h"
#include "base/shared.h"
#include "scene/node3d.h"

#include <vector>

class CharacterFigure;
class DirectionalLight;
class Environment;
class Label;
class Lookout;
class Material;
class Precipitation;
class SnowTracks;

// Five kinds of weather over a few houses, blended one into the other, with lightning at will:
//
//     wendelmoor --scene weather -- --shot=FOLDER
class WeatherPreview : public Node3D {
public:
    WeatherPreview() : Node3D("Wetter") {}

    struct Look {
        const char *name, *picture;
        Color sky_top, sky_horizon;
        double sun, ambient;
        Color ambient_color;
        double fog_density;
        Color fog;
        double rain, snow, wet, cover, wind;

        void approach(const Look& aim, double share, double cover_share);
    };

private:
    static const Look LOOKS[];
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _build_village();
    void _set_weather(int look, bool instant);
    void _strike(bool in_view);
    void _storm(double seconds);
    void _walk(double seconds);
    void _fly(double seconds);
    void _apply();
    double _wind() const;

    Shared<Material> _ground, _road;
    Environment* _air = nullptr;
    DirectionalLight* _sun = nullptr;
    Precipitation* _drops = nullptr;
    SnowTracks* _tracks = nullptr;
    CharacterFigure* _walker = nullptr;
    Lookout* _eye = nullptr;
    Label *_text = nullptr, *_thunder = nullptr;

    int _number = 0;
    Look _now;
    Random _random;
    std::vector<int> _held; // keys
    double _flash = 0, _next_strike = 3, _to_thunder = -1, _gust = 0, _walked = 0;
    bool _holds_flash = false; // for pictures
};
