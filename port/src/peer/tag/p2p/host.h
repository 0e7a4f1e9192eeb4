// The host's place: he coordinates the room for everybody.
#pragma once

#include "peer/tag/coordinator.h"
#include "peer/tag/p2p/room.h"
#include "peer/tag/sent_frames.h"

namespace p2p {

class Host : public Room, private TagCoordinator {
public:
    // `opening` is what his game wants the room to be like.
    Host(Mailbox &mailbox, Signals &signals, const Admission &admission, const TagCommandRecord &opening);
    ~Host() override;

    void hearGame(const TagCommandRecord &record) override { command(kHost, record); }

private:
    void met(u32 id, Member &member) override;
    void hear(u32 id, Member &member, const TagLinkNews &news) override;
    void lost(u32 id, const Member &member) override;
    void work() override;
    void measured(i32) override {}
    void checkMembers() override;

    void send(u32 member, const TagCommandRecord &record) override;
    void sendFrame(const TagCommandRecord &frame) override;

    void admit(u32 id, Member &member);
    void command(u32 member, const TagCommandRecord &record);
    TtResult judgeRules(const TagCommandRecord &record) const;
    void sendMissing(u32 member, const TagCommandRecord &request);
    void reportMismatch();

    const TagOpenRecord opening_;
    TagSentFrames frames_; // of this epoch
    Stopwatch leased_;
    i32 leasedPhase_ = -1;
    u32 reported_ = 0; // of the kernel's comparisons
};

} // namespace p2p
