#include "game/screen/sound/music_deck.h"

#include "audio/sound_player.h"
#include "files/content.h"
#include "math/scalar.h"

#include <cmath>

namespace {

constexpr const char* DIR = "sounds/musik/";
constexpr double TRACK_CROSS = 3.0; // seconds
constexpr double SILENT_DB = -80.0;

double decibels(double factor) { return 20 * std::log10(std::max(factor, 0.00001)); }

} // namespace

MusicDeck::MusicDeck(Node& parent, std::vector<std::string> tracks, bool resumes)
    : _tracks(std::move(tracks))
    , _resumes(resumes)
    , _active(&parent.add<SoundPlayer>("Musik"))
    , _other(&parent.add<SoundPlayer>("Musik"))
{
}

void MusicDeck::step(double seconds, bool is_wanted, double fade_in, double fade_out, double volume)
{
    if (_tracks.empty())
        return;
    _level = move_toward(_level, is_wanted, seconds / (is_wanted ? fade_in : fade_out));
    if (_level == 0) {
        for (SoundPlayer* player : {_active, _other})
            _resumes ? player->pause() : player->stop();
        return;
    }
    _active->pause(false);
    _other->pause(false);
    if (!_active->is_playing())
        _start_track(1);
    else if (_cross == 1 && _active->seconds_left() <= TRACK_CROSS) {
        std::swap(_active, _other);
        _start_track(0);
    }
    _cross = move_toward(_cross, 1, seconds / TRACK_CROSS);

    const double loudness = volume * std::sin(_level * PI / 2);
    _active->level = decibels(loudness * std::sin(_cross * PI / 2));
    if (_cross == 1)
        _other->stop();
    else
        _other->level = decibels(loudness * std::cos(_cross * PI / 2));
}

void MusicDeck::_start_track(double cross)
{
    std::vector<std::string> choices = _tracks;
    std::erase(choices, _last);
    _last = choices.empty() ? _tracks.front() : _random.one_of(choices);
    const Sound track = Sound::read(content_path(DIR + _last + ".ogg"));
    if (!track)
        return;
    _cross = cross;
    _active->level = SILENT_DB;
    _active->play(track);
}
