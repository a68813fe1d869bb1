#pragma once

#include <string>

// Holds a lock file, against other threads and other programs. It is free as soon as the holder's program ends,
// however it ends.
class FileLock {
public:
    FileLock() = default;
    FileLock(const std::string& path, double most_seconds); // waits; ask is_held()
    FileLock(FileLock&& other) noexcept;
    FileLock& operator=(FileLock&& other) noexcept;
    ~FileLock();

    bool is_held() const { return _file >= 0; }
    static bool is_free(const std::string& path); // nobody holds it, or there is no such file

private:
    int _file = -1;
};
