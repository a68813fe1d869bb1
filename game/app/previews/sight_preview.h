#pragma once

#include "game/screen/sight/sight_filter.h"
#include "game/screen/sight/sight_paint.h"
#include "models/material.h"
#include "scene/node3d.h"

#include <vector>

class CharacterFigure;
class Environment;
class Label;
class Lookout;
class SpotLight;

// What each kind of goggles makes of people, ghosts, enemies, a cat, smoke and a bush at night:
//
//     wendelmoor --scene sight -- --shot=FOLDER
class SightPreview : public Node3D {
public:
    SightPreview() : Node3D("Sichtgeräte") {}

private:
    enum Kind { WARM, ENEMY, CLOAKED };
    struct Subject {
        Node3D* node;
        Kind kind;
        CharacterFigure* figure = nullptr; // of people
        int team = 0;
    };
    void ready() override;
    void frame(double seconds) override;
    void _build_street();
    void _add_people();
    void _add(Owned<Node3D> thing, Vector3 place, double yaw, Kind kind, const char* caption);
    void _add_enemy(Vector3 place, const char* caption);
    void _show(SightMode mode, bool has_lamp);

    std::vector<Subject> _subjects;
    std::vector<Node3D*> _marks, _captions;
    Node3D* _smoke = nullptr;
    Shared<Material> _leaves = share<Material>();
    SightPaint _coats;
    SightFilter* _filter = nullptr;
    Environment* _air = nullptr;
    Lookout* _eye = nullptr;
    SpotLight* _lamp = nullptr;
    Label* _text = nullptr;
    SightMode _mode = SightMode::OFF;
    bool _is_lamp_on = false;
};
