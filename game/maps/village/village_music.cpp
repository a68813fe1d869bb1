#include "game/maps/village/village_music.h"

#include "files/content.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double UNIT_SIZE = 22, EDGE = 148, EDGE_LEVEL = -7, SWELL_SECONDS = 4, SILENCE = -100;
static constexpr const char* TUNES[] = {"sounds/zeitreise/markt.ogg", "sounds/zeitreise/moor.ogg"};

VillageMusic::VillageMusic() : SoundPlayer3D("Musik") { unit_size = UNIT_SIZE; }

void VillageMusic::ready()
{
    finished.connect(*this, &VillageMusic::_play_next);
    _play_next();
}

void VillageMusic::_play_next()
{
    play(Sound::read(content_path(TUNES[_next])));
    _next = (_next + 1) % int(std::size(TUNES));
}

void VillageMusic::celebrate(bool is_fest) { _is_fest = is_fest; }

double VillageMusic::correction(double distance)
{
    const auto natural = [](double at) { return -20 * std::log10(std::max(at, UNIT_SIZE) / UNIT_SIZE); };
    return distance < EDGE ? EDGE_LEVEL * smooth_step(UNIT_SIZE, EDGE, distance) - natural(distance)
                           : EDGE_LEVEL - natural(EDGE);
}

void VillageMusic::frame(double seconds)
{
    _fest = move_toward(_fest, _is_fest, seconds / SWELL_SECONDS);
    max_distance = mix(HEARD_USUAL, HEARD_FEST, _fest);
    const Camera* camera = current_camera(tree());
    level = camera ? mix(USUAL, FEST, _fest) + correction(camera->world_position().distance(position)) : SILENCE;
}
