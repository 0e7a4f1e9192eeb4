// A network between several copies of the game on this machine that loses, delays, doubles and reorders what they send:
//
//     BadNetwork network({.loss = 20, .doubled = 5, .fastest = 30ms, .slowest = 90ms, .silence = 200ms});
//     const u16 door = network.doorTo(hostPort); // the others reach the host here, and only here
//
// Every copy has such a door. What one sends to another's door comes out of his own, so none learns where the others
// really are.
#pragma once

#include "platform/udp_socket.h"

#include <atomic>
#include <chrono>
#include <list>
#include <map>
#include <mutex>
#include <random>
#include <string>
#include <thread>

struct BadNetworkLine {
    i32 loss = 0, doubled = 0; // percent. What a copy says three times in a row arrives, since it can't say it again.
    std::chrono::milliseconds fastest{0}, slowest{0};
    std::chrono::milliseconds silence{0}; // in turn, and once a second, one copy hears nothing for so long
    bool hasStranger = false;             // who sends something of the same kind after each datagram
};

class BadNetwork {
public:
    explicit BadNetwork(const BadNetworkLine &line = {}, u32 seed = 1);
    ~BadNetwork();
    BadNetwork(const BadNetwork &) = delete;

    u16 doorTo(u16 port);
    void cut(bool isCut) { isCut_ = isCut; } // nothing gets through
    void delay(std::chrono::milliseconds more) { more_ = more; }

    // Both for all copies together.
    u32 packets() const { return packets_; }
    u64 bytes() const { return bytes_; }

private:
    struct Door {
        u16 game; // whose it is
        UdpSocket socket;
    };
    struct Held {
        Datagram datagram; // from the sender's door
        Door *from, *to;
    };
    struct Lost {
        std::string bytes;
        i32 inARow;
    };

    void run();
    void take(Door &to, const Datagram &datagram);
    Door &doorOf(u16 game);
    bool happens(i32 percent) { return static_cast<i32>(random_() % 100) < percent; }
    bool isLost(const Door &from, const Door &to, const Datagram &datagram);
    bool hearsNothing(const Door &door) const;
    void disturb(Datagram datagram, u16 game);

    const BadNetworkLine line_;
    std::mt19937 random_;
    std::mutex lock_; // of the doors
    std::list<Door> doors_;
    UdpSocket stranger_;
    std::multimap<std::chrono::steady_clock::time_point, Held> held_;
    std::map<std::pair<const Door *, const Door *>, Lost> lost_; // the last ones, by their way
    std::atomic<std::chrono::milliseconds> more_ = {};
    std::atomic<bool> isCut_ = false, isOver_ = false;
    std::atomic<u32> packets_ = 0;
    std::atomic<u64> bytes_ = 0;
    std::thread thread_;
};

// A port that nobody uses.
u16 freePort();
