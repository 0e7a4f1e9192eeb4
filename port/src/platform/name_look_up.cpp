#include "platform/name_look_up.h"

#include "platform/thread.h"

#include <charconv>

std::optional<NetAddress> NetAddress_At(const std::string &place)
{
    const std::size_t colon = place.rfind(':');
    u16 port = 0;
    if (colon != place.npos)
        std::from_chars(place.data() + colon + 1, place.data() + place.size(), port);
    return port ? NetAddress_LookUp(place.substr(0, colon), port) : std::nullopt;
}

NameLookUp::NameLookUp(const std::string &host, u16 port)
{
    const bool isAsked = Thread_Start("klw-look-up", [answer = answer_, host, port] {
        answer->address = NetAddress_LookUp(host, port);
        answer->isOver = true;
    });
    if (!isAsked)
        answer_->isOver = true;
}
