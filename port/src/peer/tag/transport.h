// A member's way to the coordinator of his room. Rooms on this machine need none.
//
// The game thread alone uses it, and only `wait` takes time. What ends the connection is said by `failure`: after that
// the owner destroys it.
#pragma once

#include "peer/tag/wire.h"

#include <string>

struct TagArrival {
    TagCommandRecord record;
    u64 milliseconds;       // of Clock_Now, when it came
    bool isFromRoom = true; // and not on a way of its own, on which inputs come although the coordinator is silent
};

class TagTransport {
public:
    virtual ~TagTransport() = default;
    TagTransport(const TagTransport &) = delete;

    // Once, before the first record: to the room with this code, or with null to a new one.
    virtual void enter(const char *) {}

    virtual void send(const TagCommandRecord &record) = 0;
    virtual std::optional<TagArrival> receive() = 0; // the oldest; also goes on with what `send` has begun
    virtual void wait() = 0;                         // until something comes, but 4 ms at most

    // For the player. Null while the connection holds, and while something that came before its end can be received.
    const char *failure() const { return failure_; }

    // Until then nobody expects a sign of the coordinator: the transport itself says when it takes too long.
    virtual bool isOpen() const { return true; }
    virtual std::string description() const { return {}; } // of the room, when it is one of the online service

    virtual void fallBehind() {}      // this machine is too slow: a room that runs here ends with that reason
    virtual void roomAnswered(i32) {} // so many milliseconds after it was asked, at best

    // How the rooms differ to which it leads.
    virtual bool isPaced() const { return false; }        // always, whatever the coordinator says
    virtual bool isDirect() const { return false; }       // now nobody stands between the players
    virtual i32 abilities() const { return 0; }           // what a service shall know of its member; 0: there is none
    virtual bool wantsTicket() const { return false; }    // of a service, for links between the players
    virtual i32 ping(i32 ofRoom) const { return ofRoom; } // milliseconds, where the way has a measure of its own

    // Records that wait, for reports.
    virtual u32 received() const { return 0; }
    virtual u32 unsent() const { return 0; }

protected:
    TagTransport() = default;
    void fail(const char *reason) // the first one counts
    {
        if (!failure_)
            failure_ = reason;
    }

private:
    const char *failure_ = nullptr;
};
