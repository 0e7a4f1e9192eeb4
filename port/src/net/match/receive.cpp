/*
 * Sends what is due, then reads the waiting packets and passes each to the spectators, the lobby
 * or the session. Packets of the session go through a table that says which role takes them, from
 * what length on, and whether before or after connecting. Spectators and lobby get their turn once
 * the packets are through, so they see what has just come. All of it works on sNet and sMode,
 * which the takers themselves may change between two packets.
 */
#include "net/match/receive.h"

#include "net/chat.h"
#include "net/link/bad_line.h"
#include "net/link/link.h"
#include "net/lobby_match.h"
#include "net/match/arrival.h"
#include "net/match/fingerprint.h"
#include "net/match/handshake.h"
#include "net/match/inputs.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/match/timing.h"
#include "net/match/voice_key.h"
#include "net/spectators.h"

#include <algorithm>

namespace {

// Somebody may send faster than packets are read. The game goes on nevertheless.
constexpr i32 kMostAtOnce = 1000;

// The stamp goes back untouched, so the host can compare it with his own clock and the two clocks
// need not agree.
void takeProbe(const Datagram &datagram)
{
    auto reply = Packet_New<ProbeReplyPacket>();
    reply.stamp = Packet_Read<ProbePacket>(datagram).stamp;
    send_to_peer(reply);
}

void takeProbeReply(const Datagram &datagram)
{
    NetTiming_TakeReply(Packet_Read<ProbeReplyPacket>(datagram).stamp);
}

void takeChat(const Datagram &datagram)
{
    const auto packet = Packet_Read<ChatPacket>(datagram);
    // The length that the packet claims must fit both what really came and the room for text. If
    // it claims 50 bytes and 20 came, the line is dropped whole.
    if (packet.length <= std::min<size_t>(datagram.length - offsetof(ChatPacket, text), ChatPacket::kRoom))
        PortChat_Heard(packet.number, packet.text, packet.length);
}

// The joiner names his until he has heard the host's, who answers with it as often as he hears the joiner's.
void takeFingerprint(const Datagram &datagram)
{
    const auto packet = Packet_Read<FingerprintPacket>(datagram);
    if (packet.mark != FingerprintPacket::kMark)
        return;
    // A difference sticks for the session: a later packet that matches doesn't take it back.
    if (sNet.othersData != OthersData::kDiffer)
        sNet.othersData = fprint_differs(packet) ? OthersData::kDiffer : OthersData::kSame;
    // Only the host answers. If both did, each fingerprint would call forth another without end.
    if (sMode == kHost)
        fprint_send(sNet.peer);
}

// Who takes a packet, how long it is at least, and when.
enum Taker : u32 { kByHost = 1, kByJoiner = 2, kByBoth = 3 };
// Set against sNet.isConnected at the moment a packet is handled, so a hello can make the packets
// behind it due within the same call.
enum class When { kBefore, kConnected, kAlways };
struct Handler {
    PacketType type;
    u32 least;
    Taker taker;
    When when;
    void (*take)(const Datagram &);
};
// Hello is taken at any time, because a joiner who missed the answer greets again after the host
// has connected. An answer is of use only until the joiner is connected. A config must reach up to
// the version, which guarantees delay and window.
constexpr Handler kHandlers[] = {
    {kPacketInputs, offsetof(InputsPacket, records), kByBoth, When::kConnected, Match_TakeInputs},
    {kPacketHello, kShortestPacket, kByHost, When::kAlways, Match_TakeHello},
    {kPacketAnswer, kShortestPacket, kByJoiner, When::kBefore, Match_TakeAnswer},
    {kPacketBye, kShortestPacket, kByBoth, When::kConnected, Match_TakeBye},
    {kPacketProbe, sizeof(ProbePacket), kByBoth, When::kConnected, takeProbe},
    {kPacketProbeReply, sizeof(ProbeReplyPacket), kByHost, When::kConnected, takeProbeReply},
    {kPacketConfig, offsetof(AnswerPacket, terms.version), kByJoiner, When::kConnected, Match_TakeConfig},
    {kPacketConfigTaken, kShortestPacket, kByHost, When::kConnected, Match_TakeConfigTaken},
    {kPacketChat, offsetof(ChatPacket, text), kByBoth, When::kConnected, takeChat},
    {kPacketArrival, sizeof(ArrivalPacket), kByBoth, When::kConnected, Match_TakeArrival},
    {kPacketFingerprint, sizeof(FingerprintPacket), kByBoth, When::kConnected, takeFingerprint},
    {kPacketVoiceKey, sizeof(VoiceKeyPacket), kByJoiner, When::kConnected, Match_TakeVoiceKey},
};

bool isDue(const Handler &handler)
{
    const bool isNow = handler.when == When::kAlways || sNet.isConnected == (handler.when == When::kConnected);
    // kHost is 1 and kJoiner is 2, the same as the bits of Taker, so the mode itself serves as the
    // mask. Renumbering either enum would break this. A spectator's 3 would match every handler,
    // but takeOfSession() turns him away before.
    return handler.taker & static_cast<u32>(sMode) && isNow;
}

void takeOfSession(const Datagram &datagram, u32 type)
{
    // Once connected, only the peer is heard. Before that the sender is still open, and the takers
    // judge the address themselves.
    if (!Match_IsPlaying() || (sNet.isConnected && datagram.from != sNet.peer))
        return;
    if (const Handler *handler = Packet_FindHandler(kHandlers, datagram, type); handler && isDue(*handler))
        handler->take(datagram);
}

// A hello from the peer or from a member of the lobby belongs to the session, even while the lobby
// serves spectators.
bool isStranger(NetAddress address)
{
    return address != sNet.peer && !Lobby_IsMember(address);
}

// Returns whether it was of the session.
bool take(const Datagram &datagram)
{
    const u32 type = Packet_Type(datagram);
    if (type >= kPacketWatch && type <= kPacketWatchSeat)
        return Spectators_Packet(datagram, type);
    const bool isLobbys = type >= kPacketFirstOfLobby && type <= kPacketLastOfLobby;
    if (isLobbys)
        Lobby_Packet(datagram, type);
    else if (type == kPacketHello && Lobby_ServesSpectators() && isStranger(datagram.from))
        Lobby_Stranger(datagram, type);
    else if (type)
        takeOfSession(datagram, type);
    // Type 0 is handed to nobody and doesn't count as a packet of the session.
    return type && !isLobbys;
}

void sendChat()
{
    auto packet = Packet_New<ChatPacket>();
    u32 number;
    // The text is written straight into the packet, which is used again for each line until none
    // is left. Only the bytes in use are sent.
    for (i32 length; (length = PortChat_Outgoing(Match_Clock(), &number, packet.text)) > 0;) {
        packet.number = number;
        packet.length = static_cast<u32>(length);
        send_to_peer(&packet, static_cast<u32>(offsetof(ChatPacket, text)) + packet.length);
    }
}

} // namespace

bool receive()
{
    BadLine_SendDue();
    // A spectator has no part in this, and before the connection there is no peer to send to.
    if (Match_IsPlaying() && sNet.isConnected) {
        VoiceKey_Send();
        sendChat();
    }
    bool any = false;
    Datagram datagram;
    // The operator |= calls take() for each packet, whereas || would stop handling them after the
    // first of the session.
    for (i32 i = 0; i < kMostAtOnce && net_recv(&datagram); i++)
        any |= take(datagram);
    Spectators_Service();
    Lobby_Tick();
    return any;
}
