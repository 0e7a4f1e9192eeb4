#include "peer/tag/p2p/mailbox.h"

#include <iterator>
#include <utility>

namespace p2p {

namespace {

// A snapshot says all that an earlier one did, so a game that loads finds one and not hundreds. What was refused, and
// what frames of a battle follow, stays. The shared options stand before their snapshot.
void forgetSnapshot(std::deque<TagArrival> &waiting)
{
    for (auto last = waiting.end(); last != waiting.begin();) {
        --last;
        if (last->record.number == kTagInputs)
            return;
        if (last->record.number != kTagSnapshot || std::bit_cast<TagSnapshotRecord>(last->record).result)
            continue;
        const bool hasOptions = last != waiting.begin() && std::prev(last)->record.number == kTagSharedOptions;
        waiting.erase(hasOptions ? std::prev(last) : last, std::next(last));
        return;
    }
}

} // namespace

bool Mailbox::put(const TagCommandRecord &record)
{
    if (!outgoing_.put(record))
        return false;
    room.ring();
    return true;
}

void Mailbox::give(const TagCommandRecord &record, u64 milliseconds)
{
    constexpr std::size_t kMostBeforeChat = 512; // the rest is for what the game can't do without

    if (record.number == kTagChat && incoming_.size() >= kMostBeforeChat)
        return;
    if (record.number == kTagSnapshot)
        incoming_.change(forgetSnapshot);
    if (!incoming_.put({record, milliseconds, record.number != kTagInputs}))
        return fail();
    game.ring();
}

void Mailbox::describe(std::string description)
{
    const std::lock_guard guard(lock_);
    description_ = std::move(description);
}

std::string Mailbox::description() const
{
    const std::lock_guard guard(lock_);
    return description_;
}

void Mailbox::fail(const char *reason)
{
    const char *none = nullptr;
    failure.compare_exchange_strong(none, reason);
    game.ring();
}

} // namespace p2p
