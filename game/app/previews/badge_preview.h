#pragma once

#include "game/looks/figures/character_figure.h"
#include "scene/task.h"

class Camera;
class CommandLine;

// Pictures of souvenirs on a uniform, from four sides and large enough to read them. Words behind the folder say who
// wears them:
//
//     wendelmoor --scene badges -- FOLDER frau traeger voll
//
// Instead, all of them as model files, to change them and put them into objects/andenken:
//
//     wendelmoor --scene badges -- --models=FOLDER
class BadgePreview : public Node3D {
public:
    BadgePreview() : Node3D("Andenken") {}
    static void read_folder(CommandLine& line); // it becomes that of --shot=, which needs no screen

private:
    void ready() override;
    void frame(double seconds) override;
    std::string _badges(bool all) const;
    void _write_models(const std::string& folder);
    void _look_from(double degrees);
    Task<> _take_pictures(std::string start); // of the files' names

    Handle<CharacterFigure> _figure;
    Handle<Camera> _camera;
};
