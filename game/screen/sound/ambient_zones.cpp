/*
 * Plays the looping sound of the zone in which the listener stands. A check at intervals picks the
 * zone and sets _target, and each frame moves _level towards it and turns it into decibels. One
 * player serves all zones, so a new sound has to wait until the old one has faded out.
 */
#include "game/screen/sound/ambient_zones.h"

#include "audio/audio.h"
#include "audio/sound_player.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/sound/sfx.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"

#include <cmath>

namespace {

constexpr double CHECK_INTERVAL = 0.25;
constexpr double FADE_IN_SECONDS = 2.0;
constexpr double FADE_OUT_SECONDS = 2.5;
constexpr double SILENT_DB = -60.0;

} // namespace

AmbientZones::AmbientZones() : Node("AmbientZones"), _reads_map(true) {}

AmbientZones::AmbientZones(std::vector<Record> map_objects) : Node("AmbientZones"), _objects(std::move(map_objects)) {}

void AmbientZones::ready()
{
    if (has_display()) {
        if (_reads_map) // only what is packaged: a server may not choose what is heard here
            _objects = map_object_list(*this).program_objects(map_profile(*this).data_path());
        for (const Record& object : _objects)
            if (object.text("type") == MapArea::TYPE && !object.text("klang").empty())
                _zones.push_back(
                    {MapArea(object), object.text("klang"), std::max(object.number("klang_lautstaerke", 1), 0.0)});
    }
    _objects.clear();
    // Without zones, as on a machine with no display, there is nothing to do in any frame.
    run_frames(!_zones.empty());
}

const AmbientZones::Zone* AmbientZones::_zone_here() const
{
    const Node3D* ears = listener ? listener.get() : first(LOCAL_PLAYER);
    // Where zones overlap, the earlier one in the list wins.
    if (ears)
        for (const Zone& zone : _zones)
            if (zone.area.contains(ears->world_position()))
                return &zone;
    return nullptr;
}

void AmbientZones::frame(double seconds)
{
    _next_check -= seconds;
    if (_next_check <= 0) {
        _next_check = CHECK_INTERVAL;
        _check_zone();
    }
    _level = move_toward(_level, _target, seconds / (_level < _target ? FADE_IN_SECONDS : FADE_OUT_SECONDS));
    if (!_player)
        return;
    // Half the level at volume 1 is about -6 dB. The 0.0001 keeps the logarithm away from zero; it
    // would give -80 and is raised to SILENT_DB.
    if (_level == 0 && _target == 0)
        _player->stop();
    else
        _player->level = std::max(SILENT_DB, 20 * std::log10(std::max(_level * _volume, 0.0001)));
}

void AmbientZones::_check_zone()
{
    const Zone* zone = _zone_here();
    const bool is_playing = _player && _player->is_playing();
    _target = 0;
    // Another sound can still be heard: the target of 0 lets it fade, and a later check starts the
    // new one.
    if (!zone || (zone->sound != _sound && is_playing && _level > 0))
        return;

    _volume = zone->volume;
    _target = 1;
    // The same sound goes on without a restart, in a neighbouring zone or when the listener
    // returns during the fade.
    if (zone->sound == _sound && is_playing)
        return;
    _sound = zone->sound;
    const Sound stream = SFX::of(*this).looping_stream(_sound);
    if (!_player)
        _player = &add<SoundPlayer>("Klang");
    _player->level = SILENT_DB;
    _player->play(stream);
    _level = 0;
    // If the sound did not start, the target falls back to 0 and the next check tries again.
    _target = _player->is_playing();
}
