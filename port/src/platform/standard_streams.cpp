#include "platform/standard_streams.h"

#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

bool Stream_IsOpen(std::FILE *stream)
{
    struct stat status;
    return !fstat(fileno(stream), &status);
}

bool Stream_HasPlace(std::FILE *stream)
{
    const dev_t nullDevice = makedev(1, 3);
    struct stat status;
    return !fstat(fileno(stream), &status) && !(S_ISCHR(status.st_mode) && status.st_rdev == nullDevice);
}

bool Stream_Open(std::FILE *stream, const char *path)
{
    const int file = open(path, O_WRONLY | O_CREAT | O_TRUNC, 0644);
    if (file < 0)
        return false;
    // The system gives the lowest free number, which may be the closed stream's own.
    if (file != fileno(stream)) {
        dup2(file, fileno(stream));
        close(file);
    }
    return true;
}

void Stream_Occupy(std::FILE *stream)
{
    if (!Stream_IsOpen(stream))
        Stream_Open(stream, "/dev/null");
}

void Stream_OutliveReaders()
{
    // A handler, since programs that are started here would go on ignoring an ignored signal.
    std::signal(SIGPIPE, [](int) {});
}

void Stream_Follow(std::FILE *stream, std::FILE *other)
{
    dup2(fileno(other), fileno(stream));
}
