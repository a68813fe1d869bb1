#include "game/core/sound/sfx.h"

#include "audio/sound_player.h"
#include "audio/sound_player_3d.h"
#include "base/letters.h"
#include "files/content.h"
#include "game/core/sound/sound_catalogue.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double ENEMY_NEAR_GAP = 3.0;
constexpr double ENEMY_NEAR_DISTANCE = 30.0;

// Content may name a file with its ending instead of an id.
std::string file_of(std::string_view id)
{
    const std::string ending = lower_case(id.substr(id.rfind('.') + 1));
    if (ending == "ogg" || ending == "wav" || ending == "mp3")
        return "sounds/" + std::string(id);
    const CatalogueSound* effect = find_sound(id);
    return "sounds/" + std::string(effect && !effect->file.empty() ? effect->file : id) + ".ogg";
}

} // namespace

SFX::SFX() : Node("SFX") {}

SFX& SFX::of(const Node& node) { return node.tree().keep_node<SFX>(); }

void SFX::play(std::string_view id, double level)
{
    const Sound sound = stream_of(id);
    // A grenade among ten enemies hits them all at once; ten equal sounds would only be one of deafening loudness.
    if (!sound || std::ranges::find(_begun, id) != _begun.end())
        return;
    _begun.emplace_back(id);
    SoundPlayer& player = add<SoundPlayer>();
    player.level = level;
    player.remove_when_finished();
    player.play(sound);
}

void SFX::play_at(std::string_view id, Vector3 place, double max_distance, double level)
{
    const Sound sound = stream_of(id);
    if (!sound)
        return;
    SoundPlayer3D& player = add<SoundPlayer3D>();
    player.position = place;
    player.unit_size = SPATIAL_UNIT_SIZE;
    player.max_distance = max_distance;
    player.level = level;
    player.remove_when_finished();
    player.play(sound);
}

void SFX::play_enemy_near(Vector3 place, std::string_view id)
{
    if (_enemy_near_gap > 0)
        return;
    _enemy_near_gap = ENEMY_NEAR_GAP;
    play_at(id, place, ENEMY_NEAR_DISTANCE);
}

Sound SFX::looping_stream(std::string_view id)
{
    Sound sound = stream_of(id);
    sound.loops = sound && sound.file->is_ogg; // other formats pad their ends with silence
    return sound;
}

Sound SFX::stream_of(std::string_view id)
{
    if (!has_display())
        return {};
    for (const Loaded& loaded : _loaded)
        if (loaded.id == id)
            return loaded.sound;

    Sound sound;
    if (has_sound(id))
        sound = Sound::read(content_path(file_of(id)));
    if (const CatalogueSound* effect = find_sound(id); !sound && effect && !effect->fallback.empty())
        sound = stream_of(effect->fallback);
    _loaded.push_back({std::string(id), sound});
    return sound;
}

bool SFX::has_sound(std::string_view id) { return !id.empty() && id.find("..") == id.npos && has_content(file_of(id)); }

std::string SFX::pick_variant(std::string_view id)
{
    std::vector<std::string> choices{std::string(id)};
    for (const char* number : {"_2", "_3"})
        if (const std::string variant = choices.front() + number; has_sound(variant))
            choices.push_back(variant);
    return _random.one_of(choices);
}

void SFX::frame(double seconds)
{
    _enemy_near_gap = move_toward(_enemy_near_gap, 0, seconds);
    _begun.clear();
}
