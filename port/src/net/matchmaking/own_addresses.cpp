/*
 * Asks STUN servers through the game's own socket how it looks from outside, and adds the
 * machine's local address. Servers that gave an address are gathered on the way, and the later
 * signs go to just these.
 */
#include "net/matchmaking/own_addresses.h"

#include "online/services.h"
#include "platform/name_look_up.h"
#include "platform/own_address.h"

#include <cstdio>
#include <utility>

namespace {

constexpr i32 kRounds = 3;
constexpr u64 kRoundLimit = 500; // milliseconds
constexpr std::size_t kServersKept = 2;

// A silent server costs three rounds of 500 ms, so about 1.5 seconds. One without an address costs
// none, and the end of the loan stops the rounds.
std::optional<NetAddress> ask(const SocketLoan &socket, Service which, std::vector<NetAddress> *answered)
{
    const std::optional<NetAddress> server = NetAddress_At(Service_Address(which));
    const StunMessage question(StunType::kBinding);
    for (i32 round = 0; server && round < kRounds && !socket.hasEnded(); round++) {
        socket.send(question.bytes(), *server);
        const std::optional<Datagram> datagram = socket.answerTo(question.id(), *server, kRoundLimit);
        const auto answer = datagram ? StunAnswer::read({datagram->bytes, datagram->length}) : std::nullopt;
        // An unreadable answer or one of another type uses up its round.
        if (!answer || answer->type() != StunType::kBindingAnswer)
            continue;
        std::optional<NetAddress> seen = answer->address(StunField::kXorMappedAddress);
        if (!seen)
            seen = answer->address(StunField::kMappedAddress);
        if (seen && answered->size() < kServersKept)
            answered->push_back(*server);
        return seen;
    }
    return std::nullopt;
}

} // namespace

std::string OwnAddresses::list() const
{
    std::string text;
    for (const std::optional<NetAddress> &address : {seen, local, alternate}) {
        if (address)
            text += (text.empty() ? "\"" : ",\"") + address->text() + "\"";
    }
    return text;
}

OwnAddresses OwnAddresses_Find(const SocketLoan &socket, u16 port)
{
    OwnAddresses own;
    own.seen = ask(socket, Service::kStunFirst, &own.servers);
    if (!own.seen)
        own.seen = ask(socket, Service::kStunSecond, &own.servers);
    own.alternate = ask(socket, Service::kStunOther, &own.servers);
    // With both first servers silent, the third one's address becomes the seen one. The exchange
    // empties the alternate, so the address isn't listed twice.
    if (!own.seen)
        own.seen = std::exchange(own.alternate, std::nullopt);
    // What is left as alternate differs from the seen address, which is why the line below reports
    // its presence as a varying mapping.
    if (own.alternate == own.seen)
        own.alternate.reset();
    std::fprintf(stderr, "klx: connect: STUN public=%d alternate=%d mapping-varies=%d\n", own.seen.has_value(),
                 own.alternate.has_value(), own.alternate.has_value());
    own.local = NetAddress_Own(port);
    return own;
}

void OwnAddresses_KeepOpen(const SocketLoan &socket, const OwnAddresses &own)
{
    const StunMessage sign(StunType::kBindingSign, {});
    for (const NetAddress server : own.servers)
        socket.send(sign.bytes(), server);
}
