#include "platform/own_address.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

std::optional<NetAddress> NetAddress_Own(u16 port)
{
    sockaddr_in address = {};
    socklen_t size = sizeof(address);
    address.sin_family = AF_INET;
    address.sin_port = htons(9);
    address.sin_addr.s_addr = htonl(0xC0000201); // 192.0.2.1 belongs to nobody
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    auto *const system = reinterpret_cast<sockaddr *>(&address);
    const bool isKnown = !connect(probe, system, size) && !getsockname(probe, system, &size);
    close(probe);
    const u32 ip = ntohl(address.sin_addr.s_addr);
    return isKnown && ip != INADDR_ANY ? std::optional(NetAddress{ip, port}) : std::nullopt;
}
