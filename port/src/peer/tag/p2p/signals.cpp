/*
 * Carries link descriptions and candidates between members by way of the online service. Outgoing
 * signals wait in sent_ under their request numbers until a reply says that they are sent, and
 * repeat asks again for those that are due. Incoming ones arrive as events or through poll, have
 * to pass isSound, and wait in held_ until deliver hands them over. enter has to come before send,
 * poll and deliver, since they use its generation.
 */
#include "peer/tag/p2p/signals.h"

#include <algorithm>

namespace p2p {

namespace {

constexpr u64 kPatience = 25'000, kAfterRefusal = 2'000;

json bodyOf(const TagLinkSignal &signal)
{
    if (signal.kind == "candidate")
        return {{"candidate", signal.text}, {"mid", signal.media}};
    return {{"sdp", signal.text}};
}

TagLinkSignal read(const json &signal)
{
    const std::string kind = online::text(signal, "kind");
    // On a const json the key has to exist. isSound checks for it before it calls read, and held_
    // has only what passed.
    const json &body = signal["body"];
    return {kind, online::text(body, kind == "candidate" ? "candidate" : "sdp"), online::text(body, "mid")};
}

bool isSound(const json &signal)
{
    constexpr std::size_t kGeneration = 36, kLongestMedia = 64;

    const u32 from = online::number(signal, "from"), to = online::number(signal, "to");
    if (online::text(signal, "channel") != "tag" || !from || !to || from == to ||
        online::text(signal, "generation").size() != kGeneration || !signal.contains("body"))
        return false;
    const auto [kind, text, media] = read(signal);
    if (kind == "candidate")
        return !text.empty() && text.size() <= kLongestLinkCandidate && media.size() <= kLongestMedia;
    return (kind == "offer" || kind == "answer") && !text.empty() && text.size() <= kLongestLinkDescription;
}

} // namespace

void Signals::enter(std::string generation, u32 self)
{
    generation_ = std::move(generation);
    self_ = self;
}

void Signals::send(u32 to, const TagLinkSignal &signal)
{
    constexpr std::size_t kMost = 96;
    constexpr u64 kLongest = 60'000;

    const json payload = {
        {"generation", generation_}, {"to", to}, {"channel", "tag"}, {"kind", signal.kind}, {"body", bodyOf(signal)}};
    // With 96 under way a further signal is asked for once and not followed up.
    if (sent_.size() < kMost)
        track({.payload = payload, .retry = 0, .end = Clock_Ms() + kLongest});
    else
        ask("signal", payload);
}

// When many links begin at once, the client of the service can't take all signals.
void Signals::track(Sent signal)
{
    // Each try has a new number and thus a new key, but keeps its end: without any reply a signal
    // goes out at about 0, 25 and 50 s and is dropped at 60 s.
    const u32 serial = newSerial();
    const bool isTaken = ask("signal", signal.payload, serial);
    signal.retry = Clock_Ms() + (isTaken ? kPatience : kAfterRefusal);
    sent_[serial] = std::move(signal);
}

void Signals::repeat()
{
    for (auto next = sent_.begin(); next != sent_.end();) {
        // The iterator moves on first, since both branches remove the entry. A repeated signal
        // comes back under another number with its retry still ahead.
        const auto signal = next++;
        if (Clock_Ms() >= signal->second.end)
            sent_.erase(signal);
        else if (Clock_Ms() >= signal->second.retry)
            track(std::move(sent_.extract(signal).mapped()));
    }
}

void Signals::poll()
{
    if (Clock_Ms() < nextPoll_)
        return;
    pollSerial_ = newSerial();
    // The 25 s run out only if no answer comes; takeReply cuts them to 1 s.
    nextPoll_ = Clock_Ms() + kPatience;
    ask("get_signals", {{"generation", generation_}, {"after", cursor_}}, pollSerial_);
}

bool Signals::takeReply(u32 serial, const json &body)
{
    constexpr u64 kPause = 1'000;

    if (const auto signal = sent_.find(serial); signal != sent_.end()) {
        if (online::text(body, "state") == "sent")
            sent_.erase(signal);
        else
            signal->second.retry = Clock_Ms() + kAfterRefusal;
        return true;
    }
    if (!pollSerial_ || serial != pollSerial_)
        return false;
    pollSerial_ = 0;
    nextPoll_ = Clock_Ms() + kPause;
    for (const json &signal : online::list(body, "signals"))
        receive(signal);
    // The cursor only grows, so a smaller one in a reply doesn't move the next poll back.
    if (const auto cursor = body.find("cursor"); cursor != body.end() && cursor->is_number_unsigned())
        cursor_ = std::max(cursor_, cursor->get<u64>());
    return true;
}

void Signals::receive(const json &signal)
{
    constexpr i32 kMostOfOne = 40; // a description and its candidates
    constexpr std::size_t kMost = 10 * kMostOfOne;
    if (!isSound(signal))
        return;
    const u32 from = online::number(signal, "from");
    const auto isHis = [from](const Held &held) { return online::number(held.signal, "from") == from; };
    // One sender can hold 40 of the 400 places, so he alone can't push out what the others have
    // sent.
    if (std::ranges::count_if(held_, isHis) >= kMostOfOne)
        return;
    if (held_.size() == kMost) // what members say is taken at once: the oldest come from strangers
        held_.erase(held_.begin());
    held_.push_back({signal, {}});
}

void Signals::deliver(const std::function<bool(u32 from, const TagLinkSignal &signal)> &take)
{
    constexpr u64 kLongest = 10'000;
    std::erase_if(held_, [&](const Held &held) {
        const json &signal = held.signal;
        const bool isOurs = online::text(signal, "generation") == generation_ && online::number(signal, "to") == self_;
        // The order matters: take sees only fresh signals for this room and player. It must not
        // call receive, which would change held_ during the walk.
        return held.since.reached(kLongest) || !isOurs || take(online::number(signal, "from"), read(signal));
    });
}

} // namespace p2p
