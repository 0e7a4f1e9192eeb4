/*
 * Learns the machine's own address by connecting a UDP socket to an outside address and asking
 * which local one the system chose.
 */
#include "platform/own_address.h"

#include "platform/socket_address.h"

#include <unistd.h>

std::optional<NetAddress> NetAddress_Own(u16 port)
{
    const sockaddr_in outside = SocketAddress_To({0xC0000201, 9}); // 192.0.2.1 belongs to nobody
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // For UDP this only picks a route; without one it fails.
    const bool isKnown = !connect(probe, reinterpret_cast<const sockaddr *>(&outside), sizeof(outside));
    const u32 ip = isKnown ? SocketAddress_Own(probe).ip : 0;
    close(probe);
    return ip ? std::optional(NetAddress{ip, port}) : std::nullopt;
}
