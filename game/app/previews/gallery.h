#pragma once

#include "models/mesh.h"
#include "scene/node3d.h"

#include <string_view>

class Camera;
class Visual;

// Everything the renderer can do, for looking at after a change. A page is a picture:
//
//     wendelmoor --scene gallery -- --page=materials --shot=out.png
//
// Without a page all follow one another, four seconds each.
class Gallery : public Node3D {
public:
    Gallery();

private:
    struct Page {
        const char* name;
        void (Gallery::*build)();
    };
    static const std::vector<Page> PAGES;

    void ready() override;
    void _show(const Page& page);
    void _show_next();
    void _light_day();
    void _light_night();
    void _add_floor(Color color);
    Camera& _look_from(Vector3 place, Vector3 at, float field_of_view = 40);
    // The next place of a grid, with its name below.
    void _exhibit(std::string_view name, Owned<Visual> thing);
    void _exhibit(std::string_view name, Surface shape, Shared<Material> material);

    void _materials();
    void _blending();
    void _lights();
    void _lamp_shadows();
    void _particles();
    void _text();
    void _instances();
    void _views();
    void _weather();
    void _controls();

    int _columns = 6, _exhibits = 0, _page = 0;
    float _distance = 1.6f;
};
