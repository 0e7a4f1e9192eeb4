/*
 * Passes text straight to the system's file calls.
 */
#include "platform/raw_output.h"

#include <fcntl.h>
#include <unistd.h>

i32 RawOutput_Create(const char *path)
{
    return open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
}

void RawOutput_Write(i32 output, const char *text, u64 length)
{
    // The system may take only part of the text, so the rest is offered again until a write fails.
    while (length) {
        const ssize_t written = write(output, text, length);
        if (written <= 0)
            return;
        text += written;
        length -= written;
    }
}

void RawOutput_Close(i32 output)
{
    close(output);
}
