/*
 * Turns host names into IPv4 addresses, either at once on the caller's thread or on a thread that
 * shares its answer with the NameLookUp object. Both ways end in the same blocking call.
 */
#include "platform/name_look_up.h"

#include "platform/thread.h"

#include <charconv>
#include <netdb.h>
#include <netinet/in.h>

static std::optional<NetAddress> lookUp(const std::string &host, u16 port)
{
    addrinfo wanted = {};
    // Only IPv4 is asked for, which is what makes the cast to sockaddr_in below valid. The first
    // address found is taken.
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    addrinfo *found;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found))
        return std::nullopt;
    const u32 ip = ntohl(reinterpret_cast<const sockaddr_in *>(found->ai_addr)->sin_addr.s_addr);
    freeaddrinfo(found);
    return NetAddress{ip, port};
}

std::optional<NetAddress> NetAddress_At(const std::string &place)
{
    const std::size_t colon = place.rfind(':');
    u16 port = 0;
    // The port stays 0 if it is missing, isn't a number or doesn't fit, as in "host:70000", and
    // then no host is looked up.
    if (colon != place.npos)
        std::from_chars(place.data() + colon + 1, place.data() + place.size(), port);
    return port ? lookUp(place.substr(0, colon), port) : std::nullopt;
}

NameLookUp::NameLookUp(const std::string &host, u16 port)
{
    // The thread holds its own share of the answer, so the object may be destroyed while the
    // look-up still runs.
    const bool isAsked = Thread_Start("klw-look-up", [answer = answer_, host, port] {
        answer->address = lookUp(host, port);
        answer->isOver = true;
    });
    // Without a thread the look-up counts as over, with no address, or callers would wait forever.
    if (!isAsked)
        answer_->isOver = true;
}
