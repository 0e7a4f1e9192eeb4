#include "peer/tag/p2p/mailbox.h"

#include <utility>

namespace p2p {

bool Mailbox::put(const TagCommandRecord &record)
{
    if (!outgoing_.put(record))
        return false;
    room.ring();
    return true;
}

void Mailbox::give(const TagCommandRecord &record, u64 milliseconds)
{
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
