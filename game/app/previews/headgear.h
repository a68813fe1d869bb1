#pragma once

#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/look_figure.h"

#include <vector>

class Environment;
class MeshInstance;
class OrbitCamera;
class SpotLight;

// What people wear on their heads, from near by: --page=lamp lights helmet lamps by day and night, helmets shows their
// colours on both bodies, hats the Christmas hat on everybody who gets one.
//
//     wendelmoor --scene headgear -- --page=lamp --shot=FOLDER
class HeadgearPreview : public Node3D {
public:
    HeadgearPreview() : Node3D("Kopfbedeckungen") {}

private:
    struct Lamp {
        Handle<Node3D> tip; // on the helmet
        Handle<SpotLight> light;
        Handle<MeshInstance> cone;
    };
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);

    void _lamps();
    void _helmets();
    void _hats();
    void _set_night(bool is_night);
    LookFigure* _add_look(const std::string& look, Vector3 place, bool faces_us);
    void _add_soldier(int team, float x, bool has_hat);

    std::string _page;
    std::vector<Handle<CharacterFigure>> _figures;
    std::vector<Lamp> _lights;
    OrbitCamera* _camera = nullptr;
    Environment* _air = nullptr;
    bool _is_night = false, _are_lamps_on = true;
};
