#include "game/screen/sound/menu_music.h"

#include "audio/sound_player.h"
#include "files/content.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr const char* TRACK = "sounds/intro_splash_screen_forest.ogg";
static constexpr double FADE_SECONDS = 2.0;
static constexpr double SILENT_DB = -60.0;

MenuMusic& MenuMusic::of(const Node& node) { return node.tree().keep_node<MenuMusic>(); }

MenuMusic::MenuMusic() : Node("MenuMusic") {}

void MenuMusic::play_menu()
{
    if (!has_display())
        return;
    _is_fading = false;
    if (!_player)
        _player = &add<SoundPlayer>();
    _player->level = 0;
    if (_player->is_playing())
        return;
    Sound track = Sound::read(content_path(TRACK));
    track.loops = true;
    _player->play(track);
}

void MenuMusic::fade_out()
{
    if (!_player || !_player->is_playing())
        return;
    _is_fading = true;
    _fade_speed = (_player->level - SILENT_DB) / FADE_SECONDS;
}

void MenuMusic::frame(double seconds)
{
    if (!_is_fading)
        return;
    _player->level -= _fade_speed * std::min(seconds, 0.2); // a map that loads in between doesn't cut it off
    if (_player->level > SILENT_DB)
        return;
    _is_fading = false;
    _player->stop();
}
