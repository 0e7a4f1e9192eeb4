// A file that only one holder has at a time, in this process or any other. The end of a process frees what it held.
#pragma once

#include <utility>

class FileLock {
public:
    FileLock() = default;
    explicit FileLock(const char *path); // makes the file; errno is EWOULDBLOCK when another holds it
    FileLock(FileLock &&other) noexcept : file_(std::exchange(other.file_, -1)) {}
    FileLock &operator=(FileLock other) noexcept
    {
        std::swap(file_, other.file_);
        return *this;
    }
    ~FileLock();

    bool isHeld() const { return file_ >= 0; }

private:
    int file_ = -1;
};
