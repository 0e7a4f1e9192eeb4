/*
 * Reads the system's monotonic clock plus an offset that only ever grows, and waits by it.
 * Clock_Now adds the offset, and Clock_SleepUntil takes it off again before it hands a time to the
 * kernel.
 */
#include "platform/clock.h"

#include <atomic>
#include <cerrno>
#include <ctime>
#include <immintrin.h>
#include <thread>

namespace {

constexpr u64 kSecond = 1'000'000'000;

// The scheduler wakes a thread up to this late.
constexpr u64 kSpin = 400'000;

constinit std::atomic<u64> sForwarded;

} // namespace

u64 Clock_Now()
{
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * kSecond + now.tv_nsec + sForwarded.load(std::memory_order_relaxed);
}

void Clock_Sleep(u64 milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void Clock_SleepUntil(u64 deadline)
{
    if (Clock_Now() + kSpin < deadline) {
        const u64 wake = deadline - kSpin - sForwarded;
        const timespec time = {static_cast<time_t>(wake / kSecond), static_cast<long>(wake % kSecond)};
        // The wake time is absolute, so starting again after a signal doesn't lengthen the wait.
        while (clock_nanosleep(CLOCK_MONOTONIC, TIMER_ABSTIME, &time, nullptr) == EINTR) {
        }
    }
    while (Clock_Now() < deadline)
        _mm_pause();
}

void Clock_Forward(u64 nanoseconds)
{
    sForwarded += nanoseconds;
}
