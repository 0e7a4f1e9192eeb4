/*
 * Runs message channels over one SCTP association whose packets travel through owner_. Incoming
 * packets enter at take; usrsctp then calls receive, which finds the channels by their number and
 * goes to notified or arrived. What put sends comes back from usrsctp through output and transmit.
 * A channel opened here goes from kWaits over kAsks to kOpen, one that the other side offers from
 * kOffered to kOpen or kRefused. lock_ guards the list and is let go before anything is sent or
 * reported, since both can lead back into this code.
 */
#include "platform/links/channels.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <unordered_map>
#include <usrsctp.h>
#include <utility>

namespace {

enum : u32 { kControl = 50, kBinary = 53 }; // what a message is
enum : u8 { kConsent = 2, kOffer = 3 };     // control messages
enum : u8 { kReliable = 0, kSentAgain = 1, kUnordered = 0x80 };

constexpr u16 kPort = 5000;
constexpr u32 kUseful = 100; // milliseconds, after which nobody needs an input any more
constexpr std::size_t kMostChannels = 16, kMostHeld = 64, kLargestMessage = 2048;
constexpr std::size_t kOfferHeader = 12;

// SCTP knows an association by a number, since its threads may still call when the channels are gone.
std::mutex sLock;
auto &sChannels = *new std::unordered_map<void *, std::weak_ptr<LinkChannels>>; // which don't end with the program

// The shared pointer keeps the channels alive until the callback is through with them. Null if
// they were closed or are gone.
std::shared_ptr<LinkChannels> channelsOf(void *number)
{
    const std::scoped_lock hold(sLock);
    const auto found = sChannels.find(number);
    return found == sChannels.end() ? nullptr : found->second.lock();
}

void *enlist(const std::shared_ptr<LinkChannels> &channels)
{
    static std::uintptr_t last;
    const std::scoped_lock hold(sLock);
    // Counted up from 1, so a number is not null, which take and close read as not connected, and
    // a late callback can't reach newer channels by an old number.
    void *const number = reinterpret_cast<void *>(++last);
    sChannels[number] = channels;
    return number;
}

int output(void *number, void *data, std::size_t size, u8, u8)
{
    if (const auto channels = channelsOf(number))
        channels->transmit({static_cast<const char *>(data), size});
    return 0;
}

int receive(struct socket *, union sctp_sockstore, void *data, std::size_t size, struct sctp_rcvinfo info, int flags,
            void *number)
{
    const auto channels = channelsOf(number);
    if (channels && data && !(flags & MSG_NOTIFICATION))
        channels->arrived(info.rcv_sid, ntohl(info.rcv_ppid), {static_cast<const char *>(data), size});
    else if (channels && data)
        channels->notified({static_cast<const char *>(data), size});
    // usrsctp leaves the buffer to its callback, so it is freed even if nobody took the message.
    std::free(data);
    return 1;
}

void startSctp()
{
    constexpr u32 kPause = 500;    // milliseconds, until what was lost is sent again
    constexpr u32 kMostTries = 20; // so that a link outlives nearly ten seconds without a network
    // The settings are the library's own and sockets copy them when they are made, so this runs
    // once, before the first socket.
    static const bool sStarted = [] {
        usrsctp_init(0, output, nullptr);
        usrsctp_sysctl_set_sctp_ecn_enable(0);
        // A shorter pause would take a line for jammed that has only become slower, and hardly send anything any more.
        usrsctp_sysctl_set_sctp_rto_min_default(kPause);
        usrsctp_sysctl_set_sctp_rto_initial_default(kPause);
        // With least, first and longest pause equal, it can't double after each loss, as SCTP
        // would have it: 20 tries take about 20 x 500 ms = 10 s.
        usrsctp_sysctl_set_sctp_rto_max_default(kPause);
        usrsctp_sysctl_set_sctp_init_rtx_max_default(kMostTries);
        usrsctp_sysctl_set_sctp_assoc_rtx_max_default(kMostTries);
        usrsctp_sysctl_set_sctp_path_rtx_max_default(kMostTries); // nothing uses a path that was given up before
        usrsctp_sysctl_set_sctp_delayed_sack_time_default(20);
        return true;
    }();
    static_cast<void>(sStarted);
}

sockaddr_conn addressOf(void *number)
{
    sockaddr_conn address = {};
    address.sconn_family = AF_CONN;
    address.sconn_port = htons(kPort);
    address.sconn_addr = number;
    return address;
}

void setOptions(struct socket *socket)
{
    const int on = 1, room = 65'536;
    sctp_event event = {SCTP_ALL_ASSOC, SCTP_ASSOC_CHANGE, 1};
    const sctp_initmsg streams = {1024, 1024, 0, 0};
    // A send that finds the buffer full fails at once instead of holding up the caller.
    usrsctp_set_non_blocking(socket, 1);
    usrsctp_setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &room, sizeof room); // what may wait
    usrsctp_setsockopt(socket, IPPROTO_SCTP, SCTP_NODELAY, &on, sizeof on);
    usrsctp_setsockopt(socket, IPPROTO_SCTP, SCTP_RECVRCVINFO, &on, sizeof on);
    usrsctp_setsockopt(socket, IPPROTO_SCTP, SCTP_EVENT, &event, sizeof event);
    // The numbers of streams are settled in the handshake, so this must be set before connecting.
    // Each channel uses one stream in both directions.
    usrsctp_setsockopt(socket, IPPROTO_SCTP, SCTP_INITMSG, &streams, sizeof streams);
}

u16 shortAt(std::string_view bytes, std::size_t at)
{
    // High byte first: 1 and 2 give 258. Without the casts to u8, a byte above 127 could count as
    // negative.
    return static_cast<u16>(static_cast<u8>(bytes[at]) << 8 | static_cast<u8>(bytes[at + 1]));
}

// Bytes 0 and 1 hold the message and the kind, 8 to 11 the two lengths, and the rest of the header
// stays zero. An unordered, unreliable channel labelled "ab" without a protocol gives 3, 0x81, a
// label length of 2 and 14 bytes in all. Just the low byte of each length is written, so label and
// protocol may have 255 bytes at most.
std::string offerOf(const LinkChannelKind &kind, const std::string &label)
{
    std::string offer(kOfferHeader, 0);
    offer[0] = kOffer;
    offer[1] = static_cast<char>((kind.isOrdered ? 0 : kUnordered) | (kind.isReliable ? kReliable : kSentAgain));
    offer[9] = static_cast<char>(label.size());
    offer[11] = static_cast<char>(kind.protocol.size());
    return offer + label + kind.protocol;
}

// None when it asks for a kind that nobody here uses, such as one that is sent again for some time.
std::optional<LinkChannelKind> kindFrom(std::string_view offer)
{
    if (offer.size() < kOfferHeader)
        return std::nullopt;
    const std::size_t label = shortAt(offer, 8), protocol = shortAt(offer, 10);
    const u8 reliability = static_cast<u8>(offer[1]) & 0x7F;
    // Sent again zero times, that is, once in all. The length is given because the literal would
    // otherwise end at its first zero.
    const bool isSentOnce = reliability == kSentAgain && offer.substr(4, 4) == std::string_view("\0\0\0\0", 4);
    // The lengths must add up exactly, which also keeps the substr below within the offer.
    if (offer.size() != kOfferHeader + label + protocol || (reliability != kReliable && !isSentOnce))
        return std::nullopt;
    return LinkChannelKind{std::string(offer.substr(kOfferHeader + label)), !(static_cast<u8>(offer[1]) & kUnordered),
                           !isSentOnce};
}

} // namespace

void LinkChannels::connect(const std::shared_ptr<LinkChannels> &self, bool begins)
{
    constexpr u32 kLargestPacket = 1150;
    startSctp();
    // The two sides must differ in `begins`: one numbers its streams 0, 2, 4, the other 1, 3, 5,
    // so both can open channels at the same moment without meeting on a stream.
    nextStream_ = begins ? 0 : 1;
    number_ = enlist(self);
    usrsctp_register_address(number_);
    socket_ = usrsctp_socket(AF_CONN, SOCK_STREAM, IPPROTO_SCTP, receive, nullptr, 0, number_);
    if (!socket_)
        return owner_.report({LinkEvent::kEnded});
    setOptions(socket_);
    sockaddr_conn address = addressOf(number_);
    usrsctp_bind(socket_, reinterpret_cast<sockaddr *>(&address), sizeof address);
    usrsctp_connect(socket_, reinterpret_cast<sockaddr *>(&address), sizeof address);
    sctp_paddrparams path = {};
    std::memcpy(&path.spp_address, &address, sizeof address);
    path.spp_flags = SPP_PMTUD_DISABLE;
    path.spp_pathmtu = kLargestPacket;
    usrsctp_setsockopt(socket_, IPPROTO_SCTP, SCTP_PEER_ADDR_PARAMS, &path, sizeof path);
}

void LinkChannels::take(std::string_view packet)
{
    if (number_)
        usrsctp_conninput(number_, packet.data(), packet.size(), 0);
}

void LinkChannels::close()
{
    if (socket_) {
        const linger atOnce = {1, 0};
        usrsctp_setsockopt(socket_, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
        usrsctp_close(socket_);
    }
    if (!number_)
        return;
    usrsctp_deregister_address(number_);
    // Taken this late because usrsctp_close may send a last packet through output, which looks the
    // number up and needs sLock itself.
    const std::scoped_lock hold(sLock);
    sChannels.erase(number_);
}

void LinkChannels::transmit(std::string_view packet)
{
    owner_.transmit(packet);
}

void LinkChannels::notified(std::string_view notification)
{
    sctp_assoc_change change;
    if (notification.size() < sizeof change)
        return;
    std::memcpy(&change, notification.data(), sizeof change);
    if (change.sac_type != SCTP_ASSOC_CHANGE)
        return;
    if (change.sac_state != SCTP_COMM_UP)
        return owner_.report({LinkEvent::kEnded});
    {
        const std::scoped_lock hold(lock_);
        isConnected_ = true;
    }
    askForWaiting();
}

void LinkChannels::arrived(u16 stream, u32 kind, std::string_view message)
{
    if (message.size() > kLargestMessage)
        return; // the description says so
    if (kind == kBinary)
        return takeMessage(stream, message);
    if (kind != kControl || message.empty())
        return;
    if (message[0] == kConsent)
        takeConsent(stream);
    else if (message[0] == kOffer)
        takeOffer(stream, message);
}

void LinkChannels::takeOffer(u16 stream, std::string_view offer)
{
    const std::optional<LinkChannelKind> kind = kindFrom(offer);
    i32 channel;
    {
        const std::scoped_lock hold(lock_);
        if (!kind || channelOf(stream) >= 0 || channels_.size() >= kMostChannels)
            return;
        // The list only grows, so an index can serve as the channel's number.
        channel = static_cast<i32>(channels_.size());
        channels_.push_back({.kind = *kind, .stream = stream, .state = kOffered});
    }
    owner_.report({LinkEvent::kChannel, channel});
}

void LinkChannels::takeConsent(u16 stream)
{
    i32 channel;
    {
        const std::scoped_lock hold(lock_);
        channel = channelOf(stream);
        if (channel < 0 || channels_[static_cast<u32>(channel)].state != kAsks)
            return;
        channels_[static_cast<u32>(channel)].state = kOpen;
    }
    owner_.report({LinkEvent::kChannelOpen, channel});
}

void LinkChannels::takeMessage(u16 stream, std::string_view message)
{
    i32 number;
    {
        const std::scoped_lock hold(lock_);
        number = channelOf(stream);
        if (number < 0)
            return;
        Channel &channel = channels_[static_cast<u32>(number)];
        if (channel.state == kOffered && channel.held.size() < kMostHeld)
            channel.held.emplace_back(message);
        // An unordered message can overtake the consent, so a channel that still asks delivers
        // too.
        if (channel.state != kOpen && channel.state != kAsks)
            return;
    }
    owner_.report({.kind = LinkEvent::kMessage, .channel = number, .bytes = std::string(message)});
}

i32 LinkChannels::open(const std::string &label, const LinkChannelKind &kind)
{
    i32 channel;
    {
        const std::scoped_lock hold(lock_);
        channel = static_cast<i32>(channels_.size());
        channels_.push_back({.kind = kind, .label = label});
    }
    askForWaiting();
    return channel;
}

void LinkChannels::askForWaiting()
{
    std::vector<Channel> asked;
    {
        const std::scoped_lock hold(lock_);
        for (Channel &channel : channels_) {
            if (!isConnected_ || channel.state != kWaits)
                continue;
            // Steps of two stay on this side's numbers. channelOf passes over channels that wait,
            // as they have no stream yet.
            while (channelOf(nextStream_) >= 0)
                nextStream_ += 2;
            channel.stream = nextStream_;
            nextStream_ += 2;
            // Changed under the lock, so that two threads can't both send the offer.
            channel.state = kAsks;
            asked.push_back(channel);
        }
    }
    for (const Channel &channel : asked)
        put(channel, kControl, offerOf(channel.kind, channel.label));
}

std::optional<LinkChannelKind> LinkChannels::kindOf(i32 channel) const
{
    const std::optional<Channel> found = copyOf(channel);
    return found ? std::optional(found->kind) : std::nullopt;
}

void LinkChannels::accept(i32 channel)
{
    std::vector<std::string> held;
    Channel accepted;
    {
        const std::scoped_lock hold(lock_);
        accepted = channels_.at(static_cast<u32>(channel));
    }
    put(accepted, kControl, std::string_view("\2", 1));
    owner_.report({LinkEvent::kChannelOpen, channel});
    // Messages that arrive meanwhile are still held, as the state is still kOffered. The channel
    // opens in the pass that finds nothing left, under the same lock, so none is overtaken or left
    // behind: with three held and one arriving, the passes deliver three, one and none.
    for (bool isMore = true; isMore;) {
        {
            const std::scoped_lock hold(lock_);
            Channel &opened = channels_[static_cast<u32>(channel)];
            held = std::exchange(opened.held, {});
            isMore = !held.empty();
            if (!isMore)
                opened.state = kOpen;
        }
        for (std::string &message : held)
            owner_.report({.kind = LinkEvent::kMessage, .channel = channel, .bytes = std::move(message)});
    }
}

void LinkChannels::refuse(i32 channel)
{
    const std::scoped_lock hold(lock_);
    // The entry stays, so its stream remains taken, later messages on it are dropped, and it
    // counts towards kMostChannels. The other side is not told.
    channels_.at(static_cast<u32>(channel)).state = kRefused;
    channels_[static_cast<u32>(channel)].held.clear();
}

bool LinkChannels::isOpen(i32 channel) const
{
    const std::optional<Channel> found = copyOf(channel);
    return found && found->state == kOpen;
}

bool LinkChannels::send(i32 channel, std::string_view message)
{
    const std::optional<Channel> found = copyOf(channel);
    return found && found->state == kOpen && put(*found, kBinary, message);
}

// The caller holds lock_. Returns -1 if no channel has the stream.
i32 LinkChannels::channelOf(u16 stream) const
{
    const auto found = std::ranges::find_if(
        channels_, [stream](const Channel &channel) { return channel.state != kWaits && channel.stream == stream; });
    return found == channels_.end() ? -1 : static_cast<i32>(found - channels_.begin());
}

std::optional<LinkChannels::Channel> LinkChannels::copyOf(i32 channel) const
{
    const std::scoped_lock hold(lock_);
    // A negative number becomes a very large one here and fails the same test.
    if (static_cast<u32>(channel) >= channels_.size())
        return std::nullopt;
    return channels_[static_cast<u32>(channel)];
}

bool LinkChannels::put(const Channel &channel, u32 kind, std::string_view message) const
{
    sctp_sendv_spa how = {};
    how.sendv_flags = SCTP_SEND_SNDINFO_VALID;
    how.sendv_sndinfo.snd_sid = channel.stream;
    how.sendv_sndinfo.snd_ppid = htonl(kind);
    // Offers and consents go ordered and reliably whatever the kind; a lost one would leave the
    // channel asking for good.
    if (kind != kControl && !channel.kind.isOrdered)
        how.sendv_sndinfo.snd_flags = SCTP_UNORDERED;
    if (kind != kControl && !channel.kind.isReliable) {
        how.sendv_flags |= SCTP_SEND_PRINFO_VALID;
        // Sent once, each lost packet would count as a jam, and all others would wait.
        how.sendv_prinfo.pr_policy = SCTP_PR_SCTP_TTL;
        // After 100 ms an undelivered message is given up, however often it was sent.
        how.sendv_prinfo.pr_value = kUseful;
    }
    return usrsctp_sendv(socket_, message.data(), message.size(), nullptr, 0, &how, sizeof how, SCTP_SENDV_SPA, 0) >= 0;
}
