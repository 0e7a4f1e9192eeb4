/*
 * Keeps one link for each member and turns what their PeerLinks report into news for the room's
 * thread. Each link has a listener, which puts its events into a locked queue and rings the wake;
 * next() then takes them out one by one and works on the links, which have no lock of their own.
 * Events name their link by a number that isn't used again, so those of a closed link find nothing
 * and are skipped, even if the same member has a new one. Records go out and come in as frames
 * that must bear the room's mark.
 */
#include "peer/tag/links.h"

#include "core/timing.h"

#include <algorithm>
#include <cstring>

std::string_view TagLink_Bytes(const TagLinkFrame &frame)
{
    // The view points into the frame itself, so the frame must outlive its use. In send() the
    // temporary one lives until the call is over.
    return {reinterpret_cast<const char *>(&frame), sizeof frame};
}

std::optional<TagLinkFrame> TagLink_Read(std::string_view bytes, const TagLinkMark &mark)
{
    TagLinkFrame frame;
    // Checked before the copy, which takes exactly this many bytes. They are copied since a view
    // of them needn't be aligned for the struct.
    if (bytes.size() != sizeof frame)
        return std::nullopt;
    std::memcpy(&frame, bytes.data(), sizeof frame);
    const bool isOurs = frame.mark == mark && frame.record.magic == kTagMagic;
    return isOurs ? std::optional(frame) : std::nullopt;
}

void TagLinks::setMark(const TagLinkMark &mark, u32 self)
{
    // Also decides about messages that wait in the queue: read() compares them with the mark that
    // holds when they are taken out, not when they came.
    mark_ = mark;
    self_ = self;
}

const TagLinks::Link *TagLinks::find(u32 member) const
{
    const auto found = std::ranges::find(links_, member, &Link::member);
    return found == links_.end() ? nullptr : &*found;
}

void TagLinks::open(u32 member, LinkSetup setup)
{
    // A member has at most one link, so an older one goes first.
    close(member);
    const u32 number = ++lastNumber_;
    Link link = {.member = member,
                 .number = number,
                 .makesOffer = setup.makesOffer,
                 .channels = std::vector(channels_.size(), -1),
                 .line = nullptr};
    // Whoever floods the room loses his link. After a line has stood still for some seconds, an honest guest's brings
    // some 300 at once.
    const u32 most = setup.makesOffer ? 500 : 5'000;
    // The listener holds the number, not a pointer to the link, which moves when the vector grows.
    // Its quota and its flag last as long as the link. The event that breaks the quota is turned
    // into kEnded, and whatever follows is dropped, so the end is told once and the queue stops
    // growing.
    const auto listener = [this, number, most, quota = Quota(), hasEnded = false](LinkEvent event) mutable {
        if (hasEnded)
            return;
        hasEnded = !quota.allows(most, 1'000);
        if (hasEnded)
            event = {LinkEvent::kEnded};
        arrived({.link = number, .event = std::move(event), .milliseconds = Clock_Ms()});
    };
    link.line = std::make_unique<PeerLink>(std::move(setup), listener);
    // The end that awaits the offer keeps its -1s here, and take() fills them as the channels come
    // in.
    if (link.makesOffer)
        std::ranges::transform(channels_, link.channels.begin(), [&](const TagLinkChannel &channel) {
            return link.line->openChannel(channel.label, channel.kind);
        });
    links_.push_back(std::move(link));
}

void TagLinks::close(u32 member)
{
    std::erase_if(links_, [member](const Link &link) { return link.member == member; });
}

void TagLinks::signal(u32 member, const TagLinkSignal &signal)
{
    const Link *link = find(member);
    if (!link || signal.text.empty())
        return;
    // An end that makes the offer takes just answers, and the other one just offers. Anything
    // else, or a text that is too long, is passed over silently.
    if (signal.kind == "candidate" && signal.text.size() <= kLongestLinkCandidate)
        link->line->addCandidate(signal.text);
    else if (signal.kind == (link->makesOffer ? "answer" : "offer") && signal.text.size() <= kLongestLinkDescription)
        link->line->describe(signal.text);
}

void TagLinks::arrived(Arrival arrival)
{
    {
        const std::lock_guard guard(lock_);
        arrivals_.push_back(std::move(arrival));
    }
    // Rung after the lock is released, so that the thread it wakes needn't wait for it.
    wake_.ring();
}

std::optional<TagLinks::Arrival> TagLinks::takeArrival()
{
    const std::lock_guard guard(lock_);
    if (arrivals_.empty())
        return std::nullopt;
    Arrival oldest = std::move(arrivals_.front());
    arrivals_.pop_front();
    return oldest;
}

std::optional<TagLinkNews> TagLinks::next()
{
    while (std::optional<Arrival> arrival = takeArrival()) {
        const auto link = std::ranges::find(links_, arrival->link, &Link::number);
        if (link == links_.end())
            continue;
        if (std::optional<TagLinkNews> news = read(*link, *arrival))
            return news;
    }
    return std::nullopt;
}

// Nothing when the room's thread needn't know.
std::optional<TagLinkNews> TagLinks::read(Link &link, Arrival &arrival)
{
    // Copied because close() below destroys the link that the reference stands for.
    const u32 member = link.member;
    LinkEvent &event = arrival.event;
    const auto found = std::ranges::find(link.channels, event.channel);
    // The check for a negative one matters: a missing channel is kept as -1, and the search would
    // find it. If nothing is found, the place computed below lies behind the end, so it is used
    // only where isKnown holds.
    const bool isKnown = event.channel >= 0 && found != link.channels.end();
    const i32 channel = static_cast<i32>(found - link.channels.begin());

    switch (event.kind) {
    case LinkEvent::kDescription:
        return TagLinkNews{TagLinkNews::kSignal, member, {.kind = event.name, .text = std::move(event.bytes)}};
    case LinkEvent::kCandidate:
        return TagLinkNews{TagLinkNews::kSignal, member, {"candidate", std::move(event.bytes), event.name}};
    case LinkEvent::kChannel:
        take(link, event.channel);
        return std::nullopt;
    case LinkEvent::kChannelOpen:
        return isKnown ? std::optional(TagLinkNews{.kind = TagLinkNews::kOpen, .member = member, .channel = channel})
                       : std::nullopt;
    case LinkEvent::kMessage: {
        const std::optional<TagLinkFrame> frame = TagLink_Read(event.bytes, mark_);
        // A member can't speak for another: the sender in the frame must be the one whose link it
        // came by.
        if (!isKnown || !frame || frame->sender != member)
            return std::nullopt;
        return TagLinkNews{.kind = TagLinkNews::kRecord,
                           .member = member,
                           .channel = channel,
                           .record = frame->record,
                           .milliseconds = arrival.milliseconds};
    }
    case LinkEvent::kEnded:
        close(member);
        return TagLinkNews{.kind = TagLinkNews::kEnded, .member = member};
    default:
        return std::nullopt;
    }
}

void TagLinks::take(Link &link, i32 channel)
{
    // The channel gets the first free place of its kind. Where each kind is listed once, a second
    // channel of that kind is refused, as is one whose kind is unknown. An end that made the offer
    // refuses them all.
    const std::optional<LinkChannelKind> offered = link.line->kindOf(channel);
    for (std::size_t i = 0; i < channels_.size(); i++) {
        if (link.makesOffer || link.channels[i] >= 0 || offered != channels_[i].kind)
            continue;
        link.channels[i] = channel;
        return link.line->accept(channel);
    }
    link.line->refuse(channel);
}

bool TagLinks::isOpen(u32 member, i32 channel) const
{
    const Link *link = find(member);
    // The channel is a place in the room's list and must lie within it. What the line gets is its
    // own number for it, or -1 while it isn't there.
    return link && link->line->isOpen(link->channels[static_cast<std::size_t>(channel)]);
}

bool TagLinks::send(u32 member, i32 channel, const TagCommandRecord &record)
{
    const Link *link = find(member);
    return link && link->line->send(link->channels[static_cast<std::size_t>(channel)],
                                    TagLink_Bytes({.mark = mark_, .sender = self_, .record = record}));
}

const char *TagLinks::route(u32 member) const
{
    const Link *link = find(member);
    return link ? link->line->route() : "unknown";
}
