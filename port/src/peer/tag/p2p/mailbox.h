// What the game and the thread of its room leave for each other.
#pragma once

#include "peer/tag/queue.h"
#include "peer/tag/transport.h"
#include "peer/tag/wake.h"

#include <atomic>
#include <string>

namespace p2p {

class Mailbox {
public:
    // For the game.
    bool put(const TagCommandRecord &record); // false when too much waits already
    std::optional<TagArrival> receive() { return incoming_.take(); }
    u32 received() const { return static_cast<u32>(incoming_.size()); }
    u32 unsent() const { return static_cast<u32>(outgoing_.size()); }
    std::string description() const;

    // For the room.
    std::deque<TagCommandRecord> takeAll() { return outgoing_.takeAll(); }
    void give(const TagCommandRecord &record, u64 milliseconds);
    void describe(std::string description);
    void fail(const char *reason = "Could not establish or maintain a direct connection to the room.");

    std::atomic<const char *> failure = nullptr; // the first one; the room is over then
    std::atomic<bool> isOpen = false;            // the game knows its room
    std::atomic<i32> ping = -1;                  // milliseconds
    TagWake game, room;

private:
    TagQueue<TagArrival, 1024> incoming_;
    TagQueue<TagCommandRecord, 256> outgoing_;
    mutable std::mutex lock_; // guards the description
    std::string description_;
};

} // namespace p2p
