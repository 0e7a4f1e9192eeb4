/*
 * Plays the server's side of TURN for tests: each client address gets a UDP socket of its own,
 * through which data go to and from the peers it has permitted. work() empties the main socket
 * into take(), forgets what has run out and then brings back what peers sent. take() tells
 * requests, which need a signature and the current nonce, from data for passOn(). A whole pass
 * runs under lock_, which the helpers rely on and must not take again.
 */
#include "tests/net/relay_server.h"

#include "platform/clock.h"

#include <algorithm>
#include <cstring>
#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace {

constexpr const char *kRealm = "realm";
constexpr i32 kUnauthorized = 401, kStaleNonce = 438, kMismatch = 437;
constexpr u64 kLifetime = 600'000, kPermission = 300'000, kChannel = 600'000; // milliseconds
constexpr std::size_t kIntegrity = 24; // a signature with its header, which stands last

StunType answerTo(StunType question, bool isError)
{
    // The method stays and the class bits are added: 0x0003 is answered by 0x0103, or by 0x0113
    // for an error.
    return static_cast<StunType>(static_cast<u16>(question) | (isError ? 0x0110 : 0x0100));
}

} // namespace

RelayServer::RelayServer()
{
    start([this] { work(); });
}

void RelayServer::changeNonce()
{
    const std::lock_guard guard(lock_);
    // It grows each time, so it equals no earlier nonce.
    nonce_ += "+";
}

std::size_t RelayServer::clients()
{
    const std::lock_guard guard(lock_);
    return clients_.size();
}

void RelayServer::work()
{
    const std::lock_guard guard(lock_);
    Datagram datagram;
    while (socket_.receive(&datagram) == UdpSocket::Arrival::kTaken) {
        // A silent server still empties its socket, so it has no old requests to answer when it
        // speaks again.
        if (!isSilent)
            take(datagram);
    }
    // Before bringBack(), so that nothing reaches a client or comes from a peer whose time is
    // over.
    forgetOld();
    for (auto &[address, client] : clients_)
        bringBack({address.first, address.second}, client);
}

void RelayServer::forgetOld()
{
    const u64 now = Clock_Ms();
    std::erase_if(clients_, [=](const auto &entry) { return entry.second.until <= now; });
    for (auto &[address, client] : clients_) {
        std::erase_if(client.permitted, [=](const auto &entry) { return entry.second <= now; });
        std::erase_if(client.channels, [=](const auto &entry) { return entry.second.until <= now; });
    }
}

void RelayServer::take(const Datagram &datagram)
{
    const auto client = clients_.find({datagram.from.ip, datagram.from.port});
    if (const auto question = StunAnswer::read({datagram.bytes, datagram.length})) {
        if (question->type() != StunType::kSend)
            return request(datagram, *question);
        indications++;
        if (client != clients_.end())
            passOn(client->second, *question->address(StunField::kPeer), *question->find(StunField::kData));
    } else if (client != clients_.end()) {
        channelPackets++;
        // Both numbers are big-endian: 40 00 00 05 is channel 0x4000 with 5 bytes of data behind
        // this header.
        const u16 channel = datagram.bytes[0] << 8 | datagram.bytes[1],
                  length = datagram.bytes[2] << 8 | datagram.bytes[3];
        passOn(client->second, client->second.channels[channel].peer,
               {reinterpret_cast<const char *>(datagram.bytes) + 4, length});
    }
}

// With its own arithmetic, so that a client's mistake shows.
bool RelayServer::isSigned(const Datagram &datagram, const StunAnswer &question) const
{
    const auto signature = question.find(StunField::kIntegrity);
    if (!signature || question.find(StunField::kUserName) != "u" || question.find(StunField::kRealm) != kRealm)
        return false;
    u8 key[EVP_MAX_MD_SIZE], digest[EVP_MAX_MD_SIZE];
    unsigned keyLength, length;
    EVP_Digest("u:realm:p", 9, key, &keyLength, EVP_md5(), nullptr);
    // The signature stands last, so the length in the message's header already counts it and the
    // bytes can be hashed as they came. An attribute after it would upset both that and the 24
    // bytes taken off.
    HMAC(EVP_sha1(), key, 16, datagram.bytes, datagram.length - kIntegrity, digest, &length);
    return !std::memcmp(signature->data(), digest, length);
}

void RelayServer::request(const Datagram &datagram, const StunAnswer &question)
{
    requests++;
    // A request without any login ends here too, and the refusal hands its sender the realm and
    // nonce for the next one.
    if (refusesAll || !isSigned(datagram, question))
        return refuse(question, kUnauthorized, datagram.from);
    if (question.find(StunField::kNonce) != nonce_)
        return refuse(question, kStaleNonce, datagram.from);
    const std::pair<u32, u16> key = {datagram.from.ip, datagram.from.port};
    StunMessage answer(answerTo(question.type(), false), question.id());
    if (question.type() == StunType::kAllocate) {
        // An address and port can have one allocation at a time. To get another, a client first
        // ends the old one by a refresh with lifetime 0.
        if (clients_.contains(key))
            return refuse(question, kMismatch, datagram.from);
        clients_[key].socket.open(0);
        clients_[key].until = Clock_Ms() + kLifetime;
        answer.add(StunField::kRelayed, NetAddress{0x7F000001, clients_[key].socket.port()});
    } else if (question.type() == StunType::kRefresh) {
        // The length 4 is needed because the view would otherwise end at the first zero. Other
        // lifetimes aren't looked at and bring the full 600 seconds.
        if (*question.find(StunField::kLifetime) == std::string_view("\0\0\0\0", 4))
            clients_.erase(key);
        else if (const auto client = clients_.find(key); client != clients_.end())
            client->second.until = Clock_Ms() + kLifetime;
    } else if (const auto client = clients_.find(key); client != clients_.end()) {
        allow(client->second, question);
    }
    send(answer, datagram.from);
}

void RelayServer::allow(Client &client, const StunAnswer &question)
{
    const NetAddress peer = *question.address(StunField::kPeer);
    // Permissions go by IP alone, whatever the port. Binding a channel also comes through here and
    // renews the permission, which lasts only half as long as the channel.
    client.permitted[peer.ip] = Clock_Ms() + kPermission;
    if (const auto channel = question.find(StunField::kChannel))
        client.channels[static_cast<u8>((*channel)[0]) << 8 | static_cast<u8>((*channel)[1])] = {peer,
                                                                                                 Clock_Ms() + kChannel};
}

void RelayServer::passOn(Client &client, NetAddress to, std::string_view data)
{
    if (client.permitted.contains(to.ip))
        client.socket.send(data.data(), static_cast<u32>(data.size()), to);
}

void RelayServer::bringBack(NetAddress to, Client &client)
{
    Datagram datagram;
    while (client.socket.receive(&datagram) == UdpSocket::Arrival::kTaken) {
        // Asked before the channel is looked up, so a channel whose permission has run out brings
        // nothing either.
        if (!client.permitted.contains(datagram.from.ip))
            continue;
        const std::string_view data(reinterpret_cast<const char *>(datagram.bytes), datagram.length);
        const auto channel = std::ranges::find_if(
            client.channels, [&datagram](const auto &entry) { return entry.second.peer == datagram.from; });
        if (channel == client.channels.end()) {
            send(StunMessage(StunType::kData).add(StunField::kPeer, datagram.from).add(StunField::kData, data), to);
            continue;
        }
        // "answer" on channel 0x4000 gets the header 40 00 00 06.
        std::string packet = {static_cast<char>(channel->first >> 8), static_cast<char>(channel->first),
                              static_cast<char>(data.size() >> 8), static_cast<char>(data.size())};
        packet += data;
        socket_.send(packet.data(), static_cast<u32>(packet.size()), to);
    }
}

void RelayServer::refuse(const StunAnswer &question, i32 code, NetAddress to)
{
    // The code is split into hundreds and the rest: 438 goes out as 4 and 38.
    const char error[] = {0, 0, static_cast<char>(code / 100), static_cast<char>(code % 100), 'N', 'o'};
    send(StunMessage(answerTo(question.type(), true), question.id())
             .add(StunField::kError, {error, sizeof(error)})
             .add(StunField::kRealm, kRealm)
             .add(StunField::kNonce, nonce_),
         to);
}

void RelayServer::send(const StunMessage &message, NetAddress to)
{
    socket_.send(message.bytes().data(), static_cast<u32>(message.bytes().size()), to);
}
