#include "game/app/previews/village_preview.h"

#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sky_light.h"
#include "game/core/environment/weather_view.h"
#include "game/core/map_profile.h"
#include "game/maps/village/village_meadow.h"
#include "game/maps/village/village_world.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>

namespace {

constexpr double PALISADE = 148, FROM_IT = 0.8;
constexpr int ROUNDS = 40; // before a picture

double angle_between(Vector3 a, Vector3 b) { return degrees(std::acos(clamp<double>(dot(a, b), -1, 1))); }

} // namespace

VillagePreview::VillagePreview()
    : MapWalk(MapProfile::ZEITREISE, {.flying_speed = 14, .rounds_before_shot = ROUNDS, .widest = PALISADE - FROM_IT})
{
}

void VillagePreview::begin()
{
    _village = part<VillageWorld>();
    _day = part<DayCycle>();
    walker().title = "Zeitreise 1862 (Vorschau, ohne Server)";
    walker().help
        = "WASD gehen  Shift rennen  Leertaste springen  G fliegen (Q/E)  0 Tor  1-4 Spawns  M Markt  L Lampe  "
          "F9 Uhrzeit (Serverzeit/8/12/16/24)  Esc Maus frei";
    const Vector3 gate = _village->on_ground(0, -118) + UP * 0.2f;
    walker().put(gate, PI);
    walker().on_key(Keys::DIGIT_0, [this, gate] { walker().teleport(gate); });
    walker().on_key(Keys::M, [this] { walker().teleport(_village->on_ground(0, 5)); }); // beside the well
    add_spawn_keys(Keys::DIGIT_1);

    const CommandLine& line = tree().keep<CommandLine>();
    if (line.has("zeit"))
        _day->set_test_index(line.whole("zeit"));
    if (line.has("wolken"))
        part<Weather>()->view()->show_at_once(
            Weather::State{.clouds = float(10 * clamp(line.number("wolken"), 0.0, 1.0))});
    if (line.has("allgras"))
        _village->find<VillageMeadow>()->build_all();
}

// What can't be seen in the picture that was just taken, yet must be right.
void VillagePreview::leave_world()
{
    if (!tree().keep<CommandLine>().has("shot"))
        return;
    const NightSky& sky = _day->light()->bodies;
    const Vector3 head = sky.comet;
    print("Komet: Winkel Sonne-Kopf %.1f, Sonne-Schweifende %.1f Grad (Schweifende muss weiter von der Sonne weg sein)",
        angle_between(sky.sun, head), angle_between(sky.sun, sky.comet_tail));
    print("Komet: Blickrichtung gier %.1f neigung %.1f Grad (fuer --cam)", degrees(std::atan2(-head.x, -head.z)),
        degrees(std::asin(clamp<double>(head.y, -1, 1))));
    const VillageMeadow& meadow = *_village->find<VillageMeadow>();
    print("Wiese: %d Zellen, %d Pflanzen", meadow.size().squares, int(meadow.size().plants));
}
