// A member's way to the room of a service. When the room can do without its service in battles, inputs and frames go
// straight to the host and back, and all else stays as it is.
#pragma once

#include "peer/tag/direct/session.h"
#include "peer/tag/web_transport.h"

class TagDirect : public TagWeb {
public:
    explicit TagDirect(std::string service);

    void send(const TagCommandRecord &record) override;
    std::optional<TagArrival> receive() override;
    void wait() override;
    bool isDirect() const override { return isDirect_; }
    i32 abilities() const override;
    bool wantsTicket() const override { return offersLinks_ && !session_; }
    i32 ping(i32 ofRoom) const override { return isDirect_ ? session_->mail.ping.load() : ofRoom; }
    void roomAnswered(i32 ping) override;

private:
    bool takesFrames() const;
    bool wants(const TagCommandRecord &record) const;
    void look(const TagCommandRecord &record);
    void takeSnapshot(const TagCommandRecord &record);
    void takeSettings(const TagTransportRecord &settings);
    void takeTicket(const TagTicketRecord &record);
    void link(const direct::Entry &entry);

    const std::string service_;
    std::optional<TagNews> room_;
    bool offersLinks_ = false, isDirect_ = false;
    i32 roomPing_ = -1;
    std::optional<direct::Entry> newest_;      // with a ticket that isn't in use yet
    std::unique_ptr<direct::Session> session_; // once there is a ticket
};
