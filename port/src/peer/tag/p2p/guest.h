// A guest's place: he talks to the host alone.
#pragma once

#include "peer/tag/p2p/room.h"
#include "peer/tag/ping.h"

namespace p2p {

class Guest : public Room {
public:
    using Room::Room;

    void hearGame(const TagCommandRecord &record) override;

private:
    void hear(u32 id, Member &member, const TagLinkNews &news) override;
    void lost(u32, const Member &) override { mailbox_.fail(); }
    void work() override;
    void measured(i32 roundTrip) override;

    void answerHello(const TagCommandRecord &hello);
    void takeSnapshot(Member &host, const TagLinkNews &news);
    void takeFrame(const TagLinkNews &news);
    void giveFrames();

    Stopwatch entered_;
    TagPing ping_ = {};
    i32 phase_ = kRoomNone;
    u32 nextFrame_ = 0;
    std::map<u32, TagLinkNews> early_; // frames that wait for others, by their numbers
    Repeat asks_;                      // for those
};

} // namespace p2p
