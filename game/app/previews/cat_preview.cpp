#include "game/app/previews/cat_preview.h"

#include "base/text.h"
#include "game/app/previews/orbit_camera.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/people/ai/cat_figure.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"
#include "system/command_line.h"

static constexpr Vector3 MIDDLE{0, 0.22f, 0}, TAIL{0, 0.42f, 0.2f};
static constexpr int PHASES = 4;
static constexpr double GAITS[] = {0, 1.3, 7}; // m/s: standing, walking, running

const CatPreview::View CatPreview::VIEWS[] = {{"rechts", 90, 8}, {"links", -90, 8}, {"vorn", 180, 10},
    {"hinten", 0, 10}, {"oben", 90, 80}, {"schwanz", 70, 10, true}}; // keys 1 to 6

void CatPreview::ready()
{
    add_studio(*this,
        {.background = {0.62, 0.72, 0.82},
            .ambient = {0.85, 0.88, 0.92},
            .sun_pitch = -50,
            .sun_yaw = 35,
            .sun_energy = 0.9f,
            .floor = {0.42, 0.48, 0.38},
            .floor_size = 6});
    _camera = &add<OrbitCamera>(MIDDLE, OrbitCamera::Reach{0.4, 3, radians(-5), radians(85), 0.08});
    _camera->field_of_view = 40;
    _camera->yaw = radians(55);
    _camera->pitch = radians(14);
    _camera->distance = 1.05;
    const CommandLine& line = tree().keep<CommandLine>();
    _camera->turns_by_key = radians(25);
    _camera->turning = line.has("view") ? 0 : _camera->turns_by_key;
    _cat = add<CatFigure>(line.has("black") ? CatFigure::BLACK : CatFigure::DUZIDE);
    _gait = clamp(line.whole("gait", 1), 0, 2);
    for (const View& view : VIEWS)
        if (line.text("view") == view.name)
            _look(view);
    std::vector<std::string> names;
    for (const View& view : VIEWS)
        names.push_back(std::string("duzide_") + view.name);
    for (const char* gait : {"gehen", "rennen"})
        for (int phase = 0; phase < PHASES; ++phase)
            names.push_back(format("duzide_%s_%d", gait, phase));
    add<PictureSeries>(names, [this](int i) { _show_picture(i); });
    add_caption(*this,
        "Duzide (Vorschau)   1 rechts  2 links  3 vorn  4 hinten  5 oben  6 Schwanz  G Stehen/Gehen/Rennen   "
        "Maus ziehen = drehen, Rad = Abstand, Leertaste = Drehteller");
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && _press(event.code);
    });
}

void CatPreview::_look(const View& view)
{
    _camera->turning = 0;
    _camera->target = view.is_of_tail ? TAIL : MIDDLE;
    _camera->yaw = radians(view.yaw);
    _camera->pitch = radians(view.pitch);
}

// The views, then a step of each gait in four phases.
void CatPreview::_show_picture(int number)
{
    constexpr int COUNT = int(std::size(VIEWS));
    if (number < COUNT) {
        const View& view = VIEWS[number];
        _look(view);
        _camera->distance = view.is_of_tail ? 0.85 : 1.05;
        return;
    }
    _gait = 1 + (number - COUNT) / PHASES;
    _phase = (number - COUNT) % PHASES / double(PHASES);
    _camera->show({"", MIDDLE, radians(90), radians(6), 1.15});
}

bool CatPreview::_press(int key)
{
    if (key >= Keys::DIGIT_1 && key < Keys::DIGIT_1 + int(std::size(VIEWS)))
        _look(VIEWS[key - Keys::DIGIT_1]);
    else if (key == Keys::G)
        _gait = (_gait + 1) % int(std::size(GAITS));
    else
        return false;
    return true;
}

void CatPreview::frame(double seconds)
{
    if (_phase < 0)
        _cat->update(seconds, GAITS[_gait]);
    else
        _cat->hold(GAITS[_gait], _phase);
}
