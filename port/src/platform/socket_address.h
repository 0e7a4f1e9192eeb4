// Addresses as the system's socket calls want them.
#pragma once

#include "platform/udp_socket.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>

// Converts between the program's addresses, in the machine's byte order, and the system's, in
// network byte order. Both directions swap address and port, so a round trip changes nothing.
inline sockaddr_in SocketAddress_To(NetAddress address)
{
    sockaddr_in system = {};
    system.sin_family = AF_INET;
    system.sin_port = htons(address.port);
    system.sin_addr.s_addr = htonl(address.ip);
    return system;
}

inline NetAddress SocketAddress_From(const sockaddr_in &system)
{
    return {ntohl(system.sin_addr.s_addr), ntohs(system.sin_port)};
}

inline NetAddress SocketAddress_Own(int handle)
{
    // Zeros remain if the call fails, which gives address 0.
    sockaddr_in own = {};
    socklen_t size = sizeof(own);
    getsockname(handle, reinterpret_cast<sockaddr *>(&own), &size);
    return SocketAddress_From(own);
}
