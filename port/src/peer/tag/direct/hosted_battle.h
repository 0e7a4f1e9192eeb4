// A battle that the host runs for the members of a room which belongs to a service. The service gets its frames, too,
// in their order: he keeps them for it while it can't be reached.
#pragma once

#include "core/timing.h"
#include "peer/tag/coordinator.h"
#include "peer/tag/sent_frames.h"

#include <functional>

namespace direct {

class HostedBattle : public TagCoordinator {
public:
    using Send = std::function<void(const TagCommandRecord &)>;
    HostedBattle(Send toMembers, Send toService)
        : TagCoordinator(""), toMembers_(std::move(toMembers)), toService_(std::move(toService))
    {
    }

    bool prepare(const TagCommandRecord &snapshot) { return Kernel_ImportArmed(&kernel_, snapshot); }
    bool start();
    void follow(const TtRoom &room); // the service knows who has seen the end
    const TagSentFrames &frames() const { return frames_; }
    u32 nextFrame() const { return kernel_.frames.next; }

    // The service's frames, from this one on.
    void stream(u32 next);
    void stopStream() { isStreaming_ = false; }
    void resend();                // what the service has missed
    std::optional<u32> findGap(); // now and then while that is gone: the first frame that it can still have

private:
    void send(u32, const TagCommandRecord &) override {} // the service says all the rest
    void sendFrame(const TagCommandRecord &frame) override;

    const Send toMembers_, toService_;
    TagSentFrames frames_;
    TagSentFrames kept_; // those that the service was told of when it had missed some
    bool isStreaming_ = false;
    u32 nextStreamed_ = 0;
    Repeat resends_, tells_;
};

} // namespace direct
