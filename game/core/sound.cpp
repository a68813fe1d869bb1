#include "game/core/sound.h"

#include "scene/tree.h"

void play(const Node& near, const std::string& id)
{
    SoundLog& log = near.tree().keep<SoundLog>();
    if (log.is_kept)
        log.played.push_back(id);
}

void play_at(const Node& near, const std::string& id, Vector3, double) { play(near, id); }
