// Wakes the one thread that waits for news.
#pragma once

#include "platform/types.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

class TagWake {
public:
    void ring()
    {
        {
            const std::lock_guard guard(lock_);
            hasRung_ = true;
        }
        rings_.notify_one();
    }

    // Returns at once when it has rung since the last time.
    void wait(u64 milliseconds)
    {
        std::unique_lock guard(lock_);
        rings_.wait_for(guard, std::chrono::milliseconds(milliseconds), [this] { return hasRung_; });
        hasRung_ = false;
    }

private:
    std::mutex lock_;
    std::condition_variable rings_;
    bool hasRung_ = false;
};
