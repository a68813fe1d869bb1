#include "game/previews/town_preview.h"

#include "game/core/game_world.h"
#include "game/environment/day_cycle.h"
#include "game/frontend/graphics_settings.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cstdio>

namespace {

struct Place {
    const char* name;
    Vector3 eye, at;
    double hour = 12;
};

// In alphabetical order.
constexpr Place PLACES[] = {
    {"church", {84, 1.75f, 58}, {112, 5, 44}, 11},
    {"estate", {14, 1.75f, 20.5f}, {-40, 2.2f, 17}, 15},
    {"garages", {-60, 1.75f, -118}, {-110, 4, -100}, 12},
    {"garden", {-186, 1.75f, 112}, {-196, 2.4f, 92}, 16},
    {"lake", {-147, 2.2f, -1402}, {-60, 1, -1405}, 18},
    {"market", {-322, 1.75f, -668}, {-285, 5, -712}, 11},
    {"menu", {12, 60, 146}, {12, 0, 86}, 12},
    {"old_town", {-366, 1.75f, -668}, {-330, 3, -645}, 10},
    {"school", {224, 1.75f, -4}, {250, 4, -62}, 10},
    {"station", {-700, 1.75f, -985}, {-735, 3, -1008}, 18},
    {"street", {-124, 1.75f, 60}, {-131, 2, -4}, 17},
};

bool read_vector(const std::string& text, Vector3& out)
{
    return std::sscanf(text.c_str(), "%f,%f,%f", &out.x, &out.y, &out.z) == 3;
}

class TownPreview : public GameWorld {
    bool starts_session() const override { return false; }

    void enter_world() override
    {
        GameWorld::enter_world();
        const CommandLine& line = tree().keep<CommandLine>();
        Place place = PLACES[5];
        for (const Place& row : PLACES)
            if (line.text("place") == row.name)
                place = row;
        read_vector(line.text("eye"), place.eye);
        read_vector(line.text("at"), place.at);
        if (DayCycle* day = part<DayCycle>())
            day->freeze_at(line.number("hour", place.hour) * 3600);

        if (line.has("grass"))
            tree().keep<GraphicsSettings>().detailed_vegetation = true;

        Camera& camera = add<Camera>();
        camera.position = place.eye;
        camera.look_at(place.at);
        camera.field_of_view = static_cast<float>(line.number("view", 65));
        camera.make_current();
    }
};

} // namespace

Owned<Node> build_town_preview() { return make<TownPreview>(); }
