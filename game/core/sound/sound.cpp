#include "game/core/sound/sound.h"

#include "game/core/sound/sfx.h"
#include "scene/tree.h"

static void remember(const Node& near, const std::string& id)
{
    SoundLog& log = near.tree().keep<SoundLog>();
    if (log.is_kept)
        log.played.push_back(id);
}

void play(const Node& near, const std::string& id)
{
    remember(near, id);
    SFX::of(near).play(id);
}

void play_at(const Node& near, const std::string& id, Vector3 point, double hearing_distance, double level)
{
    remember(near, id);
    SFX::of(near).play_at(id, point, hearing_distance, level);
}
