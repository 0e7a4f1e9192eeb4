// What one thread leaves for another, the oldest first.
#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <utility>

// A bounded queue between threads: each method holds the lock for its whole work, and what is
// taken out is a copy or the whole content, so nobody keeps a reference into it.
template <class T, std::size_t kMost>
class TagQueue {
public:
    bool put(const T &news) // false when too much waits already
    {
        const std::lock_guard guard(lock_);
        if (waiting_.size() >= kMost)
            return false;
        waiting_.push_back(news);
        return true;
    }
    template <class Change>
    void change(const Change &change) // of all that waits
    {
        // The lock is held while the caller's function runs, so that function must not call this
        // queue again: the mutex isn't recursive.
        const std::lock_guard guard(lock_);
        change(waiting_);
    }
    std::optional<T> take()
    {
        const std::lock_guard guard(lock_);
        if (waiting_.empty())
            return std::nullopt;
        const T oldest = waiting_.front();
        waiting_.pop_front();
        return oldest;
    }
    std::deque<T> takeAll()
    {
        const std::lock_guard guard(lock_);
        return std::exchange(waiting_, {});
    }
    std::size_t size() const
    {
        const std::lock_guard guard(lock_);
        return waiting_.size();
    }

private:
    mutable std::mutex lock_;
    std::deque<T> waiting_;
};
