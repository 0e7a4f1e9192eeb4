// A direct connection between two copies of the game, as WebRTC has it: ICE finds a way between them, DTLS keeps it
// secret, and it carries either data channels or a voice.
//
// Each end has to hear the other's description and candidates, which travel some other way.
#pragma once

#include "platform/types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One that tells the own address or, with a user's name, passes everything on.
struct LinkServer {
    std::string host;
    u16 port;
    std::string user = {}, password = {};
};

struct LinkSetup {
    bool makesOffer;
    std::vector<LinkServer> servers = {};
    bool usesRelayOnly = false;
    std::optional<u32> voice = {}; // the number of the own voice; without one there are channels
};

struct LinkChannelKind {
    std::string protocol;
    bool isOrdered;
    bool isReliable; // another one sends each message once

    bool operator==(const LinkChannelKind &) const = default;
};

struct LinkEvent {
    enum Kind : i32 {
        kDescription, // for the other end; `name` is "offer" or "answer"
        kCandidate,   // for the other end; `name` is the media's
        kConnected,
        kChannel, // the other end has made one; it waits for `accept` or `refuse`
        kChannelOpen,
        kMessage,
        kVoice, // an RTP packet
        kEnded, // by the other end, or since it isn't heard any more; the last event
    };

    Kind kind;
    i32 channel = -1;
    std::string name = {};
    std::string bytes = {};
};

// What an end says may come from anybody; this is enough for it.
inline constexpr std::size_t kLongestLinkDescription = 14'000, kLongestLinkCandidate = 2'048;

class PeerLink {
public:
    // The listener runs on a thread of all links, and only leaves a message for the owner. It is never called once the
    // link is destroyed, which waits for it: so don't hold a lock then that it takes.
    PeerLink(LinkSetup setup, std::function<void(LinkEvent)> listener);
    ~PeerLink();
    PeerLink(const PeerLink &) = delete;

    // The other ends hear a little later of links that were destroyed: waits for it, since the process may end now.
    static void sayGoodbye();

    // What the other end said. It describes itself once: false for a second time, and when it can't be understood.
    bool describe(const std::string &description);
    void addCandidate(const std::string &candidate);

    i32 openChannel(const std::string &label, const LinkChannelKind &kind);
    std::optional<LinkChannelKind> kindOf(i32 channel) const;
    void accept(i32 channel); // its messages have waited
    void refuse(i32 channel);
    bool isOpen(i32 channel) const;

    // False when it isn't open, or too much waits already.
    bool send(i32 channel, std::string_view message);
    bool sendVoice(std::string_view packet);

    const char *route() const; // "direct", "relay" or "unknown"

private:
    std::shared_ptr<class Link> link_;
};
