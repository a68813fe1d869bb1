#pragma once

#include "base/shared.h"

#include <string>

// A file as it was packed: Ogg Vorbis, WAV or MP3. Players unpack it.
struct SoundFile {
    std::string path;
    std::string data; // of short ones; music is read from the disk while it plays
    bool is_ogg = false;
    double seconds = 0;
    int rate = 0;
    int channels = 0;
};

// What players play. Light to copy; looping belongs to the copy, so that one file serves a hum and a single blow.
struct Sound {
    Shared<const SoundFile> file;
    bool loops = false;

    static Sound read(const std::string& path); // nothing when it is missing or no sound
    double seconds() const { return file ? file->seconds : 0; }
    explicit operator bool() const { return static_cast<bool>(file); }
};
