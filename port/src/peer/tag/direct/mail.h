// What the game's thread and the thread of the direct links leave for each other.
#pragma once

#include "peer/tag/queue.h"
#include "peer/tag/transport.h"
#include "peer/tag/wake.h"

#include <array>
#include <atomic>
#include <functional>

namespace direct {

class Mail {
public:
    explicit Mail(std::function<void()> wakeGame) : wakeGame_(std::move(wakeGame)) {}

    // For the game.
    bool send(const TagCommandRecord &input); // false when too many wait
    void follow(const TagCommandRecord &snapshot);
    std::optional<TagArrival> read() { return frames_.take(); }
    bool hasNews() const { return frames_.size() > 0; }
    bool knows(const TagCommandRecord &frame); // which has come already

    // For the links. What isn't asked for waits.
    std::deque<TagCommandRecord> takeInputs() { return inputs_.takeAll(); }
    std::optional<TagCommandRecord> takeSnapshot(); // the newest
    void deliver(const TagCommandRecord &frame, u64 milliseconds);

    TagWake links;
    std::atomic<bool> isEnding = false;
    std::atomic<bool> hasFailed = false; // something was lost that the battle needs
    std::atomic<i32> ping = -1;          // to the host, in milliseconds; -1 until it is known
    std::atomic<i32> roomPing = -1;      // to the room's coordinator

private:
    const std::function<void()> wakeGame_;
    TagQueue<TagCommandRecord, 512> inputs_;
    TagQueue<TagArrival, 1024> frames_;
    std::mutex lock_; // guards the rest
    std::optional<TagCommandRecord> snapshot_;
    std::array<TagCommandRecord, 512> delivered_ = {}; // by their number's remainder
};

} // namespace direct
