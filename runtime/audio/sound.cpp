#include "audio/sound.h"

#include "audio/sound_decoder.h"
#include "files/file.h"

Sound Sound::read(const std::string& path)
{
    Owned<SoundFile> file = make<SoundFile>();
    if (!read_file(path, file->data) || !SoundDecoder::describe(*file))
        return {};
    return {Shared<const SoundFile>(file.release())};
}
