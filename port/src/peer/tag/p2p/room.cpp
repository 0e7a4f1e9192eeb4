/*
 * Keeps a player's links to other members and turns what comes over them into calls of the
 * subclass. Descriptions from the service go through follow into awaited_, from which openLinks
 * moves members to members_. Each pass then delivers signals, drains the links' news and makes the
 * periodic checks before the subclass works. Pings and echoes end here, while other records go on
 * to hear.
 */
#include "peer/tag/p2p/room.h"

#include "core/environment.h"

#include <cstdio>

namespace p2p {

namespace {

constexpr u64 kLongestPing = 3'000; // milliseconds
constexpr u32 kMostEchoes = 20;     // a second; members ask twice

std::vector<TagLinkChannel> channels()
{
    return {{"KLX Room", {"klx-room-control-v1", true, true}}, {"KLX Inputs", {"klx-tag-input-v1", false, false}}};
}

// By the room's generation, so that nothing of an earlier one counts.
TagLinkMark markOf(std::string generation)
{
    constexpr u32 kMagic = 0x32504C4B; // "KLP2"
    // Session::enter has made sure of 32 digits besides the dashes, so both words are full: a
    // generation that begins 12345678-9abc-def0 gives 0x12345678 and 0x9ABCDEF0.
    std::erase(generation, '-');
    const auto word = [&](std::size_t at) {
        return static_cast<u32>(std::strtoul(generation.substr(at, 8).c_str(), nullptr, 16));
    };
    return {kMagic, {word(0), word(8)}};
}

} // namespace

Room::Room(Mailbox &mailbox, Signals &signals, Admission admission)
    : mailbox_(mailbox), admission_(std::move(admission)), links_(channels(), mailbox.room), signals_(signals),
      logsRoutes_(Port_GetEnv("KLX_TAG_ROUTE_LOG"))
{
    links_.setMark(markOf(admission_.generation), admission_.self);
    signals_.enter(admission_.generation, admission_.self);
}

bool Room::isWanted(u32 member) const
{
    // Links form a star: member 3 wants member 1 alone, while member 1 wants everybody but
    // himself. Zero is no member.
    return member && member != admission_.self && (member == kHost || admission_.self == kHost);
}

// Whoever has gone before his link stood will never answer.
void Room::follow(const json &description)
{
    constexpr std::size_t kMost = 10;

    mailbox_.describe(online::compact(description));
    const json &list = online::list(description, "members");
    if (list.empty() || list.size() > kMost)
        return;
    std::map<u32, std::string> names;
    for (const json &member : list)
        names[online::number(member, "peer")] = online::text(member, "name");
    // Someone admitted stays although the service no longer lists him, until his link reports its
    // end. For those dropped here lost isn't called.
    std::erase_if(members_, [&](const auto &entry) {
        const bool isGone = !entry.second.isAdmitted && !names.contains(entry.first);
        if (isGone)
            links_.close(entry.first);
        return isGone;
    });
    // What remains is new, or is still listed although his former link has ended; he gets another
    // one.
    std::erase_if(names, [&](const auto &entry) { return !isWanted(entry.first) || members_.contains(entry.first); });
    awaited_ = std::move(names);
}

void Room::openLinks()
{
    constexpr std::size_t kMost = 10;

    if (awaited_.empty() || !relay_.isSettled(admission_.generation))
        return;
    for (const auto &[id, name] : std::exchange(awaited_, {})) {
        if (members_.size() >= kMost)
            return;
        // The entry has to stand before anything of the link is handled: without it hearLink drops
        // the news and pass holds the signals back.
        members_[id] = {.name = name};
        // Each link has the host at one end, so exactly one side makes the offer.
        links_.open(id, {.makesOffer = admission_.self == kHost,
                         .servers = relay_.servers(),
                         .usesRelayOnly = relay_.isLent() && Port_GetTestEnv("KLX_TAG_ICE_RELAY_TEST")});
    }
}

void Room::pass()
{
    constexpr u64 kBetweenChecks = 500;

    openLinks();
    signals_.deliver([this](u32 from, const TagLinkSignal &signal) {
        // False keeps the signal of a wanted member until openLinks has made his entry; one from
        // anybody else is thrown away.
        if (!members_.contains(from))
            return !isWanted(from);
        links_.signal(from, signal);
        return true;
    });
    while (const std::optional<TagLinkNews> news = links_.next())
        hearLink(*news);
    signals_.repeat();
    if (std::ranges::any_of(members_, [](const auto &entry) { return !entry.second.isAdmitted; }))
        signals_.poll();
    if (checks_.isDue(kBetweenChecks)) {
        for (auto &[id, member] : members_)
            ping(id, member);
        checkMembers();
    }
    work();
}

void Room::hearLink(const TagLinkNews &news)
{
    const auto found = members_.find(news.member);
    if (found == members_.end())
        return;
    Member &member = found->second;
    switch (news.kind) {
    case TagLinkNews::kSignal:
        return signals_.send(news.member, news.signal);
    case TagLinkNews::kOpen:
        if (logsRoutes_ && isReady(news.member))
            std::fprintf(stderr, "tag P2P route=%s setup_ms=%lu\n", links_.route(news.member), member.since.ms());
        return met(news.member, member);
    case TagLinkNews::kEnded: {
        if (logsRoutes_)
            std::fprintf(stderr, "tag P2P transport closed after_ms=%lu channels_ready=%d\n", member.since.ms(),
                         member.answeredAt != 0);
        // He leaves members_ before lost is called, so the subclass no longer finds him there.
        const Member gone = std::move(member);
        members_.erase(found);
        return lost(news.member, gone);
    }
    case TagLinkNews::kRecord:
        break;
    }
    // Only the number changes, so the echo brings back the ping's a, by which takeEcho knows it.
    TagCommandRecord answer = news.record;
    switch (news.record.number) {
    case kTagLinkPing:
        answer.number = kTagLinkEcho;
        if (member.echoes.allows(kMostEchoes, 1'000))
            links_.send(news.member, kInputs, answer);
        return;
    case kTagLinkEcho:
        return takeEcho(member, news);
    default:
        return hear(news.member, member, news);
    }
}

void Room::ping(u32 id, Member &member)
{
    // One ping is out at a time. After 3 s without its echo it is given up, and the next number
    // makes a late echo worthless.
    if (member.isPingOut && Clock_Ms() - member.pingedAt < kLongestPing)
        return;
    TagCommandRecord record = Ttw_Request(kTagLinkPing, epoch_);
    record.a = static_cast<i32>(++member.ping);
    member.isPingOut = links_.send(id, kInputs, record);
    member.pingedAt = Clock_Ms();
}

void Room::takeEcho(Member &member, const TagLinkNews &news)
{
    // The difference is unsigned: an echo stamped before pingedAt wraps to a huge time and is
    // refused like a late one.
    const u64 time = news.milliseconds - member.pingedAt;
    if (!member.isPingOut || static_cast<u32>(news.record.a) != member.ping || time >= kLongestPing)
        return;
    member.isPingOut = false;
    member.answeredAt = news.milliseconds;
    member.roundTrip = static_cast<i32>(time);
    if (logsRoutes_)
        std::fprintf(stderr, "tag P2P rtt_ms=%d peer=%u\n", member.roundTrip, news.member);
    measured(member.roundTrip);
}

} // namespace p2p
