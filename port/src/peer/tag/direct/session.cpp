// How a session runs, and what its links carry. What the service says stands in control.cpp.
#include "peer/tag/direct/session.h"

#include "core/environment.h"
#include "peer/ice_servers.h"

#include <SDL3/SDL_thread.h>

#include <cstdio>

namespace direct {

namespace {

constexpr i32 kInputs = 0; // the only channel
// Unordered and without resending, so a late record never holds up a newer one; the code makes up
// for losses by sending recent records again.
const TagLinkChannel kChannel = {.label = "KLX Zuv Urav",
                                 .kind = {.protocol = "klx-tag-input-v1", .isOrdered = false, .isReliable = false}};

} // namespace

Session::Session(Entry entry, std::function<void()> wakeGame)
    : mail(std::move(wakeGame)), entry_(std::move(entry)), links_({kChannel}, mail.links),
      servers_(Ice_Servers({Service::kStunOther}))
{
    // Started last, since run() uses members that must be built by then.
    thread_ = std::thread(&Session::run, this);
}

// The flag is set before the ring, so the woken thread finds it and leaves its loop. The join has
// to come before the members go away, since the thread uses them.
Session::~Session()
{
    mail.isEnding = true;
    mail.links.ring();
    thread_.join();
}

void Session::run()
{
    constexpr u64 kInBattle = 1, kElsewhere = 50;

    SDL_SetCurrentThreadPriority(SDL_THREAD_PRIORITY_HIGH); // all members wait for its frames
    while (!mail.isEnding) {
        step();
        mail.links.wait(isCommitted_ && isHost() ? kInBattle : kElsewhere);
    }
}

// One round of the thread. follow() may call reset(), which drops battle_ and clears isCommitted_,
// so the later steps ask for isCommitted_ again. A snapshot is taken out of the mail even before
// the links are committed, and is then thrown away.
void Session::step()
{
    connect();
    readService();
    readLinks();
    if (const std::optional<TagCommandRecord> snapshot = mail.takeSnapshot(); snapshot && isCommitted_)
        follow(*snapshot);
    if (isCommitted_)
        sendInputs();
    if (!generation_.empty())
        sendPing();
    if (!generation_.empty() && !isCommitted_)
        tellReady();
    if (isCommitted_)
        log();
    if (!isCommitted_ || !isHost())
        return;
    battle_->tick();
    battle_->resend();
    if (const std::optional<u32> first = battle_->findGap())
        tell("resume", {{"firstFrame", *first}});
}

// The way to the service stays. What the game has got of a battle counts even when the service goes on with it.
void Session::reset()
{
    links_.closeAll();
    peers_.clear();
    battle_ = nullptr;
    digest_.clear();
    // With these false and peers_ empty, step() sends no inputs and takeRecord() drops whatever
    // comes.
    isCommitted_ = hasRun_ = false;
    inputs_.clear();
    ping_ = {};
    mail.ping = -1;
    mail.hasFailed = false;
}

void Session::open(u32 member)
{
    const bool usesRelayOnly = Port_GetTestEnv("KLX_TAG_ICE_RELAY_TEST");
    peers_[member] = {};
    links_.open(member, {.makesOffer = isHost(), .servers = servers_, .usesRelayOnly = usesRelayOnly});
}

void Session::readLinks()
{
    while (const std::optional<TagLinkNews> news = links_.next()) {
        if (news->kind == TagLinkNews::kRecord)
            takeRecord(news->member, news->record, news->milliseconds, true);
        else if (news->kind == TagLinkNews::kSignal)
            tellSignal(*news);
    }
}

void Session::takeRecord(u32 sender, const TagCommandRecord &record, u64 milliseconds, bool isDirect)
{
    // Records of another epoch or from an unknown sender end here, so the cases below needn't
    // check.
    if (record.epoch != epoch_ || !peers_.contains(sender))
        return;
    switch (record.number) {
    case kTagLinkPing:
        return takePing(sender, record, isDirect);
    case kTagLinkEcho:
        return takeEcho(record, milliseconds, isDirect);
    case kTagInput:
        if (isCommitted_ && isHost())
            battle_->take(sender, record);
        return;
    case kTagInputs:
        if (isCommitted_ && !isHost())
            mail.deliver(record, milliseconds);
        return;
    }
}

// The host turns the ping into its echo: b, the number, stays, and a becomes the sender, so that a
// member can tell his own echo. The answer goes back the way the ping came, which lets the member
// time both ways.
void Session::takePing(u32 sender, TagCommandRecord record, bool isDirect)
{
    if (!isHost())
        return;
    record.number = kTagLinkEcho;
    record.a = static_cast<i32>(sender);
    if (!isDirect)
        return sendOverService(record);
    peers_[sender].isDirect = true;
    links_.send(sender, kInputs, record);
}

// An echo counts only while its number is still in its slot. Ping 40 sits in slot 8 until ping 72
// replaces it, at one ping per 250 ms some 8 seconds later. Both ways feed mail.ping, but only an
// echo over the link sets the host's ping in peers_, which isReady() compares.
void Session::takeEcho(const TagCommandRecord &record, u64 milliseconds, bool isDirect)
{
    constexpr u64 kLongest = 9'999;

    const u32 number = static_cast<u32>(record.b);
    const Ping &sent = sentPings_[number % sentPings_.size()];
    // An arrival before the sending time is refused first, since the unsigned difference would
    // wrap to a huge value.
    if (isHost() || static_cast<u32>(record.a) != entry_.member || sent.number != number ||
        milliseconds < sent.milliseconds || milliseconds - sent.milliseconds > kLongest)
        return;
    const i32 time = static_cast<i32>(milliseconds - sent.milliseconds);
    ping_.add(time);
    mail.ping = ping_.get();
    if (isDirect)
        peers_[host_] = {.isDirect = true, .ping = time};
}

void Session::sendToHost(const TagCommandRecord &record)
{
    links_.send(host_, kInputs, record);
    sendOverService(record);
}

void Session::sendPing()
{
    constexpr u64 kPause = 250;

    if (isHost() || !peers_.contains(host_) || !pings_.isDue(kPause))
        return;
    TagCommandRecord record = Ttw_Request(kTagLinkPing, epoch_);
    record.a = static_cast<i32>(host_);
    record.b = static_cast<i32>(++lastPing_);
    sentPings_[lastPing_ % sentPings_.size()] = {lastPing_, Clock_Ms()};
    sendToHost(record);
}

// Links must be worth it for each member.
bool Session::isReady(u32 member, const Peer &peer) const
{
    // With 40 ms over the link and 55 to the room a member can be ready; while roomPing is -1 he
    // can't. The host takes no echoes, so his peers' pings stay -1 and aren't asked for.
    const bool isQuicker = peer.ping >= 0 && peer.ping < mail.roomPing;
    return peer.isDirect && links_.isOpen(member, kInputs) && (isHost() || isQuicker);
}

void Session::tellReady()
{
    constexpr u64 kPause = 500;

    if (peers_.empty() || !readies_.isDue(kPause))
        return;
    json list = json::array();
    for (const auto &[member, peer] : peers_) {
        // One peer that isn't ready holds back the whole message until a later try.
        if (!isReady(member, peer))
            return;
        list.push_back({{"id", member}, {"rttMs", std::max(peer.ping, 0)}});
    }
    tell("ready", {{"peers", list}});
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag direct READY: self=%u peers=%zu RTT=%d relay=%d\n", entry_.member, peers_.size(),
                     mail.ping.load(), mail.roomPing.load());
}

void Session::log()
{
    constexpr u64 kPause = 5000;

    if (!Port_GetEnv("KLX_RENDER_TEST") || !logs_.isDue(kPause))
        return;
    std::fprintf(stderr, "tag direct RTT: host=%u self=%u measured-ms=%d relay-ms=%d next=%u\n", host_, entry_.member,
                 mail.ping.load(), mail.roomPing.load(), isHost() ? battle_->nextFrame() : 0);
    for (const auto &[member, peer] : peers_)
        std::fprintf(stderr, "tag direct ICE: peer=%u route=%s\n", member, links_.route(member));
}

void Session::follow(const TagCommandRecord &snapshot)
{
    const std::optional<TagNews> news = Ttw_Decode(snapshot);
    if (!news)
        return;
    const TtRoom &room = news->room;
    const bool isRunning = room.phase == kRoomRunning;
    // A room that isn't running yet is fine before the start, but not after it: hasRun_ tells the
    // two apart, and leaving the running phase ends the links.
    if (room.epoch != epoch_ || room.phase == kRoomEnded || (hasRun_ && !isRunning))
        return reset();
    hasRun_ = isRunning;
    if (isHost() && isRunning)
        battle_->follow(room);
}

// Each input goes out with the last two before it, since links may lose some.
void Session::sendInputs()
{
    for (const TagCommandRecord &input : mail.takeInputs()) {
        // The host's own inputs go straight into his battle; a member's go to the host both ways.
        if (isHost() && input.epoch == epoch_)
            battle_->take(entry_.member, input);
        inputs_.add(input);
        for (const TagCommandRecord &recent : inputs_.newest())
            if (!isHost())
                sendToHost(recent);
    }
}

void Session::sendFrame(const TagCommandRecord &frame)
{
    mail.deliver(frame, Clock_Ms());
    // HostedBattle stores a frame before it hands it out, so newest() already includes this one.
    for (const auto &[member, peer] : peers_)
        for (const TagCommandRecord &recent : battle_->frames().newest())
            links_.send(member, kInputs, recent);
}

} // namespace direct
