#include "game/core/sound/sound.h"

#include "game/core/sound/sfx.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <map>
#include <utility>

static void remember(const Node& near, const std::string& id)
{
    SoundLog& log = near.tree().keep<SoundLog>();
    if (log.is_kept)
        log.played.push_back(id);
}

// Equal sounds of one moment and place, as when a grenade meets ten enemies, would be one of deafening loudness. And a
// program that hung hears at once what others did meanwhile: of seconds of shooting a single bang would be left.
static bool is_one_too_many(const Node& near, const std::string& id, Vector3 point, double hearing_distance)
{
    const Camera* ears = current_camera(near.tree());
    if (ears && ears->world_position().distance(point) > hearing_distance)
        return false; // unheard ones take no place
    struct Frame {
        double time = -1;
        std::map<std::string, std::vector<Vector3>> started;
    };
    constexpr std::size_t MOST_ALIKE = 6; // more are heard no better
    Frame& frame = near.tree().keep<Frame>();
    if (std::exchange(frame.time, near.tree().seconds()) != near.tree().seconds())
        frame.started.clear();
    std::vector<Vector3>& alike = frame.started[id];
    const auto is_beside = [&](Vector3 other) { return point.distance(other) < SFX::SPATIAL_UNIT_SIZE; };
    if (alike.size() == MOST_ALIKE || std::ranges::any_of(alike, is_beside))
        return true;
    alike.push_back(point);
    return false;
}

void play(const Node& near, const std::string& id)
{
    remember(near, id);
    SFX::of(near).play(id);
}

void play_at(const Node& near, const std::string& id, Vector3 point, double hearing_distance, double level)
{
    if (is_one_too_many(near, id, point, hearing_distance))
        return;
    remember(near, id);
    SFX::of(near).play_at(id, point, hearing_distance, level);
}
