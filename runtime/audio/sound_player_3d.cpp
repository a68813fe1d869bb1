#include "audio/sound_player_3d.h"

#include "math/scalar.h"

double SoundPlayer3D::gain_at(double distance, double unit_size, double max_distance)
{
    if (distance >= max_distance)
        return 0;
    const double border = clamp((max_distance - distance) / (0.05 * max_distance), 0.0, 1.0);
    return distance <= unit_size ? border : unit_size / distance * border;
}

Hearing SoundPlayer3D::_hearing(Vector3 ears) const
{
    const Vector3 place = world_position();
    const double distance = place.distance(ears);
    return {gain_at(distance, unit_size, max_distance), distance, true, place};
}
