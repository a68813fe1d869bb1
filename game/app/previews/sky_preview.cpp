#include "game/app/previews/sky_preview.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/environment/constellation_data.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sky_light.h"
#include "game/core/environment/sternbilder.h"
#include "game/core/environment/weather_view.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

SkyPreview::SkyPreview() : Node3D("Himmel") {}

void SkyPreview::ready()
{
    const CommandLine& line = tree().keep<CommandLine>();
    add_daylight(*this);

    auto meadow = share<Mesh>();
    meadow->surfaces.emplace_back();
    meadow->surfaces[0].add_quad({-900, 0, 900}, {-900, 0, -900}, {900, 0, -900}, {900, 0, 900}, {0.22, 0.33, 0.14});
    add<MeshInstance>("Wiese", meadow);
    auto& post = add<MeshInstance>("Pfosten", share<Mesh>(make_box({0.4f, 3, 0.4f})));
    post.position = {0, 1.5f, -12};

    Owned<DayCycle> day = make<DayCycle>();
    day->comet_enabled = line.has("comet");
    Date date;
    if (read_date(line.text("date"), date))
        day->start_on(static_cast<double>(day_number(date)) * DAY);
    else if (line.has("date"))
        warn("--date=%s: gebraucht wird ein Tag wie 2026-12-31.", line.text("date"));
    day->freeze_at(line.number("hour", 12) * 3600);
    adopt(std::move(day));

    if (const Constellation* figure = Constellation::find(line.text("figure")))
        add<ConstellationFigure>(*child<DayCycle>("DayCycle"), *figure);
    else if (line.has("figure"))
        warn("--figure=%s: gebraucht wird ein Kürzel wie Ori.", line.text("figure"));
    add<Weather>().view()->show_at_once(line);

    Camera& camera = add<Camera>();
    camera.position = {0, 1.7f, 0};
    camera.rotation = {
        static_cast<float>(radians(line.number("pitch", 12))), static_cast<float>(radians(line.number("yaw", 180))), 0};
    camera.field_of_view = static_cast<float>(line.number("view", 75));
    camera.make_current();
}
