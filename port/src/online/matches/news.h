// What the service is told of a match, again and again until it has answered for good.
//
// Whoever calls anything here holds `lock`.
#pragma once

#include "online/rooms/state.h"

namespace online {

struct MatchNews {
    static constexpr u64 kDone = 1;

    u64 patience, pause; // until it is told again without an answer, and else
    std::string project; // no other service is told
    u64 next = 0;        // not before
    u64 end = 0;         // 0: not known yet
    u32 serial = 0;      // of what awaits an answer; 0 nothing does

    MatchNews(u64 patience, u64 pause = 3'000);
    bool isDue() const { return !hasEnded() && Clock_Ms() >= next && isForService(); }
    bool hasEnded() const { return end && Clock_Ms() >= end; }

    void tell(u32 number, const char *command, const json &message);
    bool takeAnswer(u32 number); // false when that is the answer to something else

private:
    bool isForService() const;
};

extern u32 watchSerial; // of what was last told while a match runs

i32 outcomeOf(i32 result); // the side that won, 2 neither

} // namespace online
