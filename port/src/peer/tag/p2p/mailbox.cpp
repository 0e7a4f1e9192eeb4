#include "peer/tag/p2p/mailbox.h"

#include <utility>

namespace p2p {

bool Mailbox::put(const TagCommandRecord &record)
{
    constexpr std::size_t kMost = 256;
    {
        const std::lock_guard guard(lock_);
        if (outgoing_.size() >= kMost)
            return false;
        outgoing_.push_back(record);
    }
    room.ring();
    return true;
}

std::vector<TagCommandRecord> Mailbox::takeAll()
{
    const std::lock_guard guard(lock_);
    return std::exchange(outgoing_, {});
}

void Mailbox::give(const TagCommandRecord &record, u64 milliseconds)
{
    constexpr std::size_t kMost = 1024;
    {
        const std::lock_guard guard(lock_);
        if (incoming_.size() >= kMost)
            return fail();
        incoming_.push_back({record, milliseconds, record.number != kTagInputs});
    }
    game.ring();
}

std::optional<TagArrival> Mailbox::receive()
{
    const std::lock_guard guard(lock_);
    if (incoming_.empty())
        return std::nullopt;
    const TagArrival oldest = incoming_.front();
    incoming_.pop_front();
    return oldest;
}

u32 Mailbox::received() const
{
    const std::lock_guard guard(lock_);
    return static_cast<u32>(incoming_.size());
}

u32 Mailbox::unsent() const
{
    const std::lock_guard guard(lock_);
    return static_cast<u32>(outgoing_.size());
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
