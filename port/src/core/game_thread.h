// How other threads deal with the game: they leave it work, and see copies of what it shows.
#pragma once

#include <functional>
#include <mutex>

// The game thread does it at its next vertical blank, or while it waits for the network.
void GameThread_Do(std::function<void()> work);
void GameThread_Work(); // on it

template <class Value>
class Shown {
public:
    void set(const Value &value)
    {
        std::lock_guard lock(lock_);
        value_ = value;
    }
    Value get() const
    {
        std::lock_guard lock(lock_);
        return value_;
    }

private:
    mutable std::mutex lock_;
    Value value_ = {};
};
