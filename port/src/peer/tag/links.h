// The direct links of a room, which join its host with each member. The thread of the room's network uses them.
//
// A link carries records, each in a frame that says which room it belongs to and who sends it.
#pragma once

#include "peer/tag/wake.h"
#include "peer/tag/wire.h"
#include "platform/links/peer_link.h"

#include <array>
#include <deque>

// What the frames of one room, in one generation of its links, begin with.
struct TagLinkMark {
    u32 magic;
    std::array<u32, 2> generation;

    bool operator==(const TagLinkMark &) const = default;
};

// Records that only links carry. Whoever gets a ping sends it back as its echo.
enum TagLinkRecord : i32 { kTagLinkPing = 107, kTagLinkEcho };

struct TagLinkFrame {
    TagLinkMark mark;
    u32 sender;
    TagCommandRecord record;
};
static_assert(sizeof(TagLinkFrame) == 528);

std::string_view TagLink_Bytes(const TagLinkFrame &frame);
std::optional<TagLinkFrame> TagLink_Read(std::string_view bytes, const TagLinkMark &mark); // none of another room

// What one end of a link tells the other to find it. It travels some other way.
struct TagLinkSignal {
    std::string kind;       // "offer", "answer" or "candidate"
    std::string text;       // a description or a candidate
    std::string media = {}; // of a candidate
};

struct TagLinkNews {
    enum Kind {
        kSignal, // for the other end
        kOpen,   // a channel
        kRecord,
        kEnded, // the link is gone already
    };

    Kind kind;
    u32 member;
    TagLinkSignal signal = {};
    i32 channel = -1; // its place in the room's list
    TagCommandRecord record = {};
    u64 milliseconds = 0; // of Clock_Now, when it came
};

struct TagLinkChannel {
    std::string label;
    LinkChannelKind kind;
};

class TagLinks {
public:
    // Each link has all the channels. Whoever makes the offer makes them, and the other end takes one of each kind.
    TagLinks(std::vector<TagLinkChannel> channels, TagWake &wake) : channels_(std::move(channels)), wake_(wake) {}

    void setMark(const TagLinkMark &mark, u32 self);

    void open(u32 member, LinkSetup setup);
    void close(u32 member);
    void closeAll() { links_.clear(); }
    bool has(u32 member) const { return find(member) != nullptr; }

    void signal(u32 member, const TagLinkSignal &signal);
    std::optional<TagLinkNews> next(); // none of a link that was closed meanwhile

    bool isOpen(u32 member, i32 channel) const;
    bool send(u32 member, i32 channel, const TagCommandRecord &record); // false when it is lost
    const char *route(u32 member) const;                                // "direct", "relay" or "unknown"

private:
    struct Link {
        u32 member, number;
        bool makesOffer;
        std::vector<i32> channels; // in the order of the room's; -1 until it is there
        std::unique_ptr<PeerLink> line;
    };
    struct Arrival {
        u32 link;
        LinkEvent event;
        u64 milliseconds;
    };

    const Link *find(u32 member) const;
    void arrived(Arrival arrival);
    std::optional<Arrival> takeArrival();
    std::optional<TagLinkNews> read(Link &link, Arrival &arrival);
    void take(Link &link, i32 channel);

    const std::vector<TagLinkChannel> channels_;
    TagWake &wake_;
    TagLinkMark mark_ = {};
    u32 self_ = 0;
    u32 lastNumber_ = 0;

    std::mutex lock_; // guards what has arrived
    std::deque<Arrival> arrivals_;
    std::vector<Link> links_; // their thread uses what stands above
};
