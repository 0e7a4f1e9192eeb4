#include "platform/process.h"

#include <spawn.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

// Returns 0 when it can't be started. It gets the standard streams, but no other file that is open here.
pid_t start(char *const arguments[], char *const environment[])
{
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    pid_t process;
    const int error = posix_spawn(&process, arguments[0], &actions, nullptr, arguments, environment);
    posix_spawn_file_actions_destroy(&actions);
    return error ? 0 : process;
}

} // namespace

bool Process_ProgramPath(char *path, i32 size)
{
    const ssize_t length = readlink("/proc/self/exe", path, size);
    if (length < 0 || length >= size)
        return false;
    path[length] = 0;
    return true;
}

char **Process_Environment()
{
    return environ;
}

bool Process_Start(char *const arguments[], char *const environment[])
{
    return start(arguments, environment) > 0;
}

bool Process_StartInBackground(char *const arguments[], char *const environment[])
{
    const pid_t process = start(arguments, environment);
    return process > 0 && setpriority(PRIO_PROCESS, process, PRIO_MAX - 1) == 0;
}
