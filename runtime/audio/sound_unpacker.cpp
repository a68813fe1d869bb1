#include "audio/sound_unpacker.h"

#include "audio/sound_decoder.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

class SoundUnpacker::Stream {
public:
    Stream(const Sound& sound, double from, int length, int ahead)
        : sound(sound)
        , from(from)
        , length(length)
        , ahead(static_cast<std::size_t>(ahead))
    {
    }

    const Sound sound;
    const double from;
    const int length;
    const std::size_t ahead;
    std::optional<SoundDecoder> decoder; // of the thread alone

    std::deque<Piece> pieces; // under the lock, as what follows
    bool is_over = false;
};

struct SoundUnpacker::Inside {
    std::mutex lock;
    std::condition_variable wanted, ready;
    std::vector<std::weak_ptr<Stream>> streams;
    bool ends = false;
    std::thread thread;

    std::shared_ptr<Stream> hungriest()
    {
        std::erase_if(streams, [](const std::weak_ptr<Stream>& stream) { return stream.expired(); });
        std::shared_ptr<Stream> found;
        for (const std::weak_ptr<Stream>& one : streams)
            if (std::shared_ptr<Stream> stream = one.lock(); stream && !stream->is_over
                && stream->pieces.size() < stream->ahead && (!found || stream->pieces.size() < found->pieces.size()))
                found = std::move(stream);
        return found;
    }
};

SoundUnpacker::SoundUnpacker() : _inside(std::make_unique<Inside>())
{
    _inside->thread = std::thread([this] { _work(); });
}

SoundUnpacker::~SoundUnpacker()
{
    {
        std::lock_guard guard(_inside->lock);
        _inside->ends = true;
    }
    _inside->wanted.notify_one();
    _inside->thread.join();
}

void SoundUnpacker::_work()
{
    std::unique_lock lock(_inside->lock);
    while (!_inside->ends) {
        std::shared_ptr<Stream> stream = _inside->hungriest();
        if (!stream) {
            _inside->wanted.wait(lock);
            continue;
        }
        lock.unlock();
        if (!stream->decoder)
            stream->decoder.emplace(stream->sound, stream->from);
        Piece piece{stream->decoder->position(), stream->decoder->read(stream->length)};
        piece.is_last = piece.samples.size() < static_cast<std::size_t>(stream->length * stream->sound.file->channels);
        lock.lock();
        stream->is_over = piece.is_last;
        stream->pieces.push_back(std::move(piece));
        _inside->ready.notify_one();
        lock.unlock();
        stream = nullptr; // closing its file may take a while, too
        lock.lock();
    }
}

std::shared_ptr<SoundUnpacker::Stream> SoundUnpacker::add(const Sound& sound, double from, int length, int ahead)
{
    auto stream = std::make_shared<Stream>(sound, from, length, ahead);
    {
        std::lock_guard guard(_inside->lock);
        _inside->streams.push_back(stream);
    }
    _inside->wanted.notify_one();
    return stream;
}

bool SoundUnpacker::take(Stream& stream, Piece& piece, bool waits)
{
    {
        std::unique_lock lock(_inside->lock);
        if (waits)
            _inside->ready.wait(lock, [&stream] { return !stream.pieces.empty() || stream.is_over; });
        if (stream.pieces.empty())
            return false;
        piece = std::move(stream.pieces.front());
        stream.pieces.pop_front();
    }
    _inside->wanted.notify_one();
    return true;
}
