/*
 * Keeps the one relay in use and turns the game's packets into TURN messages and back. Relay_Send
 * wraps a packet for a peer, and Relay_Unwrap takes the server's datagrams apart in place.
 * Relay_Tick repeats whatever would run out at the server, but doesn't wait for answers: those
 * come in through Relay_Unwrap, which updates the login and the channels that the next tick and
 * send go by. So both have to be called for as long as a relay is in use.
 */
#include "net/relay.h"

#include "core/environment.h"
#include "net/relay/allocation.h"
#include "net/relay/log.h"
#include "net/relay/record.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstring>
#include <mutex>

namespace {

// The server forgets a permission after 5 minutes and a channel after 10, so each is renewed well
// before, and one lost packet does no harm.
constexpr u64 kRefreshInterval = 120'000, kPermissionInterval = 60'000; // milliseconds
constexpr u64 kBindInterval = 240'000, kBindPatience = 500;             // once it is confirmed, and before
constexpr u64 kRenewalInterval = 1'000;                                 // after refusals
constexpr u32 kLifetime = 600;                                          // seconds
// Relay_Send refuses anything longer, and its packet buffer is sized by this.
constexpr u32 kLongestRelayed = 1400;

// A packet with a channel's number needs no more than its length beside it.
constexpr u16 kFirstChannel = 0x4000, kChannels = 0x1000;
// Two bytes of channel number, then two of length.
constexpr u32 kChannelHeader = 4;

// The search's thread puts in a new one. Never destroyed, since that thread may outlive main.
struct InUse {
    // Guards the pointer and also the record behind it. Each public function holds it from start
    // to end, and the helpers above them expect it to be held. It can't be taken twice by one
    // thread, so a helper must not call a public function.
    std::mutex lock;
    std::shared_ptr<Relay> relay; // null: none
};

InUse &inUse()
{
    static InUse &one = *new InUse;
    return one;
}

bool usesChannels()
{
    return !Port_GetEnv("KLW_RELAY_NOCHAN");
}

void send(const UdpSocket &socket, const Relay &relay, const StunMessage &message)
{
    socket.send(message.bytes().data(), static_cast<u32>(message.bytes().size()), relay.server);
}

void sendRefresh(const UdpSocket &socket, const Relay &relay, u32 lifetime)
{
    send(socket, relay, StunMessage(StunType::kRefresh).add(StunField::kLifetime, lifetime).sign(relay.login));
}

// Permissions are for a machine, whatever its port.
void sendPermission(const UdpSocket &socket, const Relay &relay, u32 ip)
{
    send(socket, relay, StunMessage(StunType::kPermission).add(StunField::kPeer, NetAddress{ip, 0}).sign(relay.login));
}

RelayPeer *find(Relay &relay, NetAddress address)
{
    const auto peer = std::ranges::find(relay.peers, address, &RelayPeer::address);
    return peer == relay.peers.end() ? nullptr : &*peer;
}

RelayPeer newPeer(Relay &relay, NetAddress address)
{
    // Numbers run from 0x4000 to 0x4fff and then start over. They count on when a peer is
    // replaced, because the server may still tie the old number to the old address.
    return {.address = address, .channel = static_cast<u16>(kFirstChannel + relay.channelCount++ % kChannels)};
}

// Only incoming packets and Relay_RoomPeer lead here. Sending to a peer doesn't make him count as
// recently used when meet looks for a place.
void use(RelayPeer *peer)
{
    peer->isViaRelay = true;
    peer->usedAt = Clock_Ms();
}

void permit(const UdpSocket &socket, Relay &relay, u32 ip)
{
    if (!ip || std::ranges::count(relay.permitted, ip))
        return;
    // With 64 machines on the list, a further one is still asked for, but Relay_Tick won't repeat
    // it.
    if (relay.permitted.size() < Relay::kMostPeers)
        relay.permitted.push_back(ip);
    sendPermission(socket, relay, ip);
}

void bindChannels(const UdpSocket &socket, Relay &relay)
{
    for (RelayPeer &peer : relay.peers) {
        // An unconfirmed channel is asked for again after half a second, a confirmed one after 4
        // minutes. During that renewal isBound stays true, so packets go on using the channel.
        if (Clock_Ms() - peer.boundAt <= (peer.isBound ? kBindInterval : kBindPatience))
            continue;
        // The channel number takes the upper half of its field: 0x4001 is sent as 40 01 00 00.
        const StunMessage message = StunMessage(StunType::kChannelBind)
                                        .add(StunField::kChannel, u32{peer.channel} << 16)
                                        .add(StunField::kPeer, peer.address)
                                        .sign(relay.login);
        peer.bindId = message.id();
        peer.boundAt = Clock_Ms();
        send(socket, relay, message);
    }
}

// The datagram becomes what was inside it.
RelayVerdict deliver(RelayPeer *peer, const u8 *data, std::size_t length, Datagram *datagram)
{
    // An empty packet is dropped in the end, but it still shows that the peer is there.
    use(peer);
    // The data lies further on in the same buffer, so the two ranges can overlap. Afterwards a
    // StunAnswer that looks into this datagram no longer holds its fields.
    std::memmove(datagram->bytes, data, length);
    datagram->length = static_cast<u32>(length);
    datagram->from = peer->address;
    return length ? RelayVerdict::kRelayed : RelayVerdict::kDrop;
}

RelayVerdict takeChannelData(Relay &relay, Datagram *datagram)
{
    // For example 40 01 00 05 and five bytes: channel 0x4001, length 5. The caller has made sure
    // of the four header bytes, without which the subtraction below would wrap around. Bytes
    // beyond the stated length are ignored.
    const u16 channel = datagram->bytes[0] << 8 | datagram->bytes[1];
    const u32 length = datagram->bytes[2] << 8 | datagram->bytes[3];
    const auto peer = std::ranges::find(relay.peers, channel, &RelayPeer::channel);
    if (peer == relay.peers.end() || length > datagram->length - kChannelHeader)
        return RelayVerdict::kDrop;
    return deliver(&*peer, datagram->bytes + kChannelHeader, length, datagram);
}

// When nobody more can be kept, he takes the place of whoever was quiet for the longest time.
RelayPeer *meet(Relay &relay, NetAddress address)
{
    // The pointer is good only until the list changes, so it is used at once, under the same lock.
    if (RelayPeer *const known = find(relay, address))
        return known;
    const RelayPeer peer = newPeer(relay, address);
    Relay_Log("relay: data from port %d (channel %04x)\n", address.port, peer.channel);
    if (relay.peers.size() < Relay::kMostPeers)
        return &relay.peers.emplace_back(peer);
    // The whole entry is overwritten, isBound included, so the newcomer is sent to without a
    // channel until his own is confirmed.
    return &(*std::ranges::min_element(relay.peers, {}, &RelayPeer::usedAt) = peer);
}

void noteBound(Relay &relay, const StunId &question)
{
    for (RelayPeer &peer : relay.peers) {
        // Only the id of a peer's newest request is kept; an answer to an earlier one changes
        // nothing.
        if (peer.bindId != question)
            continue;
        peer.isBound = true;
        Relay_Log("relay: channel %04x bound\n", peer.channel);
    }
}

// With a new nonce everything has to be said again, but only once: a server that refuses for ever would get more
// questions with each of its answers.
void takeError(Relay &relay, const StunAnswer &answer)
{
    const StunAnswer::Error error = answer.error();
    Relay_Log("relay: answer %04x: error %d %.*s\n", static_cast<u32>(answer.type()), error.code,
              static_cast<int>(error.reason.size()), error.reason.data());
    if (error.code != kStunUnauthorized && error.code != kStunStaleNonce)
        return;
    Stun_TakeLogin(answer, &relay.login);
    // If ten permissions are refused for an old nonce, ten answers come. The first makes
    // everything due again; the others, within the same second, only update the login.
    if (Clock_Ms() - relay.renewedAt < kRenewalInterval)
        return;
    relay.renewedAt = Clock_Ms();
    // Zero makes both overdue, so the next Relay_Tick sends them with the new login.
    relay.refreshedAt = relay.permittedAt = 0;
}

RelayVerdict takeMessage(Relay &relay, const StunAnswer &answer, Datagram *datagram)
{
    // Peers without a bound channel come in this way, also ones not met before.
    if (answer.type() == StunType::kData) {
        const std::optional<NetAddress> from = answer.address(StunField::kPeer);
        const std::optional<std::string_view> data = answer.find(StunField::kData);
        if (!from || !data)
            return RelayVerdict::kDrop;
        return deliver(meet(relay, *from), reinterpret_cast<const u8 *>(data->data()), data->size(), datagram);
    }
    if (answer.type() == StunType::kChannelBound)
        noteBound(relay, answer.id());
    else if (answer.isError())
        takeError(relay, answer);
    return RelayVerdict::kOwn;
}

} // namespace

void Relay_FinishRoom(std::shared_ptr<Relay> room)
{
    const std::lock_guard guard(inUse().lock);
    // The peers and permissions of the old relay go with it. Its server isn't told and keeps the
    // address until the lifetime ends.
    inUse().relay = std::move(room);
}

bool Relay_Active()
{
    const std::lock_guard guard(inUse().lock);
    return inUse().relay != nullptr;
}

void Relay_Permit(const UdpSocket &socket, NetAddress peer)
{
    const std::lock_guard guard(inUse().lock);
    if (inUse().relay)
        permit(socket, *inUse().relay, peer.ip);
}

void Relay_RoomPeer(const UdpSocket &socket, NetAddress address)
{
    const std::lock_guard guard(inUse().lock);
    if (!inUse().relay)
        return;
    Relay &relay = *inUse().relay;
    permit(socket, relay, address.ip);
    RelayPeer *peer = find(relay, address);
    // Unlike meet, this pushes nobody out: when the list is full, the peer isn't kept and
    // Relay_IsPeer stays false for him.
    if (!peer && relay.peers.size() < Relay::kMostPeers)
        peer = &relay.peers.emplace_back(newPeer(relay, address));
    if (peer)
        use(peer);
}

void Relay_Tick(const UdpSocket &socket)
{
    const std::lock_guard guard(inUse().lock);
    if (!inUse().relay)
        return;
    Relay &relay = *inUse().relay;
    if (usesChannels())
        bindChannels(socket, relay);
    if (Clock_Ms() - relay.permittedAt >= kPermissionInterval) {
        relay.permittedAt = Clock_Ms();
        for (const u32 ip : relay.permitted)
            sendPermission(socket, relay, ip);
    }
    if (Clock_Ms() - relay.refreshedAt >= kRefreshInterval) {
        relay.refreshedAt = Clock_Ms();
        sendRefresh(socket, relay, kLifetime);
    }
}

RelayVerdict Relay_Unwrap(Datagram *datagram)
{
    const std::lock_guard guard(inUse().lock);
    if (!inUse().relay || datagram->from != inUse().relay->server)
        return RelayVerdict::kPlain;
    if (datagram->length < kChannelHeader)
        return RelayVerdict::kDrop;
    Relay &relay = *inUse().relay;
    // The top two bits tell the kinds apart: 01 for channel data (0x40 >> 6 is 1), 00 for a STUN
    // message.
    if (datagram->bytes[0] >> 6 == kFirstChannel >> 14)
        return takeChannelData(relay, datagram);
    const std::optional<StunAnswer> answer = StunAnswer::read({datagram->bytes, datagram->length});
    return answer ? takeMessage(relay, *answer, datagram) : RelayVerdict::kDrop;
}

void Relay_SawDirect(NetAddress address)
{
    const std::lock_guard guard(inUse().lock);
    // The entry and its channel stay, so the next packet through the relay marks him as relayed
    // again.
    if (RelayPeer *const peer = inUse().relay ? find(*inUse().relay, address) : nullptr)
        peer->isViaRelay = false;
}

bool Relay_IsPeer(NetAddress address)
{
    const std::lock_guard guard(inUse().lock);
    const RelayPeer *const peer = inUse().relay ? find(*inUse().relay, address) : nullptr;
    return peer && peer->isViaRelay;
}

bool Relay_Send(const UdpSocket &socket, const void *data, u32 length, NetAddress address)
{
    const std::lock_guard guard(inUse().lock);
    if (!inUse().relay || length > kLongestRelayed)
        return false;
    static i32 logged;
    if (logged < 8 && ++logged)
        Relay_Log("relay: send %u bytes to port %d\n", length, address.port);
    Relay &relay = *inUse().relay;
    const RelayPeer *const peer = find(relay, address);
    // The server knows a channel only once it has confirmed it; until then each packet names the
    // peer in full. For 100 bytes that makes 136 instead of 104. Such a message gets no answer and
    // isn't signed.
    if (!peer || !peer->isBound || !usesChannels()) {
        const std::string_view bytes(static_cast<const char *>(data), length);
        send(socket, relay, StunMessage(StunType::kSend).add(StunField::kPeer, address).add(StunField::kData, bytes));
        return true;
    }
    u8 packet[kChannelHeader + kLongestRelayed] = {static_cast<u8>(peer->channel >> 8), static_cast<u8>(peer->channel),
                                                   static_cast<u8>(length >> 8), static_cast<u8>(length)};
    std::memcpy(packet + kChannelHeader, data, length);
    return socket.send(packet, kChannelHeader + length, relay.server);
}

void Relay_Close(const UdpSocket *socket)
{
    const std::lock_guard guard(inUse().lock);
    // Lifetime 0 gives the address up at once. An answer to this finds no relay any more, so
    // Relay_Unwrap calls it plain.
    if (inUse().relay && socket)
        sendRefresh(*socket, *inUse().relay, 0);
    inUse().relay.reset();
}
