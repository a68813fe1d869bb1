#include "game/screen/sound/music_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "math/scalar.h"

static constexpr const char* FILE_NAME = "musik.cfg";

MusicSettings::MusicSettings()
{
    const Record stored = read_ini(user_path(FILE_NAME)).sections.record("musik");
    loop_volume = clamp(stored.number("loop", loop_volume), 0.0, 1.0);
    fight_volume = clamp(stored.number("kampf", fight_volume), 0.0, 1.0);
}

void MusicSettings::save_settings() const
{
    write_ini(user_path(FILE_NAME), {{"musik", Record{{"loop", loop_volume}, {"kampf", fight_volume}}}});
}
