#pragma once

// How loud the music is, 0 to 1: tree().keep<MusicSettings>(), read from "musik.cfg".
struct MusicSettings {
    MusicSettings();
    void save_settings() const;

    double loop_volume = 0.6; // calm music, also in shops
    double fight_volume = 0.6;
};
