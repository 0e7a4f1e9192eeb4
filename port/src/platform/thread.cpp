/*
 * Starts and names threads and shifts their priority, through the system's own calls where the
 * standard library has none.
 */
#include "platform/thread.h"

#include "platform/file.h"

#include <SDL3/SDL_system.h>

#include <cstdlib>
#include <filesystem>
#include <pthread.h>
#include <sys/resource.h>
#include <system_error>
#include <thread>

bool Thread_Start(const char *name, std::function<void()> work)
{
    try {
        // The thread keeps the pointer, not a copy, so the name must outlive the call, as a
        // literal does.
        std::thread([name, work = std::move(work)] {
            Thread_Name(name);
            work();
        }).detach();
        return true;
    } catch (const std::system_error &) {
        return false;
    }
}

void Thread_Name(const char *name)
{
    pthread_setname_np(pthread_self(), name);
}

void Thread_GiveWay()
{
    constexpr int kBelowNormal = 5;
    setpriority(PRIO_PROCESS, 0, kBelowNormal); // on this system, that is the thread
}

void Thread_Prefer(std::string_view name)
{
    constexpr int kAboveNormal = -10;
    std::error_code error;
    for (std::filesystem::directory_iterator thread("/proc/self/task", error), end; !error && thread != end;
         thread.increment(error)) {
        // Each folder is named after a thread's number, and `comm` holds the thread's name with a
        // line end behind it.
        if (File_ReadWhole((thread->path() / "comm").c_str()) == std::string(name) + '\n')
            SDL_SetLinuxThreadPriority(std::atoi(thread->path().filename().c_str()), kAboveNormal);
    }
}
