#include "audio/sound.h"

#include "audio/sound_decoder.h"
#include "files/file.h"

static constexpr long long KEPT_UP_TO = 300'000; // bytes

Sound Sound::read(const std::string& path)
{
    Owned<SoundFile> file = make<SoundFile>();
    file->path = path;
    const long long size = file_size(path);
    if (size <= 0 || (size <= KEPT_UP_TO && !read_file(path, file->data)) || !SoundDecoder::describe(*file))
        return {};
    return {Shared<const SoundFile>(file.release())};
}
