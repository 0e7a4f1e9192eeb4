/*
 * Asks a relay server for an address in short rounds over a borrowed socket. The first question
 * goes out unsigned, since the server's refusal brings the realm and nonce that the login lacks;
 * later ones are signed with it. The outcome is a fresh Relay record that isn't in use until
 * Relay_FinishRoom gets it, so no lock is taken here.
 */
#include "net/relay/allocation.h"

#include "net/relay/log.h"
#include "net/relay/record.h"
#include "platform/clock.h"
#include "platform/name_look_up.h"

namespace {

// The protocol number fills the first of the field's four bytes: 11 00 00 00 in hex.
constexpr u32 kUdp = 17 << 24;
constexpr u16 kUsualPort = 3478, kOtherPort = 53; // which more firewalls let through
constexpr u64 kRoundLimit = 700;                  // milliseconds

struct Patience {
    i32 rounds;
    bool triesOtherPort;
};

void log(i32 round, const Datagram &datagram, const StunAnswer &answer, bool isLoginKnown)
{
    Relay_Log("relay: round %d answer type %04x, %u bytes, attributes:", round, static_cast<u32>(answer.type()),
              datagram.length);
    answer.forEachField(
        [](u16 number, std::string_view value) { Relay_Log(" %04x(%d)", number, static_cast<int>(value.size())); });
    Relay_Log("; login known %d\n", isLoginKnown);
}

// Gives back the address that the socket still has there from before.
void release(const SocketLoan &socket, const Relay &relay)
{
    // A lifetime of 0 ends the allocation. The answer isn't waited for; the pause gives the server
    // time before the next question.
    socket.send(StunMessage(StunType::kRefresh).add(StunField::kLifetime, 0u).sign(relay.login).bytes(), relay.server);
    Clock_Sleep(150);
}

// False when it is no use to ask again.
bool takeError(const SocketLoan &socket, const StunAnswer &answer, Relay *relay)
{
    const StunAnswer::Error error = answer.error();
    Relay_Log("relay: allocate answered %d %.*s\n", error.code, static_cast<int>(error.reason.size()),
              error.reason.data());
    // Such a refusal brings what the next question is signed with. If the password is wrong it
    // comes again each time, and only the number of rounds ends that.
    if (error.code == kStunUnauthorized || error.code == kStunStaleNonce) {
        Stun_TakeLogin(answer, &relay->login);
        return true;
    }
    // The socket already has an allocation there. Only a signed message can give it back, so
    // without a login the search ends.
    const bool isHeld = error.code == kStunMismatch && relay->login.isKnown;
    if (isHeld)
        release(socket, *relay);
    return isHeld;
}

std::shared_ptr<Relay> allocate(const SocketLoan &socket, const RelayAccess &access, Patience patience)
{
    const std::optional<NetAddress> server = NetAddress_At(access.server);
    if (!server)
        return nullptr;
    const auto relay = std::make_shared<Relay>();
    relay->server = *server;
    relay->login.user = access.user;
    relay->login.password = access.password;
    std::optional<StunMessage> question;
    for (i32 round = 0; round < patience.rounds && !socket.hasEnded(); round++) {
        // Each port gets two rounds until a login is known: starting from 3478, rounds 2 and 3 go
        // to 53, rounds 4 and 5 to 3478 again. After that the port stays.
        if (patience.triesOtherPort && round && round % 2 == 0 && !relay->login.isKnown)
            relay->server.port = relay->server.port == kOtherPort ? kUsualPort : kOtherPort;
        // After silence the same question goes out again under its old id, so that a late answer
        // still fits. Only a refusal leads to a new one.
        if (!question)
            question = StunMessage(StunType::kAllocate).add(StunField::kTransport, kUdp).sign(relay->login);
        socket.send(question->bytes(), relay->server);
        Relay_Log("relay: round %d asked (%d bytes)\n", round, static_cast<int>(question->bytes().size()));
        const std::optional<Datagram> datagram = socket.answerTo(question->id(), relay->server, kRoundLimit);
        if (!datagram)
            continue;
        const StunAnswer answer = *StunAnswer::read({datagram->bytes, datagram->length});
        log(round, *datagram, answer, relay->login.isKnown);
        if (answer.type() == StunType::kAllocated) {
            relay->address = answer.address(StunField::kRelayed).value_or(NetAddress());
            relay->refreshedAt = relay->permittedAt = Clock_Ms();
            return relay->address ? relay : nullptr;
        }
        if (!takeError(socket, answer, relay.get()))
            break;
        question.reset();
    }
    return nullptr;
}

} // namespace

std::shared_ptr<Relay> Relay_PrepareRoom(const SocketLoan &socket, const RelayAccess &access)
{
    // Two rounds do when nothing is lost, one for the login and one for the address; the other two
    // are spare.
    return allocate(socket, access, {.rounds = 4, .triesOtherPort = false});
}

std::shared_ptr<Relay> Relay_Allocate(const SocketLoan &socket, const RelayAccess &access)
{
    return allocate(socket, access, {.rounds = 10, .triesOtherPort = true});
}

NetAddress Relay_Address(const Relay &room)
{
    return room.address;
}
