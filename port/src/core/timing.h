// Times for all that polls, waits and tries again, in milliseconds.
#pragma once

#include "platform/clock.h"

// Since it was made or started anew.
class Stopwatch {
public:
    void restart() { start_ = Clock_Now(); }
    u64 ns() const { return Clock_Now() - start_; }
    u64 ms() const { return ns() / kNsPerMs; }
    bool reached(u64 milliseconds) const { return ns() >= milliseconds * kNsPerMs; }

private:
    u64 start_ = Clock_Now();
};

// Due at the first question, then once an interval.
class Repeat {
public:
    bool isDue(u64 milliseconds)
    {
        const u64 now = Clock_Now();
        if (last_ && now - last_ < milliseconds * kNsPerMs)
            return false;
        last_ = now;
        return true;
    }

private:
    u64 last_ = 0;
};

// So many an interval.
class Quota {
public:
    // False for what is more than that.
    bool allows(u32 most, u64 milliseconds)
    {
        if (interval_.isDue(milliseconds))
            taken_ = 0;
        return taken_++ < most;
    }

private:
    Repeat interval_;
    u32 taken_ = 0;
};
