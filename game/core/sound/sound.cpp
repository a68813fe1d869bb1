#include "game/core/sound/sound.h"

#include "game/core/sound/sfx.h"
#include "scene/tree.h"

#include <map>
#include <utility>

static void remember(const Node& near, const std::string& id)
{
    SoundLog& log = near.tree().keep<SoundLog>();
    if (log.is_kept)
        log.played.push_back(id);
}

// A program that hung hears at once what others did meanwhile: of seconds of shooting a single bang would be left.
static bool is_one_too_many(const Node& near, const std::string& id)
{
    struct Frame {
        double time = -1;
        std::map<std::string, int> started;
    };
    constexpr int MOST_ALIKE = 6; // more are heard no better
    Frame& frame = near.tree().keep<Frame>();
    if (std::exchange(frame.time, near.tree().seconds()) != near.tree().seconds())
        frame.started.clear();
    return ++frame.started[id] > MOST_ALIKE;
}

void play(const Node& near, const std::string& id)
{
    remember(near, id);
    SFX::of(near).play(id);
}

void play_at(const Node& near, const std::string& id, Vector3 point, double hearing_distance, double level)
{
    if (is_one_too_many(near, id))
        return;
    remember(near, id);
    SFX::of(near).play_at(id, point, hearing_distance, level);
}
