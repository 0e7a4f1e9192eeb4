// Two members who don't reach each other play through the owner: he hands on what each sends the other.
#include "core/environment.h"
#include "net/lobby/matches.h"
#include "net/lobby/owner.h"
#include "net/lobby_match.h"

namespace {

constexpr u32 kHeader = offsetof(RoutedPacket, packet);

struct Routed {
    RoutedPacket packet;
    u32 length; // of what is in it
};

std::optional<Routed> read(const Datagram &datagram)
{
    PacketHeader inner;
    if (datagram.length < kHeader + sizeof(inner) || datagram.length > sizeof(RoutedPacket))
        return std::nullopt;
    const Routed routed = {Packet_Read<RoutedPacket>(datagram), datagram.length - kHeader};
    std::memcpy(&inner, routed.packet.packet, sizeof(inner));
    if (inner.magic != kPacketMagic || inner.type == kPacketRouted)
        return std::nullopt;
    return routed;
}

void forward(const Routed &routed, NetAddress from)
{
    const LobbyOwner &owner = sLobby.owner;
    const LobbyTable &table = sLobby.table;
    if (!table.isMatchOn || routed.packet.match != table.match)
        return;
    for (const i32 side : {0, 1}) {
        const i32 sender = owner.players[side], receiver = owner.players[1 - side];
        const LobbyMember &one = owner.members[sender], &other = owner.members[receiver];
        const bool areMembers = sender > 0 && receiver > 0 && one.id && other.id;
        if (areMembers && one.id == routed.packet.from && one.address == from && other.id == routed.packet.to)
            Lobby_Send(routed.packet, other.address, 1, kHeader + routed.length);
    }
}

// The session may have met him at another address than the owner sees.
NetAddress rivalAddress()
{
    return sNet.isConnected ? sNet.peer : sLobby.guest.rivalAddress;
}

// Becomes what the rival has sent, as if it came from himself.
bool unwrap(const Routed &routed, Datagram *datagram)
{
    LobbyGuest &guest = sLobby.guest;
    if (datagram->from != guest.owner || routed.packet.match != guest.match || routed.packet.to != guest.id ||
        !guest.rival || routed.packet.from != guest.rival)
        return false;
    guest.isRouted = true;
    datagram->from = rivalAddress();
    datagram->length = routed.length;
    std::memcpy(datagram->bytes, routed.packet.packet, routed.length);
    return true;
}

// Nobody takes the long way before the short one has been tried.
bool isRouted()
{
    constexpr u64 kDirectOnly = 2'000;
    LobbyGuest &guest = sLobby.guest;
    if (guest.isRouted || sNet.isConnected || !guest.goAge.reached(kDirectOnly))
        return guest.isRouted;
    std::fprintf(stderr, "klx: lobby: match %u using lobby owner after direct peer timeout\n", guest.match);
    return guest.isRouted = true;
}

} // namespace

bool Lobby_RouteSend(const void *data, u32 length, NetAddress to)
{
    static const bool isOff = Port_GetTestEnv("KLX_LOBBY_TEST_NO_ROUTE") != nullptr;
    const LobbyGuest &guest = sLobby.guest;
    PacketHeader inner;
    if (isOff || !Lobby_IsGuest() || !guest.rival || !guest.match || guest.hasLeft || length < sizeof(inner) ||
        to != rivalAddress())
        return false;
    std::memcpy(&inner, data, sizeof(inner));
    if (inner.magic != kPacketMagic || inner.type == kPacketRouted || !isRouted())
        return false;
    if (length > RoutedPacket::kRoom)
        return true;
    auto packet = Packet_New<RoutedPacket>();
    packet.match = guest.match;
    packet.from = guest.id;
    packet.to = guest.rival;
    std::memcpy(packet.packet, data, length);
    net_send(&packet, kHeader + length, guest.owner);
    return true;
}

// Outside matches the type says that the owner sends a bracket.
bool Lobby_RouteRecv(Datagram *datagram)
{
    const bool isBracket = Lobby_IsGuest() && !LobbyMatch_IsInSession();
    if (Packet_Type(*datagram) != kPacketRouted || sLobbyRole == LobbyRole::kNone || isBracket)
        return true;
    const std::optional<Routed> routed = read(*datagram);
    if (!routed)
        return false;
    if (Lobby_IsGuest())
        return unwrap(*routed, datagram);
    forward(*routed, datagram->from);
    return false;
}
