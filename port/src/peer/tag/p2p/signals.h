// What the members of a room tell each other through the online service, until their links stand.
#pragma once

#include "core/timing.h"
#include "peer/tag/links.h"
#include "peer/tag/p2p/requests.h"

#include <functional>
#include <map>

namespace p2p {

class Signals {
public:
    void enter(std::string generation, u32 self);

    void send(u32 to, const TagLinkSignal &signal); // again, until the service has taken it
    void receive(const json &signal);               // it waits, also for the own admission
    bool takeReply(u32 serial, const json &body);
    void repeat();
    void poll(); // while a link is being made: the service may have lost what it had to tell

    // `take` returns false while the sender isn't known yet.
    void deliver(const std::function<bool(u32 from, const TagLinkSignal &signal)> &take);

private:
    struct Sent {
        json payload;
        u64 retry, end; // in milliseconds
    };
    struct Held {
        json signal;
        Stopwatch since;
    };

    void track(Sent signal);

    std::string generation_;
    u32 self_ = 0;
    std::map<u32, Sent> sent_; // by their requests
    std::vector<Held> held_;

    u32 pollSerial_ = 0;
    u64 nextPoll_ = 0, cursor_ = 0;
};

} // namespace p2p
