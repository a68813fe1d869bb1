#pragma once

#include "scene/node3d.h"

#include <string>
#include <vector>

class LookFigure;
class Record;

// The people of 1862 in a row, by age or by rank. They walk on the spot or lie down; the keys stand on the screen:
//
//     wendelmoor --scene costumes -- --gruppe=adel --speed=1.5 --shot=out.png --wait=60
class CostumePreview : public Node3D {
public:
    CostumePreview() : Node3D("Trachtenvorschau") {}

private:
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _show();
    void _print_legs();
    void _put(Record look, double x, const std::string& caption);

    struct Person {
        Handle<Node3D> stand; // lies down with its figure
        Handle<LookFigure> figure;
    };
    std::vector<Person> _people;
    std::string _group = "kinder";
    double _lying = 0, _speed = 0;
    int _frames = 0;
};
