#include "platform/process.h"

#include <cerrno>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// The program gets the standard streams, but no other file that is open here. A process that ends at once stands in
// between, so that the system, not the game, has to note the program's end.
bool start(char *const arguments[], char *const environment[], bool inBackground)
{
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    const pid_t between = fork();
    if (between == 0) {
        if (inBackground)
            setpriority(PRIO_PROCESS, 0, PRIO_MAX - 1);
        pid_t program;
        _exit(posix_spawn(&program, arguments[0], &actions, nullptr, arguments, environment) != 0);
    }
    posix_spawn_file_actions_destroy(&actions);
    int status;
    return between > 0 && TEMP_FAILURE_RETRY(waitpid(between, &status, 0)) == between && status == 0;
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
    return start(arguments, environment, false);
}

bool Process_StartInBackground(char *const arguments[], char *const environment[])
{
    return start(arguments, environment, true);
}
