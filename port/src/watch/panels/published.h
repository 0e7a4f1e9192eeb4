// A record that one thread publishes again and again, and others copy without ever holding it up.
#pragma once

#include "platform/types.h"

#include <array>
#include <atomic>
#include <bit>

template <class T>
class Published {
    static constexpr u32 kWords = sizeof(T) / sizeof(u32);
    static_assert(sizeof(T) % sizeof(u32) == 0);
    using Words = std::array<u32, kWords>;

public:
    void publish(const T &value)
    {
        const Words words = std::bit_cast<Words>(value);
        const u32 begun = sequence_.load(std::memory_order_relaxed) + 1;
        sequence_.store(begun, std::memory_order_relaxed);
        std::atomic_thread_fence(std::memory_order_release);
        for (u32 i = 0; i < kWords; i++)
            words_[i].store(words[i], std::memory_order_relaxed);
        sequence_.store(begun + 1, std::memory_order_release);
    }

    // False when the writer was faster every time; the value is the last attempt then.
    bool read(T *value) const
    {
        constexpr i32 kTries = 64;

        for (i32 i = 0; i < kTries; i++) {
            const u32 before = sequence_.load(std::memory_order_acquire);
            if (before & 1)
                continue;
            Words words;
            for (u32 k = 0; k < kWords; k++)
                words[k] = words_[k].load(std::memory_order_relaxed);
            *value = std::bit_cast<T>(words);
            std::atomic_thread_fence(std::memory_order_acquire);
            if (sequence_.load(std::memory_order_relaxed) == before)
                return true;
        }
        return false;
    }

    bool wasPublished() const { return sequence_.load(std::memory_order_acquire) > 1; }

private:
    std::atomic<u32> sequence_{0}; // odd while the record is being written
    std::array<std::atomic<u32>, kWords> words_{};
};
