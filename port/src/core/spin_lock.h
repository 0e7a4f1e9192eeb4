// A lock that is held for moments only and may lie in memory that a saved state copies. Works with std::lock_guard.
#pragma once

#include <atomic>
#include <thread>

class SpinLock {
public:
    void lock()
    {
        while (held_.exchange(true, std::memory_order_acquire))
            std::this_thread::yield();
    }
    void unlock() { held_.store(false, std::memory_order_release); }

private:
    std::atomic<bool> held_ = false;
};
