/*
 * Runs work under a timer that counts the processor time of the calling thread. When it runs out,
 * its signal reaches that same thread, and the handler jumps back into TimeLimit_Run, unless a
 * pause is held; then the timer tries again each millisecond.
 */
#include "platform/time_limit.h"

#include <algorithm>
#include <csetjmp>
#include <csignal>
#include <ctime>
#include <unistd.h>

namespace {

constexpr u64 kSecond = 1'000'000'000;
constexpr long kNextTry = 1'000'000; // after one that came during a pause

sigjmp_buf sWayOut;
thread_local volatile std::sig_atomic_t sPauses;

void leave(int)
{
    if (!sPauses)
        siglongjmp(sWayOut, 1);
}

timer_t createTimer()
{
    struct sigaction action = {};
    action.sa_handler = leave;
    action.sa_flags = SA_RESTART;
    sigaction(SIGVTALRM, &action, nullptr);

    sigevent event = {};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = SIGVTALRM;
    event._sigev_un._tid = gettid();
    timer_t timer = nullptr;
    timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer);
    return timer;
}

u64 processorTime()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return now.tv_sec * kSecond + now.tv_nsec;
}

void setTimer(timer_t timer, u64 time)
{
    const itimerspec setting = {{0, time ? kNextTry : 0},
                                {static_cast<time_t>(time / kSecond), static_cast<long>(time % kSecond)}};
    timer_settime(timer, 0, &setting, nullptr);
}

} // namespace

bool TimeLimit_Run(u64 *timeLeft, void (*work)(void *), void *context)
{
    static const timer_t timer = createTimer();
    const u64 end = processorTime() + *timeLeft;
    // Volatile, since a plain local that changes after sigsetjmp has no certain value after the
    // jump.
    volatile bool isDone = false;
    // The signal mask is saved, too: the jump skips the handler's return, which would else unblock
    // the signal for the next run.
    if (!sigsetjmp(sWayOut, true)) {
        // Zero would disarm the timer, and the work would have no limit.
        setTimer(timer, std::max<u64>(*timeLeft, 1));
        work(context);
        isDone = true;
    }
    setTimer(timer, 0);
    const u64 now = processorTime();
    *timeLeft = isDone && now < end ? end - now : 0;
    return isDone;
}

TimeLimitPause::TimeLimitPause()
{
    sPauses = sPauses + 1;
}

TimeLimitPause::~TimeLimitPause()
{
    sPauses = sPauses - 1;
}
