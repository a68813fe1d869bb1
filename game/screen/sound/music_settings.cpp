#include "game/screen/sound/music_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "files/setting_rows.h"

static constexpr const char* FILE_NAME = "musik.cfg";

static const SettingRows<MusicSettings> ROWS = {
    {"loop", &MusicSettings::loop_volume, 0, 1},
    {"kampf", &MusicSettings::fight_volume, 0, 1},
};

MusicSettings::MusicSettings() { ROWS.read(read_ini(user_path(FILE_NAME)).sections.record("musik"), *this); }
void MusicSettings::save_settings() const { write_ini(user_path(FILE_NAME), {{"musik", ROWS.written(*this)}}); }
