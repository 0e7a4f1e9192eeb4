/*
 * Keeps a direct link to each peer and carries the signals by which links come about. The links
 * report through a listener that only puts news into a queue; listen() takes the queue and acts on
 * it, and what the other side must know leaves through tell_. Signals from outside end in apply(),
 * which hands them to the peer's link. With revisions, a signal counts only for the attempt it
 * names, and mend() starts anew what doesn't connect.
 */
#include "voice/links.h"

#include "core/environment.h"
#include "online/json.h"
#include "voice/frame.h"
#include "voice/sound.h"

#include <algorithm>
#include <cstdio>
#include <utility>

using online::number;
using online::text;

namespace {

constexpr u64 kOfferPause = 5'000;      // until the next attempt
constexpr u64 kShortestAttempt = 1'000; // that a request may end
constexpr u64 kRenewalPause = 1'000;    // links are work, and the others' voices wait for it

bool isCandidate(const std::string &line, const std::string &media)
{
    constexpr std::size_t kLongestMedia = 32;
    return !line.empty() && line.size() <= kLongestLinkCandidate && media.size() <= kLongestMedia;
}

} // namespace

void VoiceLinks::begin(const VoiceSession &session)
{
    // Has to come before the places are emptied: close() also removes the news that point to them.
    freeAll();
    room_.peers = {}; // nobody fades away into it
    hasRevisions_ = session.isSignalled();
    // With the same key the count of offers goes on, so the next offer is still newer than what
    // the other side has accepted.
    if (!hasRevisions_ || session.key != key_)
        agreements_.clear();
    key_ = session.key;
}

VoicePeer *VoiceLinks::find(u32 id)
{
    const auto peer = std::ranges::find(room_.peers, id, &VoicePeer::id);
    return id && peer != room_.peers.end() ? &*peer : nullptr;
}

void VoiceLinks::open(VoicePeer &peer)
{
    if (!makesOffer(peer)) {
        // What he has offered before now is lost, and only an offer of this age can be asked for again.
        peer.restartAskedAt = Clock_Ms() - kOfferPause + kShortestAttempt;
    } else if (hasRevisions_) {
        // Counted up first, so the first offer has 1. In a signal of the services, 0 stands for no
        // revision and is ignored.
        peer.revision = ++agreements_[peer.id].offered;
        peer.offeredAt = Clock_Ms();
    }
    // The peer keeps his place without a link, and apply() then ignores his signals.
    if (Port_GetEnv("KLX_VOICE_FORCE_RELAY"))
        return;
    // Keeps the peer's address, so a place in the room must not move while its link lives. The
    // time is taken here, because a voice packet's age counts from its arrival and not from the
    // next listen().
    const auto listener = [this, &peer](LinkEvent event) {
        const std::lock_guard guard(lock_);
        news_.push_back({&peer, std::move(event), Clock_Ms()});
    };
    peer.link =
        std::make_unique<PeerLink>(LinkSetup{.makesOffer = makesOffer(peer),
                                             .servers = servers_,
                                             .usesRelayOnly = Port_GetTestEnv("KLX_VOICE_ICE_RELAY_TEST") != nullptr,
                                             .voice = VoiceFrame_Source(room_.self)},
                                   listener);
}

void VoiceLinks::close(VoicePeer &peer)
{
    // The link goes first and outside the lock: what it still reports while it ends needs the
    // lock, and is then erased with the rest. Otherwise old news would reach the next link in this
    // place.
    peer.link = nullptr;
    peer.isConnected = false;
    const std::lock_guard guard(lock_);
    std::erase_if(news_, [&](const News &news) { return news.peer == &peer; });
}

void VoiceLinks::free(VoicePeer &peer)
{
    close(peer);
    // The listening outlives the place's reset, so that a voice that is sounding can still fade
    // out there instead of breaking off.
    VoiceListening last = std::move(peer.listening);
    last.end();
    peer = {};
    peer.listening = std::move(last);
}

void VoiceLinks::freeAll()
{
    for (VoicePeer &peer : room_.peers)
        free(peer);
}

// The revision given here matters to the side that answers. The side that offers passes 0, and
// open() then counts its own when there are revisions.
void VoiceLinks::reopen(VoicePeer &peer, u32 revision)
{
    close(peer);
    peer.listening.end();
    peer.revision = revision;
    open(peer);
}

void VoiceLinks::listen()
{
    std::vector<News> news;
    {
        // Held just for the swap, so the links don't wait while the news are dealt with. Nothing
        // in take() may close a peer: close() can't reach the news that are already taken out.
        const std::lock_guard guard(lock_);
        news.swap(news_);
    }
    for (News &one : news)
        take(*one.peer, one);
}

void VoiceLinks::take(VoicePeer &peer, News &news)
{
    LinkEvent &event = news.event;
    switch (event.kind) {
    case LinkEvent::kDescription:
        return tell(peer, {{"type", event.name}, {"sdp", event.bytes}});
    case LinkEvent::kCandidate:
        if (Port_GetEnv("KLX_RENDER_TEST") && event.bytes.find(" typ relay") != std::string::npos)
            std::fputs("klx voice: TURN relay candidate gathered\n", stderr);
        return tell(peer, {{"type", "candidate"}, {"candidate", event.bytes}, {"mid", event.name}});
    case LinkEvent::kVoice:
        // The number in the frame's header isn't asked for the speaker; the link the frame came
        // through tells who it is.
        if (const std::optional<VoiceFrame> frame = VoiceFrame_FromPeer(event.bytes))
            receiveAudio(peer, frame->number, frame->packet, news.milliseconds, true);
        return;
    case LinkEvent::kConnected:
        peer.isConnected = true;
        return;
    case LinkEvent::kEnded:
        peer.isConnected = false;
        return;
    default:
        return;
    }
}

void VoiceLinks::tell(const VoicePeer &peer, json signal)
{
    if (hasRevisions_)
        signal["revision"] = peer.revision;
    tell_(peer.id, std::move(signal));
}

void VoiceLinks::mend()
{
    const u64 now = Clock_Ms();
    for (VoicePeer &peer : room_.peers) {
        if (!peer.id || peer.isConnected)
            continue;
        if (makesOffer(peer)) {
            // reopen() sets offeredAt anew, so each attempt gets its full 5 seconds.
            if (now - peer.offeredAt >= kOfferPause)
                reopen(peer, 0);
        } else if (now - peer.restartAskedAt >= kOfferPause) {
            peer.restartAskedAt = now;
            // His program may have started anew, as it does after a match. Then it counts from the beginning.
            peer.revision = agreements_[peer.id].accepted = 0;
            tell_(peer.id, {{"type", "restart"}});
        }
    }
}

void VoiceLinks::takeSignal(u32 from, const json &signal)
{
    if (VoicePeer *const peer = find(from))
        apply(*peer, text(signal, "type"), signal);
}

// Signals can come in any order, and after what they belong to is long over.
void VoiceLinks::takeServicesSignal(const json &message)
{
    VoicePeer *const peer = find(number(message, "from"));
    const auto signal = message.find("body");
    if (!peer || signal == message.end() || !signal->is_object())
        return;
    const std::string kind = text(message, "kind");
    const u32 revision = number(*signal, "revision");
    if (kind == "restart") {
        // Only the side that offers can restart, and not within a second of its last offer, or
        // requests in quick succession would each end the attempt before.
        if (makesOffer(*peer) && Clock_Ms() - peer->offeredAt >= kShortestAttempt)
            reopen(*peer, 0);
    } else if (!revision) {
        return;
    } else if (kind == "offer") {
        takeOffer(*peer, *signal);
    } else if (kind == "answer" && revision == peer->revision) {
        apply(*peer, kind, *signal);
    } else if (kind == "candidate") {
        takeCandidate(*peer, *signal);
    }
}

void VoiceLinks::takeOffer(VoicePeer &peer, const json &signal)
{
    const u32 revision = number(signal, "revision");
    Agreement &agreement = agreements_[peer.id];
    // After 7 was accepted, 6 is too old, and the current revision is a repetition. Once mend()
    // has set both numbers to 0, a count that begins at 1 again is accepted.
    if (makesOffer(peer) || revision < agreement.accepted || revision == peer.revision)
        return;
    agreement.accepted = revision;
    reopen(peer, revision);
    peer.restartAskedAt = Clock_Ms(); // asked now, he would end the attempt that just begins
    apply(peer, "offer", signal);
    // The list is emptied whatever it holds: candidates of other revisions are of no more use.
    // They come after the offer, as they need the link that it has opened.
    for (const json &candidate : std::exchange(agreement.early, {})) {
        if (number(candidate, "revision") == revision)
            apply(peer, "candidate", candidate);
    }
}

void VoiceLinks::takeCandidate(VoicePeer &peer, const json &signal)
{
    constexpr std::size_t kMostEarly = 24;

    const u32 revision = number(signal, "revision");
    std::vector<json> &early = agreements_[peer.id].early;
    // A candidate can overtake its offer. It then waits in the list for takeOffer(), while one of
    // an older revision is dropped.
    if (revision == peer.revision)
        apply(peer, "candidate", signal);
    else if (revision > peer.revision && early.size() < kMostEarly)
        early.push_back(signal);
}

void VoiceLinks::apply(VoicePeer &peer, const std::string &kind, const json &signal)
{
    if (!peer.link)
        return;
    if (kind == "candidate") {
        const std::string line = text(signal, "candidate");
        if (isCandidate(line, text(signal, "mid")))
            peer.link->addCandidate(line);
        return;
    }
    const std::string description = text(signal, "sdp");
    // Each side takes only the description that its part calls for: who offers takes answers, and
    // the other takes offers.
    if (kind != (makesOffer(peer) ? "answer" : "offer") || description.size() > kLongestLinkDescription)
        return;
    // After he has lost the relay, his next offer is for a new link.
    if (!peer.link->describe(description) && kind == "offer" && !hasRevisions_ && peer.renewals.isDue(kRenewalPause)) {
        // The old link has refused this offer, so the new one is given the same description.
        reopen(peer, 0);
        peer.link->describe(description);
    }
}
