// Runs a tag-team room for its members, whatever ways lead to them: answers commands, tells everybody of changes, and
// sends the battle's frames at their pace without waiting for late inputs.
//
// One thread uses it.
#pragma once

#include "core/timing.h"
#include "peer/tag/kernel.h"

#include <map>
#include <string>

class TagCoordinator {
public:
    explicit TagCoordinator(std::string code) : code_(std::move(code)) { kernel_.pacesInput = true; }
    virtual ~TagCoordinator() = default;
    TagCoordinator(const TagCoordinator &) = delete;

    void take(u32 member, const TagCommandRecord &record);
    void leave(u32 member); // his connection is gone
    void tick();            // sends the frames that are due; once a millisecond or two
    u32 findSilent();       // a member whom all wait for in vain, while his connection lives; 0 for none

protected:
    virtual void send(u32 member, const TagCommandRecord &record) = 0;
    virtual void sendFrame(const TagCommandRecord &frame) { sendAll(frame); }
    void sendAll(const TagCommandRecord &record);
    void answer(u32 member, TtResult result, u32 serial);
    void reply(u32 member, TtResult result, u32 serial); // not more than he can need

    TagKernel kernel_ = {};

private:
    struct Sender {
        Stopwatch heard;
        Quota chat, choices, replies;
    };

    bool isTooMuch(u32 member, i32 number);
    void tellAll(TtResult result, u32 asker = 0, u32 serial = 0);
    void relayChat(u32 member, TagChatRecord chat);

    const std::string code_;
    u64 nextFrame_ = 0; // of Clock_Now; 0 while no battle runs
    Stopwatch phase_;   // since the room's last one
    std::map<u32, Sender> senders_;
};
