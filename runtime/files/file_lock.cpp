#include "files/file_lock.h"

#include "base/calendar.h"
#include "files/file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <utility>

FileLock::FileLock(const std::string& path, double most_seconds)
{
    auto open = [&] { return ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644); };
    int file = open();
    if (file < 0 && make_folder(folder_of(path)))
        file = open();
    for (double end = passed_seconds() + most_seconds; file >= 0; usleep(2000)) {
        if (::flock(file, LOCK_EX | LOCK_NB) == 0) {
            _file = file;
            return;
        }
        if (passed_seconds() > end)
            break;
    }
    if (file >= 0)
        ::close(file);
}

FileLock::FileLock(FileLock&& other) noexcept : _file(std::exchange(other._file, -1)) {}

FileLock& FileLock::operator=(FileLock&& other) noexcept
{
    std::swap(_file, other._file);
    return *this;
}

FileLock::~FileLock()
{
    if (_file >= 0)
        ::close(_file);
}

bool FileLock::is_free(const std::string& path)
{
    int file = ::open(path.c_str(), O_RDWR | O_CLOEXEC);
    bool is_free = file < 0 || ::flock(file, LOCK_SH | LOCK_NB) == 0;
    if (file >= 0)
        ::close(file);
    return is_free;
}
