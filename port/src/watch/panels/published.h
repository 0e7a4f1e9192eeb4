// Records that one thread publishes again and again, and others copy without ever holding it up.
#pragma once

#include "platform/types.h"

#include <atomic>
#include <type_traits>

// Tells a reader whether the writer was at work while he copied.
class PublishSequence {
public:
    template <class Copy>
    void publish(Copy copy)
    {
        const u32 begun = sequence_.load(std::memory_order_relaxed) + 1;
        sequence_.store(begun, std::memory_order_relaxed);
        std::atomic_thread_fence(std::memory_order_release);
        copy();
        sequence_.store(begun + 1, std::memory_order_release);
    }

    // False when the writer was faster every time; what the last attempt has copied is useless then. `copy` returns
    // false when it can't go on with what it finds.
    template <class Copy>
    bool read(Copy copy) const
    {
        constexpr i32 kTries = 64;

        for (i32 i = 0; i < kTries; i++) {
            const u32 before = sequence_.load(std::memory_order_acquire);
            if (before & 1 || !copy())
                continue;
            std::atomic_thread_fence(std::memory_order_acquire);
            if (sequence_.load(std::memory_order_relaxed) == before)
                return true;
        }
        return false;
    }

    bool wasPublished() const { return sequence_.load(std::memory_order_acquire) > 1; }

private:
    std::atomic<u32> sequence_{0}; // odd while the record is being written
};

// Word by word, since the other thread may be copying, too.
template <class T>
void copyShared(T *to, const T *from, u64 count = 1)
{
    static_assert(sizeof(T) % sizeof(u32) == 0 && std::is_trivially_copyable_v<T>);
    auto *target = reinterpret_cast<u32 *>(to);
    auto *source = reinterpret_cast<u32 *>(const_cast<T *>(from));
    for (u64 i = 0; i < count * sizeof(T) / sizeof(u32); i++)
        std::atomic_ref(target[i]).store(std::atomic_ref(source[i]).load(std::memory_order_relaxed),
                                         std::memory_order_relaxed);
}

template <class T>
class Published {
public:
    void publish(const T &value)
    {
        sequence_.publish([&] { copyShared(&value_, &value); });
    }

    bool read(T *value) const
    {
        return sequence_.read([&] {
            copyShared(value, &value_);
            return true;
        });
    }

    bool wasPublished() const { return sequence_.wasPublished(); }

private:
    PublishSequence sequence_;
    T value_{};
};
