/*
 * Brings host and joiner to the same terms. The joiner's hello gives the host his name, options
 * and abilities; the host's answer carries the terms and connects the joiner; a later config
 * replaces those terms and is confirmed. The results are kept in sNet and sRules. Packets may be
 * shorter than their structs, so a field is taken by the length that came or by its own mark.
 */
#include "net/match/handshake.h"

#include "net/link/link.h"
#include "net/match/fingerprint.h"
#include "net/match/match.h"
#include "net/match/rules.h"
#include "net/match/timing.h"
#include "online/ranked_match.h"

#include <cstdio>

namespace {

// Older releases send shorter packets, which end behind one of these fields.
constexpr u32 kHelloWithVersion = offsetof(HelloPacket, name);
// The offset of a field is also the length of a packet that ends just before it. A packet at least
// this long therefore holds the whole name.
constexpr u32 kHelloWithName = offsetof(HelloPacket, options);
constexpr u32 kAnswerWithVersion = sizeof(PacketHeader) + offsetof(MatchTerms, rules);
constexpr u32 kAnswerWithRules = sizeof(PacketHeader) + offsetof(MatchTerms, name);
constexpr u32 kAnswerWithName = sizeof(PacketHeader) + offsetof(MatchTerms, options);
constexpr u32 kAnswerWithSeed = offsetof(AnswerPacket, abilities);

// Where others' names show a question mark for what would break lines, a rival's has nothing.
PlayerName nameIn(const NameField &field)
{
    // A name that fills its field has no zero behind it, so the search for the end stops at the
    // field's size.
    std::string name(field.bytes, strnlen(field.bytes, sizeof(field.bytes)));
    std::erase_if(name, Text_IsControl);
    return PlayerName(name);
}

// Read from sNet at each call, so a config carries the delay and window as they are by then, even
// if an earlier answer carried others.
MatchTerms myTerms()
{
    return {.delay = static_cast<u32>(sNet.delay),
            .window = static_cast<u32>(sNet.window),
            .version = kNetVersion,
            .rules = sRules,
            .name = Name_Field(sNet.names[0]),
            .options = sNet.options[0],
            .seed = sNet.seed};
}

// Takes the host's terms from an answer or a config. Delay and window go to hostDelay and
// hostWindow, beside this side's own values. What a shorter packet lacks keeps its present value.
void takeTerms(const MatchTerms &terms, u32 length, NetSession::Terms source)
{
    sNet.hostDelay = static_cast<i32>(terms.delay);
    sNet.hostWindow = static_cast<i32>(terms.window);
    if (length >= kAnswerWithRules)
        sRules = terms.rules;
    if (length >= kAnswerWithName)
        sNet.names[0] = nameIn(terms.name);
    if (terms.options.isThere())
        sNet.options[0] = terms.options;
    if (length >= kAnswerWithSeed)
        sNet.seed = terms.seed;
    sNet.terms = source;
}

void connectTo(NetAddress peer)
{
    sNet.peer = peer;
    sNet.isConnected = true;
}

// The connection front asks so, and its socket is gone when a match begins.
bool isShort(const Datagram &datagram)
{
    // On a handed-over socket a hello that ends before its name counts as short. Otherwise only
    // the exact size together with the mark does, so a joiner whose hello has no name can still
    // get in.
    if (sNet.isHandedOver)
        return datagram.length < kHelloWithName;
    return datagram.length == sizeof(ShortHelloPacket) &&
           Packet_Read<ShortHelloPacket>(datagram).mark == ShortHelloPacket::kMark;
}

// Switches on only what both sides can do, and takes out of the rules what the joiner doesn't
// know. The timing adapts only if window and delay are both left to the program: one fixed value
// is enough to keep it off.
void agree(const HelloPacket &hello)
{
    const u32 abilities = hello.abilities.low();
    sNet.isAdaptive =
        sNet.offersAdaptive && sNext.window == kAutomatic && sNet.isDelayAutomatic && abilities & kAdaptsTiming;
    sNet.requeuesRanked = Port_RankedActive() && abilities & kRequeuesRanked;
    if (!(abilities & kKnowsSpeed))
        sRules &= ~kRulesSpeed;
    if (!(abilities & kKnows120Percent))
        sRules &= ~kRules120Percent;
}

void sendAnswer()
{
    auto answer = Packet_New<AnswerPacket>();
    answer.terms = myTerms();
    const u32 agreed = (sNet.isAdaptive ? kAdaptsTiming : 0U) | (sNet.requeuesRanked ? kRequeuesRanked : 0U);
    answer.abilities = AbilitiesWord::of(agreed);
    // With nothing agreed, the answer ends behind the seed and the abilities word is left out.
    NetIo_Send(&answer, agreed ? sizeof(answer) : kAnswerWithSeed, sNet.peer);
}

bool isGreeted(NetAddress address)
{
    return address == sNet.peer || address == sNext.otherAddress;
}

// A router may let the host's answer out through another port, and a host whom nothing but his address is known of may
// answer from another one of his.
bool mayBeHost(NetAddress address)
{
    return !sNet.isHandedOver || address.ip == sNet.peer.ip ||
           (sNext.otherAddress && address.ip == sNext.otherAddress.ip);
}

} // namespace

void Handshake_Greet(NetAddress host)
{
    auto hello = Packet_New<HelloPacket>();
    hello.version = kNetVersion;
    hello.name = Name_Field(sNet.names[1]);
    hello.options = sNet.options[1];
    hello.abilities = AbilitiesWord::of(kKnows120Percent | kKnowsSpeed | (sNet.offersAdaptive ? kAdaptsTiming : 0U) |
                                        (Port_RankedActive() ? kRequeuesRanked : 0U));
    fprint_send(host);
    NetIo_Send(hello, host);
}

void Match_TakeHello(const Datagram &datagram)
{
    const auto hello = Packet_Read<HelloPacket>(datagram);
    if (datagram.length < kHelloWithVersion || hello.version != kNetVersion) {
        // A static is initialised once, so the line is printed for the first such hello and not
        // for its repeats.
        [[maybe_unused]] static const i32 told = std::fputs(
            "klw: net: a copy of another version tried to join; both players need the same release\n", stderr);
        return;
    }
    // A short hello only learns the version. It leaves names, options and the connection as they
    // were.
    if (isShort(datagram)) {
        auto answer = Packet_New<ShortAnswerPacket>();
        answer.version = kNetVersion;
        return NetIo_Send(answer, datagram.from);
    }
    if (datagram.length >= kHelloWithName)
        sNet.names[1] = nameIn(hello.name);
    if (hello.options.isThere())
        sNet.options[1] = hello.options;
    // Has to come before connectTo(), which sets isConnected. The first hello settles the
    // abilities and the rules; a repeated one gets another answer, which makes up for a lost one,
    // but changes neither.
    if (!sNet.isConnected)
        agree(hello);
    connectTo(datagram.from);
    sendAnswer();
}

void Match_TakeAnswer(const Datagram &datagram)
{
    const auto answer = Packet_Read<AnswerPacket>(datagram);
    const bool isLong = datagram.length >= kAnswerWithVersion;
    if (!isLong || answer.terms.version != kNetVersion) {
        // Only an address that was greeted can report another version. An answer too short to hold
        // a version counts as one, except on a handed-over socket, where it is passed over.
        sNet.isOtherVersion |= isGreeted(datagram.from) && (isLong || !sNet.isHandedOver);
        return;
    }
    if (!mayBeHost(datagram.from))
        return;
    takeTerms(answer.terms, datagram.length, NetSession::kFromAnswer);
    sNet.isAdaptive = sNet.offersAdaptive && answer.abilities.low() & kAdaptsTiming;
    sNet.requeuesRanked = Port_RankedActive() && answer.abilities.low() & kRequeuesRanked;
    // The peer becomes the address that answered, which need not be the one greeted. From then on,
    // packets from elsewhere are not taken for the session.
    connectTo(datagram.from);
}

void Handshake_SendConfig()
{
    auto config = Packet_New<ConfigPacket>();
    config.terms = myTerms();
    NetTiming_Write(&config);
    // The timing fields begin with medianPing and go along only if both sides adapt.
    NetIo_Send(&config, sNet.isAdaptive ? sizeof(config) : offsetof(ConfigPacket, medianPing), sNet.peer);
}

void Match_TakeConfig(const Datagram &datagram)
{
    const auto config = Packet_Read<ConfigPacket>(datagram);
    // The first config that is accepted stands. Repeats are only confirmed again, since the
    // earlier confirmation may have been lost.
    if (sNet.terms != NetSession::kFromConfig) {
        if (sNet.isAdaptive) {
            // Returning here also leaves out the confirmation, so the host doesn't take a config
            // for accepted whose timing was refused.
            if (config.terms.version != kNetVersion || !NetTiming_Accepts(config, datagram.length))
                return;
            NetTiming_Take(config);
        }
        takeTerms(config.terms, datagram.length, NetSession::kFromConfig);
    }
    NetIo_Send(Packet_New<ConfigTakenPacket>(), datagram.from);
    fprint_send(datagram.from); // the host repeats his word until he has heard both
}

void Match_TakeConfigTaken(const Datagram &)
{
    sNet.isConfigTaken = true;
}
