// A relay server on this machine (TURN over UDP), for the user "u" with the password "p". It lets nobody through whom
// its client hasn't permitted, and forgets what isn't renewed in time.
#pragma once

#include "tests/net/stun_server.h"

#include <map>
#include <mutex>

class RelayServer : public UdpServer {
public:
    RelayServer();
    ~RelayServer() override { stop(); }

    std::atomic<bool> isSilent = false, refusesAll = false;
    std::atomic<i32> requests = 0, indications = 0, channelPackets = 0; // the last two: with data, from clients
    void changeNonce();                                                 // the old one is refused from now on
    std::size_t clients();

private:
    // Times are milliseconds of Clock_Now, when it ends.
    struct Channel {
        NetAddress peer;
        u64 until;
    };
    struct Client {
        UdpSocket socket;
        u64 until;
        std::map<u32, u64> permitted;
        std::map<u16, Channel> channels;
    };

    void work();
    void forgetOld();
    void take(const Datagram &datagram);
    void request(const Datagram &datagram, const StunAnswer &question);
    bool isSigned(const Datagram &datagram, const StunAnswer &question) const;
    void allow(Client &client, const StunAnswer &question);
    void passOn(Client &client, NetAddress to, std::string_view data);
    void bringBack(NetAddress to, Client &client);
    void refuse(const StunAnswer &question, i32 code, NetAddress to);
    void send(const StunMessage &message, NetAddress to);

    std::mutex lock_; // guards what follows
    std::map<std::pair<u32, u16>, Client> clients_;
    std::string nonce_ = "nonce1";
};
