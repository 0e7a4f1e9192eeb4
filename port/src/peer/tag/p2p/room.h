// A player's place in a room without a server: its host runs it, and the others have links to him alone.
//
// The room's thread uses it. What it wants of the game and the game of it goes through the mailbox.
#pragma once

#include "peer/tag/links.h"
#include "peer/tag/p2p/mailbox.h"
#include "peer/tag/p2p/relay.h"
#include "peer/tag/p2p/signals.h"

namespace p2p {

inline constexpr u32 kHost = 1; // the member's number

enum Channel : i32 { kControl, kInputs };

// Records of this room that never reach the game.
enum LinkRecord : i32 {
    kMissing = 110, // a guest asks for frames from this number on
    kHello,         // the host's, and the answer to it
};

struct Admission {
    u32 self;
    std::string room, generation, code;
};

class Room {
public:
    Room(Mailbox &mailbox, Signals &signals, Admission admission);
    virtual ~Room() = default;
    Room(const Room &) = delete;

    const Admission &admission() const { return admission_; }
    void follow(const json &description); // as the service has it now
    bool takeReply(u32 serial, const json &body) { return relay_.takeReply(serial, body); }
    virtual void hearGame(const TagCommandRecord &record) = 0;
    void pass(); // some hundred times a second

protected:
    struct Member {
        std::string name;
        Stopwatch since = {}; // his link was begun
        bool isAdmitted = false;
        std::optional<i32> version = {};  // he has answered the hello with it
        Quota requests = {}, echoes = {}; // for frames, and of pings

        u32 ping = 0; // the last one
        bool isPingOut = false;
        u64 pingedAt = 0, answeredAt = 0; // in milliseconds
        i32 roundTrip = -1;
    };

    virtual void met(u32, Member &) {} // one of his channels is open
    virtual void hear(u32 id, Member &member, const TagLinkNews &news) = 0;
    virtual void lost(u32 id, const Member &member) = 0;
    virtual void work() = 0;
    virtual void measured(i32 roundTrip) = 0; // to any member
    virtual void checkMembers() {}            // twice a second

    bool isReady(u32 member) const { return links_.isOpen(member, kControl) && links_.isOpen(member, kInputs); }

    Mailbox &mailbox_;
    const Admission admission_;
    std::map<u32, Member> members_; // to whom there is a link
    u32 epoch_ = 0;                 // of the room, as this player last heard
    TagLinks links_;

private:
    bool isWanted(u32 member) const;
    void openLinks();
    void hearLink(const TagLinkNews &news);
    void ping(u32 id, Member &member);
    void takeEcho(Member &member, const TagLinkNews &news);

    Signals &signals_;
    Relay relay_;
    std::map<u32, std::string> awaited_; // members to whom links are still to be opened, with their names
    Repeat checks_;
    const bool logsRoutes_;
};

} // namespace p2p
