#include "platform/thread.h"

#include <pthread.h>
#include <sys/resource.h>
#include <system_error>
#include <thread>

bool Thread_Start(const char *name, std::function<void()> work)
{
    try {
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
