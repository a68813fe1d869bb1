#include "audio/playback.h"

#include "audio/audio.h"

Playback::~Playback() { _fall_silent(); }

void Playback::play(Sound sound, double from)
{
    stop();
    if (!sound)
        return;
    _sound = std::move(sound);
    _position = from;
    _is_playing = _begins = true;
    _is_paused = false;
    if (_node.is_in_world())
        _go_on();
}

void Playback::stop()
{
    _fall_silent();
    _is_playing = false;
    _position = 0;
}

void Playback::_go_on()
{
    if (!_is_playing || _audio)
        return;
    _audio = &Audio::of(_node);
    _audio->_add(*this);
}

void Playback::_fall_silent()
{
    if (_audio)
        _audio->_drop(*this);
    _audio = nullptr;
}
