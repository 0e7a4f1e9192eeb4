/*
 * Takes an exclusive flock without waiting; when that fails, the descriptor is closed at once and
 * errno still tells why the lock failed.
 */
#include "platform/file_lock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// Locks of fcntl wouldn't hold inside one process.
FileLock::FileLock(const char *path) : file_(open(path, O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
    if (file_ < 0 || !flock(file_, LOCK_EX | LOCK_NB))
        return;
    const int reason = errno;
    close(std::exchange(file_, -1));
    errno = reason;
}

FileLock::~FileLock()
{
    if (file_ >= 0)
        close(file_);
}
