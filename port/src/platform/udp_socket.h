// Datagrams over IPv4.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

struct NetAddress {
    u32 ip = 0;   // 127.0.0.1 is 0x7F000001
    u16 port = 0; // 0: nobody's

    bool operator==(const NetAddress &) const = default;
    explicit operator bool() const { return port != 0; }

    std::string host() const; // "127.0.0.1"
    std::string text() const; // "127.0.0.1:7000"
};

// Four numbers with dots between them; the second form wants a colon and a port from 1 on behind them.
std::optional<NetAddress> NetAddress_Parse(std::string_view host, u16 port);
std::optional<NetAddress> NetAddress_Parse(std::string_view text);

struct Datagram {
    static constexpr u32 kRoom = 4096;

    NetAddress from;
    u32 length;
    u8 bytes[kRoom];
};

// It never blocks. Any thread may send.
class UdpSocket {
public:
    enum class Arrival { kNothing, kDropped, kTaken };

    UdpSocket() = default;
    UdpSocket(UdpSocket &&other) noexcept;
    UdpSocket &operator=(UdpSocket &&other) noexcept;
    ~UdpSocket() { close(); }

    bool open(u16 port); // at every address of this machine; 0: any free port
    void close();
    bool isOpen() const { return handle_ >= 0; }
    u16 port() const;

    bool send(const void *data, u32 length, NetAddress to) const;
    Arrival receive(Datagram *out) const; // drops what is empty or has no room

    // Until something arrives, but at most a millisecond. Without a socket it sleeps.
    void wait(u64 nanoseconds) const;

private:
    int handle_ = -1;
};
