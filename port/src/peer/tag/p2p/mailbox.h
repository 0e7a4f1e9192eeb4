// What the game and the thread of its room leave for each other.
#pragma once

#include "peer/tag/transport.h"
#include "peer/tag/wake.h"

#include <atomic>
#include <deque>
#include <string>
#include <vector>

namespace p2p {

class Mailbox {
public:
    // For the game.
    bool put(const TagCommandRecord &record); // false when too much waits already
    std::optional<TagArrival> receive();      // the oldest
    u32 received() const;
    u32 unsent() const;
    std::string description() const;

    // For the room.
    std::vector<TagCommandRecord> takeAll();
    void give(const TagCommandRecord &record, u64 milliseconds);
    void describe(std::string description);
    void fail(const char *reason = "Could not establish or maintain a direct connection to the room.");

    std::atomic<const char *> failure = nullptr; // the first one; the room is over then
    std::atomic<bool> isOpen = false;            // the game knows its room
    std::atomic<i32> ping = -1;                  // milliseconds
    TagWake game, room;

private:
    mutable std::mutex lock_; // guards what follows
    std::deque<TagArrival> incoming_;
    std::vector<TagCommandRecord> outgoing_;
    std::string description_;
};

} // namespace p2p
