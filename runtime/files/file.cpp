#include "files/file.h"

#include "base/text.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

bool write_all(int file, std::string_view data)
{
    while (!data.empty()) {
        ssize_t written = ::write(file, data.data(), data.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        data.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

// Several programs may share a folder, such as two players of one household: whoever comes second waits, and finds the
// first one's file renamed.
int open_alone(const std::string& path, mode_t rights)
{
    for (;;) {
        const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, rights);
        struct stat own {
        }, there{};
        if (file < 0 || ::flock(file, LOCK_EX) != 0 // some network drives have no locks
            || (::fstat(file, &own) == 0 && ::stat(path.c_str(), &there) == 0 && own.st_ino == there.st_ino))
            return file;
        ::close(file);
    }
}

} // namespace

bool read_file(const std::string& path, std::string& data)
{
    data.clear();
    int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    struct stat about {};
    bool is_read = ::fstat(file, &about) == 0 && S_ISREG(about.st_mode);
    // One byte more than it should hold shows the end without another round.
    data.resize(is_read ? static_cast<std::size_t>(about.st_size) + 1 : 0);
    std::size_t length = 0;
    while (is_read) {
        ssize_t count = ::read(file, data.data() + length, data.size() - length);
        if (count < 0 && errno == EINTR)
            continue;
        is_read = count >= 0;
        if (count <= 0)
            break;
        length += static_cast<std::size_t>(count);
        if (length == data.size())
            data.resize(length * 2);
    }
    ::close(file);
    data.resize(is_read ? length : 0);
    return is_read;
}

std::string read_file(const std::string& path)
{
    std::string data;
    read_file(path, data);
    return data;
}

bool write_file(const std::string& path, std::string_view data, Readers readers)
{
    std::string beside = path + ".tmp";
    mode_t rights = readers == Readers::ALL ? 0644 : 0600;
    int file = open_alone(beside, rights);
    if (file < 0 && errno == ENOENT && make_folder(folder_of(path)))
        file = open_alone(beside, rights);
    // Some disks report that they are full only when flushing.
    const bool is_written = file >= 0 && ::ftruncate(file, 0) == 0 && ::fchmod(file, rights) == 0
        && write_all(file, data) && ::fsync(file) == 0 && ::rename(beside.c_str(), path.c_str()) == 0;
    if (!is_written) {
        warn("%s: %s", path, std::strerror(errno)); // a full disk, a folder of somebody else's
        if (file >= 0)
            ::unlink(beside.c_str());
    }
    if (file >= 0)
        ::close(file);
    return is_written;
}

bool append_file(const std::string& path, std::string_view data, Readers readers)
{
    mode_t rights = readers == Readers::ALL ? 0644 : 0600;
    auto open = [&] { return ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, rights); };
    int file = open();
    if (file < 0 && errno == ENOENT && make_folder(folder_of(path)))
        file = open();
    if (file < 0)
        return false;
    bool is_written = write_all(file, data);
    return ::close(file) == 0 && is_written;
}

bool file_exists(const std::string& path) { return file_size(path) >= 0; }

bool folder_exists(const std::string& path)
{
    struct stat about {};
    return ::stat(path.c_str(), &about) == 0 && S_ISDIR(about.st_mode);
}

long long file_size(const std::string& path)
{
    struct stat about {};
    return ::stat(path.c_str(), &about) == 0 && S_ISREG(about.st_mode) ? about.st_size : -1;
}

double file_changed(const std::string& path)
{
    struct stat about {};
    if (::stat(path.c_str(), &about) != 0)
        return 0;
    return static_cast<double>(about.st_mtim.tv_sec) + static_cast<double>(about.st_mtim.tv_nsec) * 1e-9;
}

void touch_file(const std::string& path) { ::utimensat(AT_FDCWD, path.c_str(), nullptr, 0); }

std::string file_stamp(const std::string& path)
{
    struct stat about {};
    if (::stat(path.c_str(), &about) != 0)
        return "";
    return std::to_string(about.st_ino) + ':' + std::to_string(about.st_size) + ':'
        + std::to_string(about.st_mtim.tv_sec) + ':' + std::to_string(about.st_mtim.tv_nsec);
}

double free_space(const std::string& folder)
{
    std::error_code problem;
    return double(fs::space(folder, problem).available); // unknown: as if there were endless room
}

bool make_folder(const std::string& path)
{
    std::error_code problem;
    fs::create_directories(path, problem);
    return folder_exists(path);
}

bool rename_file(const std::string& from, const std::string& to) { return ::rename(from.c_str(), to.c_str()) == 0; }

bool copy_file(const std::string& from, const std::string& to, Readers readers)
{
    std::string data;
    return read_file(from, data) && write_file(to, data, readers);
}

bool delete_file(const std::string& path) { return ::unlink(path.c_str()) == 0; }

bool delete_folder(const std::string& path)
{
    std::error_code problem;
    fs::remove_all(path, problem);
    return !problem;
}

std::vector<std::string> files_in(const std::string& folder, std::string_view ending)
{
    std::vector<std::string> names;
    std::error_code problem;
    for (fs::directory_iterator i(folder, problem), end; !problem && i != end; i.increment(problem)) {
        std::string name = i->path().filename().string();
        if (!i->is_directory(problem) && std::string_view(name).ends_with(ending))
            names.push_back(std::move(name));
    }
    std::sort(names.begin(), names.end());
    return names;
}

std::string absolute_path(const std::string& path)
{
    std::error_code problem;
    fs::path absolute = fs::weakly_canonical(fs::absolute(path, problem), problem);
    return problem ? path : absolute.string();
}

std::string file_name(std::string_view path) { return std::string(path.substr(path.find_last_of('/') + 1)); }

std::string base_name(std::string_view path)
{
    std::string name = file_name(path);
    std::size_t point = name.find_last_of('.');
    return point == std::string::npos || point == 0 ? name : name.substr(0, point);
}

std::string folder_of(std::string_view path)
{
    std::size_t slash = path.find_last_of('/');
    return std::string(slash == std::string_view::npos ? "." : slash == 0 ? "/" : path.substr(0, slash));
}
